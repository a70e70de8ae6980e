/*
 * Writes a payment whose amount is already decided, along with its audit entry, gift card
 * redemption and effect on the bill. Money that has arrived is spread over the lines, entered in
 * the open cash shift and used to settle the bill. A pending charge stops earlier: its chosen
 * lines are set aside and the bill waits for the terminal. The caller supplies the transaction,
 * since a failure halfway must undo the steps before it.
 */
import type { GiftCardRow } from "#src/customers/rules/engagement/giftCards.ts";
import type { AuditActor } from "#src/identity/rules/audit/auditEvent.ts";
import { assertSensitiveActionAuthorized } from "#src/identity/rules/sensitiveActions.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { auditOrderChange } from "#src/orders/data/orderAudit.ts";
import type { OrderDetails, OrderRow } from "#src/orders/rules/orderRecords.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { insertRow, insertRows, updateById } from "#src/store/database/sql.ts";
import { isActiveLine, type PaymentMethod, type PaymentStatus } from "#src/store/rules/orderVocabulary.ts";
import {
  PAYMENT_METHOD_LABELS,
  type PaymentRegistrationResult,
} from "../../rules/payments/paymentRecords.ts";
import { chargedLines, spreadOverLines, totalsWith } from "../../rules/payments/paymentRules.ts";
import { requireOpenCashShift } from "../cash/cashGate.ts";
import { insertCashMovement } from "../cash/cashMovements.ts";
import { AWAITING_PAYMENT, settleBill, writeBill } from "./billStatus.ts";
import { redeemGiftCard } from "./giftCardPayments.ts";
import { keepPendingSelection } from "./pendingSelection.ts";

/** A payment whose amount is decided. */
interface PaymentDraft {
  /**
   * When a pending payment is completed, this is the id of the row to update.
   */
  id: string;
  /** Its row is stored as pending, and the order already holds its tip. */
  completesPending?: boolean;
  method: PaymentMethod;
  status: PaymentStatus;
  amount: number;
  /**
   * Part of the amount, not on top of it: 110 with a tip of 10 pays 100 of the bill's lines.
   */
  tipAmount: number;
  externalReference?: string | null;
  paymentTerminalId?: string | null;
  giftCard?: GiftCardRow;
  lineIds: readonly string[];
}

type StampedPayment = PaymentDraft & { createdAt: string };

/** Stores the payment with all that follows from it. */
export async function writePayment(
  tx: LocalTransaction,
  bill: OrderDetails,
  actor: AuditActor,
  draft: PaymentDraft,
): Promise<PaymentRegistrationResult> {
  const { order } = bill;
  const { id: paymentId, method, amount, giftCard, lineIds } = draft;
  // Comes before the first write and is given the amount as well as the role.
  assertSensitiveActionAuthorized(actor.role, { action: "order.payment.register", amount });
  const createdAt = nowIso();
  const payment = { ...draft, createdAt };
  const isPending = draft.status === "pending_integrated";
  // A pending charge needs no open shift, since no money is booked yet. The null also serves below
  // as the mark of the pending path.
  const shift = isPending ? null : await requireOpenCashShift(tx, order.branch_id, createdAt);
  const sale = {
    organizationId: order.organization_id,
    branchId: order.branch_id,
    orderId: order.id,
    paymentId,
    amount,
    createdAt,
  };

  // The row goes first, because the redemption, the payment lines and the cash movement refer to
  // its id.
  await writePaymentRow(tx, order, payment);
  if (giftCard) await redeemGiftCard(tx, { ...sale, giftCard, actorUserId: actor.userId });
  await auditPayment(tx, order, actor, payment);

  // A new payment adds its tip: 5 on the bill and 10 here make 15. Completing a pending one adds
  // 0, because those 10 were written to the order when the charge was stored, and would otherwise
  // count twice.
  const totals = totalsWith(bill, bill.totals.tip + (draft.completesPending ? 0 : draft.tipAmount), payment);
  const { balanceDue } = totals;
  if (!shift) {
    // No payment lines exist until the card has paid, so the selection is kept for
    // completePendingPayment to pick up.
    await keepPendingSelection(tx, paymentId, lineIds);
    // The terminal may answer after the guest has paid in another way.
    const isAwaited = order.status !== "paid" && bill.lines.some(isActiveLine);
    await writeBill(tx, order, totals, isAwaited ? AWAITING_PAYMENT : {});
    // To this caller the tip is due with the rest, until the card has paid both.
    return { paymentId, status: "pending_integrated", balanceDue: totalsWith(bill, totals.tip).balanceDue };
  }

  await allocatePaymentToLines(tx, bill, payment);
  await insertCashMovement(tx, { ...sale, ...shift, type: "sale", method });
  await settleBill(tx, bill, { totals, lineIds, at: createdAt });
  return { paymentId, status: balanceDue > 0 ? "partial" : "paid", balanceDue };
}

