import {
  COUNTED_PAYMENT_STATUSES,
  IN_KITCHEN_LINE_STATUSES,
  type KitchenTicketStatus,
  OPEN_ORDER_STATUSES,
  type OrderLineStatus,
  type OrderStatus,
  type PaymentStatus,
  SENT_LINE_STATUSES,
} from "../rules/orderVocabulary.ts";

type Status = OrderStatus | OrderLineStatus | KitchenTicketStatus | PaymentStatus;

/** Statuses go into the text, not into parameters: only then can SQLite choose a partial index. */
export function inStatuses(statuses: readonly Status[]): string {
  return `IN (${statuses.map((status) => `'${status}'`).join(", ")})`;
}

/** Each follows a status column: `WHERE status ${IS_OPEN_ORDER}`. */
export const IS_OPEN_ORDER = inStatuses(OPEN_ORDER_STATUSES);
export const WAS_SENT = inStatuses(SENT_LINE_STATUSES);
export const IS_IN_KITCHEN = inStatuses(IN_KITCHEN_LINE_STATUSES);
export const IS_COUNTED_PAYMENT = inStatuses(COUNTED_PAYMENT_STATUSES);
