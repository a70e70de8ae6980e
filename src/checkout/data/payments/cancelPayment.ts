/*
 * Cancels one payment inside a single local transaction: it marks the payment row, undoes what
 * that payment had moved, recomputes the order's totals and status, and writes an audit entry. A
 * payment still waiting on a terminal only drops its remembered lines. Any other one is refunded
 * through the open cash shift, and a gift card also gets its balance back. The payment row is
 * updated before the bill is loaded again, so the new balance comes from rows that already show
 * the payment as cancelled.
 */
import { requireAuthorizedActor } from "#src/identity/data/audit.ts";
import { nowIso } from "#src/lib/dates.ts";
import { requiredText } from "#src/lib/text.ts";
import { auditOrderChange } from "#src/orders/data/orderAudit.ts";
import { loadDetailsOfOrder } from "#src/orders/data/orderDetails.ts";
import { loadOrderRow } from "#src/orders/data/orderRows.ts";
import type { OrderRow } from "#src/orders/rules/orderRecords.ts";
import {
  assertPaymentCanBeCancelled,
  getOrderStatusAfterPaymentChange,
} from "#src/orders/rules/orderStatusRules.ts";
import type { PaymentRow } from "#src/orders/rules/posRows.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { isActiveLine, isOpenOrderStatus } from "#src/store/rules/orderVocabulary.ts";
import type { PaymentCancellationResult } from "../../rules/payments/paymentRecords.ts";
import { totalsWith } from "../../rules/payments/paymentRules.ts";
import { requireOpenCashShift } from "../cash/cashGate.ts";
import { insertCashMovement } from "../cash/cashMovements.ts";
import { lastPaidAt, settleBill, writeBill } from "./billStatus.ts";
import { restoreGiftCardRedemption } from "./giftCardPayments.ts";
import { reverseLoyaltyEarnForOrder } from "./loyaltyPoints.ts";
import { takePendingSelection } from "./pendingSelection.ts";

/** Annuls a payment. No provider is told, its lines stay served and their stock stays deducted. */
export async function cancelOrderPayment(
  db: LocalDatabase,
  input: { paymentId: string; reason: string; authorizedByUserId: string },
): Promise<PaymentCancellationResult> {
  const reason = requiredText(input.reason, "Captura el motivo para anular el pago.");
  return withLocalTransaction(db, async (tx) => {
    const payment = await loadPaymentRow(tx, input.paymentId);
    const order = await loadOrderRow(tx, payment.order_id);
    const { method, amount, tip_amount: tipAmount } = payment;
    const actor = await requireAuthorizedActor(tx, input.authorizedByUserId, {
      action: "order.payment.cancel",
      amount,
    });
    assertPaymentCanBeCancelled(payment);

    const createdAt = nowIso();
    await updateById(tx, "payments", payment.id, { status: "cancelled", sync_status: "pending" });
    // The constant still holds the row as read before the update, so its status is the earlier
    // one. A pending payment was not booked in cash, so this branch asks for no open shift.
    if (payment.status === "pending_integrated") await takePendingSelection(tx, payment.id);
    else await refund(tx, order, payment, { actorUserId: actor.userId, reason, createdAt });
    const result = await rebalanceOrder(tx, order, tipAmount);

    await auditOrderChange(tx, order, actor, {
      action: "order.payment.cancelled",
      entityType: "payment",
      entityId: payment.id,
      reason,
      metadata: {
        orderId: order.id,
        method,
        amount,
        tipAmount,
        previousStatus: payment.status,
        orderStatus: result.orderStatus,
      },
      createdAt,
    });
    return result;
  });
}

async function loadPaymentRow(db: SqlHandle, paymentId: string): Promise<PaymentRow> {
  // Selecting only p.* keeps the order's own id and status from overwriting the payment's. The
  // inner join also makes a payment whose order row is absent count as not found.
  const payment = await db.getFirstAsync<PaymentRow>(
    "SELECT p.* FROM payments p JOIN orders ON orders.id = p.order_id WHERE p.id = ?",
    paymentId,
  );
  if (!payment) throw new Error("El pago no existe.");
  return payment;
}

/** The refund is booked in the shift that is open now, whichever one took the payment. */
async function refund(
  tx: LocalTransaction,
  order: OrderRow,
  { id: paymentId, method, amount }: PaymentRow,
  cause: { actorUserId: string; reason: string; createdAt: string },
): Promise<void> {
  const { createdAt } = cause;
  const money = {
    organizationId: order.organization_id,
    branchId: order.branch_id,
    orderId: order.id,
    paymentId,
    amount,
  };
  if (method === "gift_card") await restoreGiftCardRedemption(tx, { ...money, ...cause });
  // Runs after the gift card was restored, yet a failure here undoes that too, since both share
  // the caller's transaction.
  const shift = await requireOpenCashShift(tx, order.branch_id, createdAt);
  await insertCashMovement(tx, { ...money, ...shift, type: "refund", method, createdAt });
}

async function rebalanceOrder(
  tx: LocalTransaction,
  order: OrderRow,
  returnedTip: number,
): Promise<PaymentCancellationResult> {
  const bill = await loadDetailsOfOrder(tx, order);
  // The order row was read before the cancellation, so its tip still includes this payment's: 1500
  // less a returned 500 leaves 1000. The floor covers an order whose stored tip is already lower,
  // where 0 less 1500 would turn negative.
  const totals = totalsWith(bill, Math.max(0, order.tip - returnedTip));
  const { balanceDue } = totals;
  const hasActiveLines = bill.lines.some(isActiveLine);
  const status = getOrderStatusAfterPaymentChange({ balanceDue, hasActiveLines });

  // An order that was paid and stays paid must not settle twice. With 16000 owed and payments of
  // 16000 and 5000, cancelling the 5000 still leaves it covered, so only the totals are written
  // and the closing date is kept.
  if (status === "paid" && order.status !== "paid") {
    // The other payments cover a bill that was still open: it closes here, with its date, stock and points.
    await settleBill(tx, bill, { totals, lineIds: [], at: nowIso(), paidAt: lastPaidAt(bill) });
  } else {
    const closedAt = isOpenOrderStatus(status) ? null : order.closed_at;
    await writeBill(tx, order, totals, { status, closed_at: closedAt });
  }
  // No customer is exempted here, so whoever earned from this order loses those points.
  if (status !== "paid") await reverseLoyaltyEarnForOrder(tx, order.id);
  return { orderId: order.id, orderStatus: status, balanceDue };
}
