/** The nearest whole number, halves toward positive infinity, and never -0, which would print as "-0". */
export function roundHalfUp(value: number): number {
  return Math.round(value) + 0;
}

/** Signed cents or counts from a value that may be anything: what is not a finite number is 0. */
export function signedWhole(value: unknown): number {
  return typeof value === "number" && Number.isFinite(value) ? roundHalfUp(value) : 0;
}

/** Like `signedWhole`, for amounts and counts that cannot be negative. */
export function wholeAmount(value: unknown): number {
  return Math.max(0, signedWhole(value));
}

/** The value stands between its bounds, as in a style sheet. */
export function clampNumber(min: number, value: number, max: number): number {
  return Math.min(max, Math.max(min, value));
}

export function sumBy<Item>(items: readonly Item[], amountOf: (item: Item) => number): number {
  return items.reduce((sum, item) => sum + amountOf(item), 0);
}

/** The rounded average, or 0 when there is nothing to average. */
export function roundedAverage(total: number, count: number): number {
  return count > 0 ? roundHalfUp(total / count) : 0;
}
