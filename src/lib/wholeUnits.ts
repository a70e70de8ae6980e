/** Units, guests and minutes are whole and at least 1; what is absent or no number counts as `fallback`. */
export function wholeUnits(value: number | null | undefined, fallback = 1): number {
  if (typeof value !== "number" || !Number.isFinite(value)) return fallback;
  return Math.max(1, Math.floor(value));
}
