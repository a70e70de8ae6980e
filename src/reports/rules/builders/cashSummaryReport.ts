/*
 * Cleans the figures of cash shifts, sorts the shifts by opening time and adds up their cash. The
 * sums are taken from the cleaned rows, so they match what is listed.
 */
import { parseInstant } from "#src/lib/dates.ts";
import { signedWhole, sumBy, wholeAmount } from "#src/lib/numbers.ts";

export interface CashShiftReportRow {
  shiftId: string;
  registerName: string;
  status: string;
  openingAmount: number;
  expectedCash: number;
  countedCash: number;
  difference: number;
  openedAt: string;
  closedAt: string | null;
}

export interface CashSummaryReport {
  summary: { shiftCount: number; expectedCash: number; countedCash: number; difference: number };
  rows: CashShiftReportRow[];
}

/** The shifts, newest first, with their sums. */
export function buildCashSummaryReport(shifts: readonly CashShiftReportRow[]): CashSummaryReport {
  // The difference goes through signedWhole because a shortage is below zero, which wholeAmount
  // would turn into 0. A shift whose opening time gives no instant counts as 0 and so sorts after
  // the dated ones.
  const rows = shifts
    .map((shift) => ({
      ...shift,
      openingAmount: wholeAmount(shift.openingAmount),
      expectedCash: wholeAmount(shift.expectedCash),
      countedCash: wholeAmount(shift.countedCash),
      difference: signedWhole(shift.difference),
    }))
    .sort((a, b) => (parseInstant(b.openedAt) ?? 0) - (parseInstant(a.openedAt) ?? 0));
  return {
    summary: {
      shiftCount: rows.length,
      expectedCash: sumBy(rows, (row) => row.expectedCash),
      countedCash: sumBy(rows, (row) => row.countedCash),
      difference: sumBy(rows, (row) => row.difference),
    },
    rows,
  };
}
