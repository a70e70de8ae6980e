import { expect, test } from "vitest";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { describeKdsTicket, kdsAgePill } from "./ticketCard.ts";

test("a card is headed by its place, the end of its id and the waiter's first name", () => {
  expect(
    describeKdsTicket({ id: "kds_7f2c1b", tableNumber: null, openedByDisplayName: " Ana María López" }),
  ).toEqual({
    title: "Para llevar",
    number: "#2C1B",
    waiter: "Ana",
  });
});

test.each([
  ["new", "on_time", 2, "success"],
  ["cooking", "warning", 8, "warning"],
  ["cooking", "warning", 11, "danger"],
  ["ready", "warning", 11, "neutral"],
  ["ready", "overdue", 11, "danger"],
] as const)("a %s ticket, %s, %i minutes into its 10 is %s", (status, timingState, minutes, tone) => {
  const times = { createdAt: "2026-03-10T20:00:00.000Z", expectedReadyAt: "2026-03-10T20:10:00.000Z" };
  const now = Date.parse(times.createdAt) + minutes * MINUTE_MS;
  expect(kdsAgePill({ ...times, status, timingState }, now)).toEqual({ label: `${minutes} min`, tone });
});
