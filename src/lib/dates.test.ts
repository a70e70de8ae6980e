/*
 * Checks the day arithmetic and the Spanish formats against fixed instants. Except where a test
 * sets its own zone, the expected values need a device clock six hours behind UTC.
 */
import { afterEach, expect, test, vi } from "vitest";
import { formatDateTime, formatMoment, formatTime, localDateKey, localDayBounds } from "./dates.ts";

afterEach(() => vi.unstubAllEnvs());

test("a local day runs from the device's midnight, whether named by an instant or by its date", () => {
  // The last millisecond of March 10 locally, though its UTC date is already March 11.
  const lateEvening = "2026-03-11T05:59:59.999Z";
  const bounds = {
    startIso: "2026-03-10T06:00:00.000Z",
    endIso: lateEvening,
    nextStartIso: "2026-03-11T06:00:00.000Z",
  };
  expect(localDateKey(lateEvening)).toBe("2026-03-10");
  expect(localDayBounds(lateEvening)).toEqual(bounds);
  expect(localDayBounds("2026-03-10")).toEqual(bounds);
});

test("a date is its own local date", () => {
  expect(localDateKey("2026-03-10")).toBe("2026-03-10");
});

test("the day on which a border town changes its clocks has 23 hours", () => {
  // Midnight moves from UTC-8 to UTC-7, so the bounds lie 23 hours apart. The formatters keep the
  // zone of their first use, so none is called here.
  vi.stubEnv("TZ", "America/Tijuana");
  expect(localDayBounds("2026-03-08")).toMatchObject({
    startIso: "2026-03-08T08:00:00.000Z",
    nextStartIso: "2026-03-09T07:00:00.000Z",
  });
});

test("instants are shown in local time, day first", () => {
  expect(formatDateTime("2026-03-05T15:04:00.000Z")).toMatch(/^5\/3\/2026 09:04/);
});

test("a missing or unreadable instant shows a fallback instead of throwing", () => {
  expect(localDateKey("ayer")).toBe("");
  expect(formatTime(null)).toBe("--:--");
  expect(formatDateTime("ayer", "ayer")).toBe("ayer");
  expect(["", null, "ayer"].map(formatMoment)).toEqual(["Nunca", "Nunca", "Sin fecha"]);
});
