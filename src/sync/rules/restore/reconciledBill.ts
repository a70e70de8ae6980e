import { sumBy } from "#src/lib/numbers.ts";
import type { OrderDetails, OrderRow } from "#src/orders/rules/orderRecords.ts";
import { calculateOrderTotals, type OrderTotals } from "#src/orders/rules/orderTotals.ts";
import {
  IN_KITCHEN_LINE_STATUSES,
  isActiveLine,
  isCountedPayment,
  isOpenOrderStatus,
  type OrderStatus,
} from "#src/store/rules/orderVocabulary.ts";

type BillColumns = Pick<OrderRow, "status" | "sent_at" | "closed_at" | "subtotal" | "tip" | "total">;

/** What an order's row must say of lines and payments that several devices gave it, none having seen them all. */
export function reconcileBill(bill: OrderDetails, now: string): BillColumns {
  const { order, lines, payments, orderDiscountAmount } = bill;
  const totals = calculateOrderTotals(lines, tipOf(bill), { orderDiscountAmount, payments });
  const status = statusOf(bill, totals);
  const closedAt = order.closed_at ?? payments.findLast(isCountedPayment)?.createdAt ?? now;
  return {
    status,
    sent_at: order.sent_at ?? lines.find((line) => line.sentAt)?.sentAt ?? null,
    closed_at: isOpenOrderStatus(status) ? null : closedAt,
    subtotal: totals.subtotal,
    tip: totals.tip,
    total: totals.total,
  };
}

/**
 * A payment's amount holds its tip; were the order to forget it, the tip would pay for dishes. Unless one was
 * annulled, a larger tip on the order is that of a payment still on its way.
 */
function tipOf(bill: OrderDetails): number {
  const standing = bill.payments.filter(({ status }) => status !== "cancelled");
  const tip = sumBy(standing, ({ tipAmount }) => tipAmount);
  return hasAnnulment(bill) ? tip : Math.max(tip, bill.order.tip);
}

function statusOf(bill: OrderDetails, { subtotal, tip, balanceDue }: OrderTotals): OrderStatus {
  const { order, lines, payments } = bill;
  const holdsMoney = payments.some(isCountedPayment);
  // Money can be returned only from a paid bill.
  if (!lines.some(isActiveLine)) return holdsMoney ? "paid" : "cancelled";
  if (order.status !== "paid") {
    // Otherwise, an open bill on which nothing is owed was reopened on purpose.
    const status = statusInService(bill);
    return tip > order.tip && holdsMoney && balanceDue === 0 ? "paid" : status;
  }
  if (balanceDue === 0) return "paid";
  if (subtotal > order.subtotal) return order.service_type === "delivery" ? "ready_for_payment" : "sent";
  // Without an annulment, what is lacking is a payment still on its way.
  return hasAnnulment(bill) ? "ready_for_payment" : "paid";
}

function statusInService({ order, lines, payments }: OrderDetails): OrderStatus {
  const statuses = lines.filter(isActiveLine).map(({ status }) => status);
  if (order.service_type === "takeout" || order.service_type === "counter") {
    if (statuses.every((status) => status === "served")) return "ready_for_payment";
    const isInKitchen = statuses.some((status) => IN_KITCHEN_LINE_STATUSES.includes(status));
    if (isInKitchen && payments.length === 0) return "sent";
  }
  if (order.status === "sent" || order.status === "ready_for_payment") return order.status;
  return statuses.every((status) => status === "draft") ? "open" : "sent";
}

function hasAnnulment({ payments }: OrderDetails): boolean {
  return payments.some(({ status }) => status === "cancelled");
}
