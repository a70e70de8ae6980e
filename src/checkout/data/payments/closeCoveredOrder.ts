/*
 * Closes an order whose bill is already covered, without creating a payment. One transaction
 * checks the delivery, the actor, the lines and the balance, then settles the bill and records the
 * audit entry under the same timestamp. Sync is requested after the transaction has resolved, so a
 * refused close requests none.
 */
import { requireAuthorizedActor } from "#src/identity/data/audit.ts";
import { nowIso } from "#src/lib/dates.ts";
import { auditOrderChange } from "#src/orders/data/orderAudit.ts";
import { loadDetailsOfOrder } from "#src/orders/data/orderDetails.ts";
import { loadOrderRow } from "#src/orders/data/orderRows.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import {
  assertDeliveryIsDelivered,
  assertLinesCanBeCharged,
  BillChangedError,
  isCoveredButOpen,
} from "../../rules/payments/paymentRules.ts";
import { lastPaidAt, settleBill } from "./billStatus.ts";

/** Closes a bill on which nothing is owed, as after a full discount. No money moves, so it needs no shift. */
export async function closeCoveredOrder(
  db: LocalDatabase,
  input: { orderId: string; authorizedByUserId: string },
): Promise<void> {
  await withLocalTransaction(db, async (tx) => {
    const order = await loadOrderRow(tx, input.orderId);
    assertDeliveryIsDelivered(order);
    const actor = await requireAuthorizedActor(tx, input.authorizedByUserId, {
      action: "order.payment.register",
    });
    const bill = await loadDetailsOfOrder(tx, order);
    assertLinesCanBeCharged(bill, []);
    // The bill was loaded inside this transaction, so the decision rests on the stored rows and
    // not on what the caller last saw. A zero balance is not enough: a terminal payment still
    // awaiting approval also blocks the close.
    if (!isCoveredButOpen(bill)) throw new BillChangedError();

    const at = nowIso();
    await settleBill(tx, bill, { totals: bill.totals, lineIds: [], at, paidAt: lastPaidAt(bill) });
    await auditOrderChange(tx, order, actor, {
      action: "order.settled",
      entityType: "order",
      entityId: order.id,
      reason: "Cuenta sin saldo",
      metadata: { previousStatus: order.status, total: bill.totals.total },
      createdAt: at,
    });
  });
  requestSync("payment");
}
