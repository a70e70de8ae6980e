import { HOUR_MS, localDateKey, parseInstant } from "#src/lib/dates.ts";
import { clampNumber } from "#src/lib/numbers.ts";

/** A restaurant's night runs past midnight, so its day turns at 04:00. */
export const DEFAULT_BUSINESS_DAY_CUTOFF_HOUR = 4;

/** `YYYY-MM-DD` in the device's time zone, or "" for a missing or unreadable instant. */
export function businessDateForInstant(
  instantIso: string | null | undefined,
  cutoffHour?: number | null,
): string {
  const time = parseInstant(instantIso);
  return time === null ? "" : localDateKey(time - usableCutoffHour(cutoffHour) * HOUR_MS);
}

function usableCutoffHour(hour: number | null | undefined): number {
  if (typeof hour !== "number" || !Number.isFinite(hour)) return DEFAULT_BUSINESS_DAY_CUTOFF_HOUR;
  return clampNumber(0, Math.floor(hour), 23);
}
