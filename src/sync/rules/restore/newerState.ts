import type { RowValues } from "./columnReaders.ts";

// A snapshot doesn't say what its sender had seen, and a server may keep whichever came last. So states that
// only ever follow one another are ranked. Each rule tells whether the first row is strictly the later state;
// of two that rank alike every device takes the server's, which is what lets them come to rest.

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
 */
export const isNewerLine = byRank((line, other) => [
  line.status === "cancelled",
  line.status !== "draft",
  Number(line.revision),
  line.status !== "draft" && Number(line.quantity),
  other.served_at !== null && line.ready_at === other.served_at,
  LINE_STEPS.indexOf(String(line.status)),
  line.status === "served" && line.ready_at !== null,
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
