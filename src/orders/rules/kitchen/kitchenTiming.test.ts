/*
 * Fixes the exact moments at which a ticket changes state, for the alerts and for the age label
 * separately. The alerts are checked in whole minutes and the age in milliseconds, so the two sets
 * of cases have their edges in different places.
 */
import { describe, expect, test } from "vitest";
import { calculateKdsTiming, kdsTicketAge } from "./kitchenTiming.ts";

const at = (time: string) => `2026-05-01T${time}-06:00`;
const createdAt = at("10:00:00");

describe("timing", () => {
  // The warning window is 35% of 12 minutes, 4.2 rounded up to 5, so it opens at 10:07 with 5
  // minutes left. At 10:12:59 the 59 seconds past still round up to 0 minutes due; only 10:13
  // gives -1 and turns overdue.
  test.each([
    ["09:58:00", 0, 14, 0, "on_time"],
    ["10:06:59", 6, 6, 0, "on_time"],
    ["10:07:00", 7, 5, 0, "warning"],
    ["10:12:59", 12, 0, 0, "warning"],
    ["10:13:00", 13, -1, 1, "overdue"],
  ])("of a twelve-minute ticket at %s", (time, elapsedMinutes, dueInMinutes, lateMinutes, state) => {
    const timing = calculateKdsTiming({ createdAt, expectedReadyAt: at("10:12:00"), now: at(time) });
    expect(timing).toEqual({ elapsedMinutes, dueInMinutes, lateMinutes, state });
  });

  // 35% of 2 planned minutes rounds up to just 1, so it is the two-minute minimum that makes this
  // fresh ticket warn.
  test("warns at least two minutes ahead", () => {
    expect(calculateKdsTiming({ createdAt, expectedReadyAt: at("10:02:00"), now: createdAt }).state).toBe(
      "warning",
    );
  });

  test.each([null, "", "pronto"])("raises no alert when the expected time is %j", (expectedReadyAt) => {
    const timing = calculateKdsTiming({ createdAt, expectedReadyAt, now: at("12:00:00") });
    expect(timing).toEqual({ elapsedMinutes: 120, dueInMinutes: null, lateMinutes: 0, state: "on_time" });
  });
});

describe("age", () => {
  // With no expected time 15 minutes are allowed, and 70% of them is 10:30, the first "warning".
  // With 12 minutes it is 8:24. A ticket expected at its own creation is measured against one
  // minute instead of zero; otherwise it would warn at age 0.
  test.each([
    [null, "09:00:00", "0 min", "ok"],
    [null, "10:10:29.999", "10 min", "ok"],
    [null, "10:10:30", "10 min", "warning"],
    [null, "10:15:00", "15 min", "warning"],
    [null, "10:15:00.001", "15 min", "late"],
    ["10:12:00", "10:08:24", "8 min", "warning"],
    ["10:00:00", "10:00:00", "0 min", "ok"],
    ["10:00:00", "10:00:01", "0 min", "late"],
    [null, "12:05:00", "2:05 h", "late"],
  ])("expected at %s and seen at %s", (expected, time, elapsedLabel, urgency) => {
    const age = kdsTicketAge({
      createdAtIso: createdAt,
      expectedReadyAtIso: expected && at(expected),
      nowMs: Date.parse(at(time)),
    });
    expect(age).toEqual({ elapsedLabel, urgency });
  });

  // From 10:00 to 11:30 the next day is 25.5 hours when local time is UTC-6, and a label that
  // counts days drops the minutes.
  test("reads a time without a zone as local, counts days, and gives up on what is no time", () => {
    const nowMs = Date.parse(at("11:30:00"));
    expect(kdsTicketAge({ createdAtIso: " 2026-04-30 10:00 ", nowMs }).elapsedLabel).toBe("1 d 1 h");
    expect(kdsTicketAge({ createdAtIso: "", nowMs })).toEqual({ elapsedLabel: "—", urgency: "ok" });
  });
});
