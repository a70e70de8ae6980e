import type { RowValues } from "./columnReaders.ts";

// A snapshot doesn't say what its sender had seen, and a server may keep whichever came last. So states that
// only ever follow one another are ranked. Each rule tells whether the first row is strictly the later state;
// of two that rank alike every device takes the server's, which is what lets them come to rest.

export type IsNewer = (row: RowValues, other: RowValues) => boolean;

const LINE_STEPS = ["sent", "in_preparation", "ready", "served"];
const TICKET_STEPS = ["new", "cooking", "ready", "served"];

/** The first figure that differs decides. */
function byRank(rankOf: (row: RowValues, other: RowValues) => (number | boolean)[]): IsNewer {
  return (row, other) => {
    const otherRank = rankOf(other, row);
    const leads = rankOf(row, other).map((figure, index) => Number(figure) - Number(otherRank[index]));
    return (leads.find((lead) => lead !== 0) ?? 0) > 0;
  };
}

function timeOf(instant: unknown): number {
  return Date.parse(String(instant)) || 0;
}

/** A recalled line is ready since the very instant of the serving that it took back, so no clock decides. */
export const isNewerLine = byRank((line, other) => [
  line.status === "cancelled",
  line.status !== "draft",
  Number(line.revision),
  other.served_at !== null && line.ready_at === other.served_at,
  LINE_STEPS.indexOf(String(line.status)),
]);

export const isNewerTicket = byRank((ticket) => [
  timeOf(ticket.recalled_at),
  TICKET_STEPS.indexOf(String(ticket.status)),
]);

export const isNewerPayment = byRank(({ status }) => [
  status === "cancelled",
  status !== "pending_integrated",
]);

/** Of two counts of one drawer the first stands: it is the one that was signed. */
export const isNewerShift = byRank((shift) => [
  shift.status === "closed",
  shift.counted_cash !== null,
  shift.counted_cash === null ? 0 : -timeOf(shift.closed_at),
]);

/** An order's row with its lines, as a record lists them or as this device holds them. */
export type OrderCopy = { order: RowValues; lines: RowValues[] };

/**
 * Whether the record's sender had missed the merge or the payment that closed the order here. A paid bill that
 * comes as `ready_for_payment` was reopened, and one that brings another dish has more to charge.
 */
export function missedClosing(pulled: OrderCopy, held: OrderCopy): boolean {
  if (pulled.order.merged_into_order_id) return false;
  if (held.order.merged_into_order_id) return true;
  if (held.order.status !== "paid" || hasOtherDish(pulled, held)) return false;
  return pulled.order.status === "paid" ? hasOtherDish(held, pulled) : isBeingServed(pulled.order);
}

/** Only the step to "delivered" lets a delivery be charged, and it cannot be taken twice. */
export function missedDelivery(pulled: RowValues, held: RowValues): boolean {
  return held.service_type === "delivery" && held.status === "ready_for_payment" && isBeingServed(pulled);
}

function isBeingServed({ status }: RowValues): boolean {
  return status === "open" || status === "sent";
}

function hasOtherDish(copy: OrderCopy, other: OrderCopy): boolean {
  return copy.lines.some((line) => line.status !== "draft" && !other.lines.some(({ id }) => id === line.id));
}