async function writePaymentRow(
  tx: LocalTransaction,
  order: OrderRow,
  payment: StampedPayment,
): Promise<void> {
  // Set on insert and update alike, so a completed row is marked for sync again.
  const columns = {
    status: payment.status,
    payment_terminal_id: payment.paymentTerminalId?.trim() || undefined,
    sync_status: "pending",
  };
  // Only these columns change. Amount, tip, method and creation time stay as they were stored,
  // while the audit entry, payment lines and cash movement carry the new time.
  if (payment.completesPending) {
    await updateById(tx, "payments", payment.id, columns);
    return;
  }
  // A gift card payment without a reference of its own is stored under the card's code.
  await insertRow(tx, "payments", {
    ...columns,
    id: payment.id,
    organization_id: order.organization_id,
    branch_id: order.branch_id,
    order_id: order.id,
    method: payment.method,
    amount: payment.amount,
    tip_amount: payment.tipAmount,
    external_reference: payment.externalReference?.trim() || payment.giftCard?.code,
    created_at: payment.createdAt,
  });
}

/** The tip belongs to no line. */
async function allocatePaymentToLines(
  tx: LocalTransaction,
  { order, lines }: OrderDetails,
  payment: StampedPayment,
): Promise<void> {
  // For a payment of 110 with a tip of 10, the shares are cut from 100.
  const shares = spreadOverLines(chargedLines(lines, payment.lineIds), payment.amount - payment.tipAmount);
  // Each row names the line's full quantity, even when the share pays for a part of it; the amount
  // tells how much was paid.
  const rows = shares.map(({ line, share }) => ({
    id: createLocalId("pline"),
    organization_id: order.organization_id,
    branch_id: order.branch_id,
    payment_id: payment.id,
    order_line_id: line.id,
    quantity: line.quantity,
    amount: share,
    created_at: payment.createdAt,
  }));
  await insertRows(tx, "payment_lines", rows);
}

/**
 * Runs for pending and completed payments alike, so a charge that passes through both leaves two
 * entries, told apart by the status in their metadata. Without a reference, the label of the
 * method serves as the reason.
 */
function auditPayment(tx: LocalTransaction, order: OrderRow, actor: AuditActor, payment: StampedPayment) {
  return auditOrderChange(tx, order, actor, {
    action: "order.payment.registered",
    entityType: "payment",
    entityId: payment.id,
    reason: payment.externalReference?.trim() || PAYMENT_METHOD_LABELS[payment.method],
    metadata: {
      orderId: order.id,
      method: payment.method,
      amount: payment.amount,
      tipAmount: payment.tipAmount,
      paymentTerminalId: payment.paymentTerminalId ?? null,
      giftCardId: payment.giftCard?.id ?? null,
      selectedLines: payment.lineIds.length,
      status: payment.status,
    },
    createdAt: payment.createdAt,
  });
}
