import { MINUTE_MS } from "#src/lib/dates.ts";
import { EDITED_COLUMNS } from "#src/orders/rules/orderRecords.ts";
import type { RowValues } from "./columnReaders.ts";

// A snapshot doesn't say what its sender had seen, and a server may keep whichever came last. So states that
// only ever follow one another are ranked. Each rule tells whether the first row is strictly the later state;
// of two that rank alike every device takes the server's, which is what lets them come to rest.

/** A device hears of another's edit after some fifteen seconds, or a few runs later on a bad line. */
export const NEWS_TAKES_MS = MINUTE_MS;

export type IsNewer = (row: RowValues, other: RowValues) => boolean;

const LINE_STEPS = ["sent", "in_preparation", "ready", "served"];
const TICKET_STEPS = ["new", "cooking", "ready", "served"];

/** Compares two rows by their figures, from the weightiest on: the first that differs decides. */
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

/**
 * A recalled line is ready since the very instant of the serving that it took back, so no clock decides. Two devices can
 * send a dish with different quantities: the kitchen has been told of the larger one, and only a correction lowers it.
 * A platform's dishes have the number that it says.
 */
export const isNewerLine = byRank((line, other) => [
  line.status === "cancelled",
  line.status !== "draft",
  Number(line.revision),
  line.status !== "draft" && !line.source && !other.source && Number(line.quantity),
  other.served_at !== null && line.ready_at === other.served_at,
  LINE_STEPS.indexOf(String(line.status)),
  line.status === "served" && line.ready_at !== null,
]);

/** The same product tapped again raises its line's quantity. */
export function isLargerDraft(line: RowValues, listed: RowValues): boolean {
  return listed.status === "draft" && Number(line.quantity) > Number(listed.quantity);
}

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

/** An order's row with its lines and adjustments, as a record lists them or as this device holds them. */
export type OrderCopy = { order: RowValues; lines: RowValues[]; adjustments: RowValues[] };

/**
 * Whether the record's sender had missed the merge or the payment that closed the order here. A paid bill that
 * comes as `ready_for_payment` was reopened, unless it lacks what was just taken off it.
 */
export function missedClosing(pulled: OrderCopy, held: OrderCopy): boolean {
  if (pulled.order.merged_into_order_id) return false;
  if (held.order.merged_into_order_id) return true;
  if (held.order.status !== "paid") return false;
  if (pulled.order.status === "paid") return hasOtherDish(held, pulled);
  return (
    isBeingServed(pulled.order) || missedServing(pulled, held) || findFreshDiscounts(pulled, held).length > 0
  );
}

/** Whoever pays a takeout in full serves what is still cooking, so a copy that is cooking it was not reopened. */
function missedServing(pulled: OrderCopy, held: OrderCopy): boolean {
  return pulled.lines.some((line) => held.lines.some((own) => own.id === line.id && isNewerLine(own, line)));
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

/** Whether another device may have pushed its copy of the order before it heard of this part of it. */
export function isFresh({ created_at }: RowValues): boolean {
  return timeOf(created_at) > Date.now() - NEWS_TAKES_MS;
}

/** The ids of the drafts and discounts that were made here just now, unless the record replaces the discount. */
export function findFreshAdditions(pulled: OrderCopy, held: OrderCopy): string[] {
  const drafts = held.lines.filter((line) => line.status === "draft" && line.sync_status !== "synced");
  return [...drafts.filter(isFresh), ...findFreshDiscounts(pulled, held)].map(({ id }) => String(id));
}

/** Of the discounts held here, those that were given here just now. */
export function findFreshDiscounts(pulled: OrderCopy, held: OrderCopy): RowValues[] {
  const isGivenHere = (each: RowValues) => each.type === "discount" && each.made_here === 1 && isFresh(each);
  return held.adjustments.filter((each) => isGivenHere(each) && !isReplaced(each, pulled.adjustments));
}

/** An order, and each of its lines, has one discount. */
export function isReplaced(discount: RowValues, listed: RowValues[]): boolean {
  return listed.some(
    ({ type, order_line_id }) => type === "discount" && order_line_id === discount.order_line_id,
  );
}

/**
 * Whether the record differs in more than the given edits, each the id of a part or the name of a column. Somebody who
 * saw them and took them back changed just that; an older copy was pushed for some other edit.
 */
export function showsOtherEdit(pulled: OrderCopy, held: OrderCopy, edits: string[]): boolean {
  const isOther = (id: unknown) => !edits.includes(String(id));
  const isChanged = (part: RowValues) => {
    const own = partsOf(held).find(({ id }) => id === part.id);
    if (!own) return true;
    return describePart(own) !== describePart(part) && (isOther(part.id) || !isLargerDraft(own, part));
  };
  return (
    EDITED_COLUMNS.some((column) => isOther(column) && pulled.order[column] !== held.order[column]) ||
    partsOf(pulled).some(isChanged) ||
    partsOf(held).some(
      ({ id, order_line_id }) => isOther(id) && isOther(order_line_id) && !listsPart(pulled, id),
    )
  );
}

export function listsPart(copy: OrderCopy, partId: unknown): boolean {
  return partsOf(copy).some(({ id }) => id === partId);
}

function partsOf({ lines, adjustments }: OrderCopy): RowValues[] {
  return [...lines, ...adjustments];
}

function describePart({ status, quantity, revision }: RowValues): string {
  return `${status} ${quantity} ${revision}`;
}
