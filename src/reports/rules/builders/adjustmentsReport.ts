/*
 * Cleans rows of discounts and cancellations, sorts them and adds up their totals. The sums are
 * taken from the cleaned rows, so the summary agrees with the list under it.
 */
import { sumBy, wholeAmount } from "#src/lib/numbers.ts";

export interface AdjustmentRow {
  type: string;
  reason: string;
  count: number;
  amount: number;
}

export interface AdjustmentsReport {
  summary: { adjustmentCount: number; discountAmount: number; cancellationAmount: number };
  rows: AdjustmentRow[];
}

/** Discounts and cancellations by reason, the costliest first. Other adjustments are left out. */
export function buildAdjustmentsReport(adjustments: readonly AdjustmentRow[]): AdjustmentsReport {
  // The filter and map yield a new array, so the in-place sort leaves the caller's rows alone.
  // Blank reasons get the same text but stay separate rows.
  const rows = adjustments
    .filter((row) => row.type === "discount" || row.type === "cancel")
    .map((row) => ({
      ...row,
      reason: row.reason.trim() || "Sin motivo",
      count: wholeAmount(row.count),
      amount: wholeAmount(row.amount),
    }))
    .sort((a, b) => b.amount - a.amount);
  // The count adds up each row's own count: a discount row of 2 and a cancel row of 1 give 3.
  return {
    summary: {
      adjustmentCount: sumBy(rows, (row) => row.count),
      discountAmount: sumAdjustments(rows, "discount", "amount"),
      cancellationAmount: sumAdjustments(rows, "cancel", "amount"),
    },
    rows,
  };
}

export function sumAdjustments(
  rows: readonly AdjustmentRow[],
  type: "discount" | "cancel",
  figure: "count" | "amount",
): number {
  return sumBy(rows, (row) => (row.type === type ? row[figure] : 0));
}
