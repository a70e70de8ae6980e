/**
 * Holds the states of orders, lines, tickets and payments, with the groupings that decide what is
 * still open, in the kitchen or paid. The types exist only at compile time, while the status lists
 * also serve the predicates at run time. A status added to a type joins no list by itself, so each
 * grouping has to be reconsidered by hand.
 */
export type OrderStatus = "open" | "sent" | "ready_for_payment" | "paid" | "cancelled";

export type OrderLineStatus = "draft" | "sent" | "in_preparation" | "ready" | "served" | "cancelled";

export type KitchenTicketStatus = "new" | "cooking" | "ready" | "served";

export type ServiceType = "table" | "takeout" | "delivery" | "counter";

export type PaymentMethod = "cash" | "external_card" | "integrated_card" | "transfer" | "gift_card";

export type PaymentStatus = "approved" | "registered_external" | "pending_integrated" | "cancelled";

export const SERVICE_TYPE_LABELS: Readonly<Record<ServiceType, string>> = {
  table: "Mesa",
  takeout: "Para llevar",
  delivery: "Delivery",
  counter: "Mostrador",
};

export const OPEN_ORDER_STATUSES: readonly OrderStatus[] = ["open", "sent", "ready_for_payment"];

/** Lines that the kitchen has received and nobody has served yet. */
export const IN_KITCHEN_LINE_STATUSES: readonly OrderLineStatus[] = ["sent", "in_preparation", "ready"];
/**
 * Built from the list above, so a status added there also counts as sent. Drafts and cancelled
 * lines stay out.
 */
export const SENT_LINE_STATUSES: readonly OrderLineStatus[] = [...IN_KITCHEN_LINE_STATUSES, "served"];

/** Only these payments count towards what is paid and towards sales. */
export const COUNTED_PAYMENT_STATUSES: readonly PaymentStatus[] = ["approved", "registered_external"];

export const DEFAULT_TAX_RATE_BPS = 1600;

export const DEFAULT_PREP_MINUTES = 12;
export const BAR_PREP_MINUTES = 5;

export function isOpenOrderStatus(status: OrderStatus): boolean {
  return OPEN_ORDER_STATUSES.includes(status);
}

/**
 * A payment in "pending_integrated" does not count until its status changes to "approved" or
 * "registered_external".
 */
export function isCountedPayment(payment: { status: PaymentStatus }): boolean {
  return COUNTED_PAYMENT_STATUSES.includes(payment.status);
}

/**
 * Drafts count as active too: this excludes cancelled lines only.
 */
export function isActiveLine(line: { status: OrderLineStatus }): boolean {
  return line.status !== "cancelled";
}
