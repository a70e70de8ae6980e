/*
 * Checks which tickets a board mode lets through and which changes in a dashboard alter its
 * serialized text.
 */
import { expect, test } from "vitest";
import type { KdsDashboard } from "./kdsTickets.ts";
import { serializeKdsDashboard, ticketsOfMode } from "./views.ts";

test("a station sees only what it still has to make; the expediter sees everything", () => {
  // No mode is named after the bakery, so its cake shows up only among the expediter's four. The
  // soup is missing from the kitchen's list because it is ready.
  const tickets = [
    { id: "tacos", station: "kitchen", status: "cooking" },
    { id: "soup", station: "kitchen", status: "ready" },
    { id: "beer", station: "bar", status: "new" },
    { id: "cake", station: "bakery", status: "new" },
  ] as const;
  const idsIn = (mode: "expo" | "kitchen" | "bar") =>
    ticketsOfMode({ tickets, recallTickets: [] }, mode).map(({ id }) => id);
  expect(idsIn("kitchen")).toEqual(["tacos"]);
  expect(idsIn("bar")).toEqual(["beer"]);
  expect(idsIn("expo")).toHaveLength(4);
});

test("passing minutes do not redraw the board, but turning late does", () => {
  const textOf = (minutes: number, timingState: string) => {
    // All three counters differ between one minute and two, so equal texts show that none of them
    // is serialized.
    const ticket = { elapsedMinutes: minutes, dueInMinutes: -minutes, lateMinutes: minutes, timingState };
    return serializeKdsDashboard({ tickets: [ticket] } as KdsDashboard);
  };
  expect(textOf(1, "warning")).toBe(textOf(2, "warning"));
  expect(textOf(2, "warning")).not.toBe(textOf(2, "overdue"));
});
