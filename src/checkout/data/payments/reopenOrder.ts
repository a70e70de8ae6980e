/*
 * Puts a paid order back to awaiting payment and records who did it and why. The status check, the
 * authorization, the write and the audit entry share one transaction, so the order cannot change
 * without its entry.
 */
import { requireAuthorizedActor } from "#src/identity/data/audit.ts";
import { requiredText } from "#src/lib/text.ts";
import { auditOrderChange } from "#src/orders/data/orderAudit.ts";
import { loadOrderRow } from "#src/orders/data/orderRows.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { AWAITING_PAYMENT, writeBill } from "./billStatus.ts";

/** Lets a paid bill be corrected. Its payments still count, and its customer keeps the points. */
export async function reopenPaidOrder(
  db: LocalDatabase,
  input: { orderId: string; reason: string; authorizedByUserId: string },
): Promise<void> {
  const reason = requiredText(input.reason, "Captura el motivo para reabrir la cuenta.");
  await withLocalTransaction(db, async (tx) => {
    const order = await loadOrderRow(tx, input.orderId);
    if (order.status !== "paid") throw new Error("Solo se pueden reabrir cuentas liquidadas.");
    const actor = await requireAuthorizedActor(tx, input.authorizedByUserId, { action: "order.reopen" });

    // The stored sums are written back unchanged; the correction itself comes later.
    const { subtotal, tip, total } = order;
    await writeBill(tx, order, { subtotal, tip, total }, AWAITING_PAYMENT);
    // The order was read before the write, so its status here is the one it had while paid.
    await auditOrderChange(tx, order, actor, {
      action: "order.reopened",
      entityType: "order",
      entityId: order.id,
      reason,
      metadata: { previousStatus: order.status, total },
    });
  });
}
