import { sumBy, wholeAmount } from "#src/lib/numbers.ts";
import type { OrderDetails, OrderLine, OrderPayment, OrderRow } from "#src/orders/rules/orderRecords.ts";
import { getChargeBlockedByServiceReason } from "#src/orders/rules/orderStatusRules.ts";
import {
  awaitedTip,
  calculateOrderTotals,
  getPaymentStatusForMethod,
} from "#src/orders/rules/orderTotals.ts";
import {
  isActiveLine,
  isCountedPayment,
  isOpenOrderStatus,
  type PaymentMethod,
  type PaymentStatus,
} from "#src/store/rules/orderVocabulary.ts";

export const DELIVERY_NOT_DELIVERED_MESSAGE = "Marca la entrega como entregada antes de cobrar.";

/** Refuses what was decided on an older copy of the bill, so the screen has to load it again. */
export class BillChangedError extends Error {
  override readonly name = "BillChangedError";

  constructor(message = "La cuenta cambio. Revisa el saldo antes de cobrar.") {
    super(message);
  }
}

/** Only a terminal's confirmation may replace the status that a method gives. */
export function resolvePaymentStatus(method: PaymentMethod, override?: PaymentStatus): PaymentStatus {
  const status = getPaymentStatusForMethod(method);
  if (!override || override === status) return status;
  if (override === "approved" && method === "integrated_card") return override;
  throw new Error("El estado de pago no es valido para este método.");
}

export function isPendingIntegratedPayment(payment: OrderPayment): boolean {
  return payment.method === "integrated_card" && payment.status === "pending_integrated";
}

/** The pending payment that a terminal's confirmation completes. */
export function findPendingIntegratedPayment(
  payments: readonly OrderPayment[],
  confirmation: { method: PaymentMethod; status: PaymentStatus; externalReference?: string | null },
): OrderPayment | undefined {
  const reference = confirmation.externalReference?.trim();
  if (confirmation.method !== "integrated_card" || confirmation.status !== "approved" || !reference) return;
  return payments.find(
    (payment) => isPendingIntegratedPayment(payment) && payment.externalReference === reference,
  );
}

/** What is still owed for a line. The order's own discount does not lower it. */
export function lineBalance(line: OrderLine): number {
  const covered = wholeAmount(line.discountAmount) + wholeAmount(line.paidAmount);
  return Math.max(0, line.quantity * line.unitPrice - covered);
}

/** The active lines among those chosen; with none chosen, every active line. */
export function chargedLines(lines: readonly OrderLine[], lineIds: readonly string[]): OrderLine[] {
  return lines.filter((line) => isActiveLine(line) && (lineIds.length === 0 || lineIds.includes(line.id)));
}

/** Pays the lines off one after another until the amount runs out. */
export function spreadOverLines(lines: readonly OrderLine[], amount: number) {
  let left = wholeAmount(amount);
  return lines.flatMap((line) => {
    const share = Math.min(lineBalance(line), left);
    left -= share;
    return share > 0 ? [{ line, share }] : [];
  });
}

export function assertDeliveryIsDelivered(order: OrderRow): void {
  if (order.service_type === "delivery" && order.status !== "ready_for_payment") {
    throw new Error(DELIVERY_NOT_DELIVERED_MESSAGE);
  }
}

export function assertLinesCanBeCharged({ order, lines }: OrderDetails, lineIds: readonly string[]): void {
  if (!lines.some(isActiveLine)) throw new Error("No se puede cobrar una cuenta sin productos.");
  const charged = chargedLines(lines, lineIds);
  if (charged.length === 0) throw new Error("Selecciona productos activos para cobrar.");
  const blocked = getChargeBlockedByServiceReason(charged, order.service_type);
  if (blocked) throw new Error(blocked);
}

/** The bill's totals with another tip, and with a new or just approved payment when it is given. */
export function totalsWith(
  bill: OrderDetails,
  tip: number,
  payment?: Pick<OrderPayment, "id" | "amount" | "tipAmount" | "status">,
) {
  const others = bill.payments.filter(({ id }) => id !== payment?.id);
  return calculateOrderTotals(bill.lines, tip, {
    orderDiscountAmount: bill.orderDiscountAmount,
    payments: payment ? [...others, payment] : others,
  });
}

/** What was received above the bill. It is the customer's, and only annulling a payment gives it back. */
export function overpaidAmount({ totals, payments }: Pick<OrderDetails, "totals" | "payments">): number {
  const received = sumBy(payments.filter(isCountedPayment), ({ amount }) => wholeAmount(amount));
  return Math.max(0, received - (totals.total - awaitedTip(totals.tip, payments)));
}

/** Nothing is owed, awaited or to be given back, and yet no payment has closed the bill. */
export function isCoveredButOpen(bill: OrderDetails): boolean {
  return (
    isOpenOrderStatus(bill.order.status) &&
    bill.totals.balanceDue <= 0 &&
    !bill.payments.some(isPendingIntegratedPayment) &&
    overpaidAmount(bill) === 0
  );
}
