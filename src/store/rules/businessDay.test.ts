/*
 * Checks the business day of an instant around the 04:00 turn, with odd cutoffs and when clocks
 * change.
 */
import { afterEach, expect, test, vi } from "vitest";
import { businessDateForInstant } from "./businessDay.ts";

// Restores the `TZ` that the clock-change cases stub.
afterEach(() => vi.unstubAllEnvs());

// Subtracting four hours from 03:59:59.999 leaves the previous date. NaN falls back to 4, 4.9 is
// floored to 4, and 30 is clamped to 23.
test.each([
  ["00:00:00", undefined, "2025-12-31"],
  ["03:59:59.999", undefined, "2025-12-31"],
  ["04:00:00", undefined, "2026-01-01"],
  ["23:59:59", undefined, "2026-01-01"],
  ["03:59:00", null, "2025-12-31"],
  ["04:00:00", Number.NaN, "2026-01-01"],
  ["04:00:00", 4.9, "2026-01-01"],
  ["00:00:00", 0, "2026-01-01"],
  ["23:00:00", -2, "2026-01-01"],
  ["23:00:00", 30, "2026-01-01"],
  ["never", undefined, ""],
])("New Year's Day at %s with cutoff %s belongs to %j", (time, cutoffHour, date) => {
  expect(businessDateForInstant(`2026-01-01T${time}-06:00`, cutoffHour)).toBe(date);
});

// On 8 March the clocks skip an hour, so midnight plus four hours reads 05:00; on 1 November an
// hour repeats and it reads 03:00.
test.each([
  ["2026-03-08T04:59:00-07:00", "2026-03-07"],
  ["2026-03-08T05:00:00-07:00", "2026-03-08"],
  ["2026-11-01T02:59:00-08:00", "2026-10-31"],
  ["2026-11-01T03:00:00-08:00", "2026-11-01"],
])("when Tijuana changes its clocks the day turns four real hours after midnight: %s", (instant, date) => {
  vi.stubEnv("TZ", "America/Tijuana");
  expect(businessDateForInstant(instant)).toBe(date);
});
