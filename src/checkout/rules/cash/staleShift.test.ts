/*
 * Checks when a shift left open from an earlier business day blocks the cashier, and how its age
 * is worded in the refusal. The cases cluster around the four o'clock cutoff and the points where
 * the unit of time changes.
 */
import { expect, test } from "vitest";
import { formatShiftOpenElapsed, StaleCashShiftError, shouldGateStaleShift } from "./staleShift.ts";

const march = (dayAndTime: string) => `2026-03-${dayAndTime}-06:00`;

// A permission given at two on the 10th belongs to the 9th, so it has lapsed by four. A shift
// opened in the future, or an unreadable time, does not block.
test.each([
  ["09T23:00", null, "10T03:59", "none"],
  ["09T23:00", null, "10T04:00", "gate"],
  ["10T01:00", null, "10T04:00", "gate"],
  ["09T23:00", "10T08:00", "11T03:59", "none"],
  ["08T23:00", "10T02:00", "10T04:00", "gate"],
  ["11T09:00", null, "10T09:00", "none"],
  ["unreadable", null, "10T09:00", "none"],
  ["09T09:00", null, "unreadable", "none"],
])("a shift opened %s and authorized %s, at %s: %s", (opened, authorized, now, decision) => {
  const shift = { openedAtIso: march(opened), staleAuthorizedAtIso: authorized && march(authorized) };
  expect(shouldGateStaleShift({ ...shift, nowIso: march(now) })).toBe(decision);
});

// The first case has the clock an hour before the opening, and still reads as one minute.
test.each([
  ["10T08:00", "hace 1 min"],
  ["10T09:59", "hace 59 min"],
  ["10T10:00", "hace 1 h"],
  ["12T08:59", "hace 47 h"],
  ["12T09:00", "hace 2 días"],
  ["unreadable", ""],
])("a shift opened on the 10th at nine was opened, at %s, %j", (now, elapsed) => {
  expect(formatShiftOpenElapsed(march("10T09:00"), march(now))).toBe(elapsed);
});

test("the refusal tells the cashier how old the shift is", () => {
  expect(new StaleCashShiftError(march("09T09:00"), march("10T10:00"))).toMatchObject({
    name: "StaleCashShiftError",
    openedAt: march("09T09:00"),
    message:
      "El turno de caja abierto es de un día anterior (abierto hace 25 h). Haz el corte o autoriza continuar antes de registrar cobros.",
  });
});
