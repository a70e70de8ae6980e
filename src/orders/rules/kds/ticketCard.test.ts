/*
 * Checks the heading of a ticket card and the colour of its age pill, using fixed instants so that
 * the clock plays no part.
 */
import { expect, test } from "vitest";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { describeKdsTicket, kdsAgePill } from "./ticketCard.ts";

test("a card is headed by its place, and an order to go by what its paper and every device call it", () => {
  const table = {
    id: "kds_7f2c1b",
    orderId: "order_1a2b3c",
    tableNumber: "4",
    openedByDisplayName: " Ana María López",
    customerName: "",
  };
  // The three cases are a table, an order with a customer's name, and a restored ticket with
  // neither name nor waiter.
  const headings = [
    table,
    { ...table, tableNumber: null, customerName: "Sofía" },
    { ...table, id: "restore_ticket_order_1a2b3c_area_main", tableNumber: null, openedByDisplayName: null },
  ].map(describeKdsTicket);
  // Numbers are the last four characters of an id in capitals. The restored ticket gets none and
  // goes by its order's number.
  expect(headings).toEqual([
    { title: "Mesa 4", number: "#2C1B", waiter: "Ana", pickup: "" },
    { title: "Para llevar", number: "#2C1B", waiter: "Ana", pickup: "Sofía · Cuenta #2B3C" },
    { title: "Para llevar", number: "", waiter: "", pickup: "Cuenta #2B3C" },
  ]);
});

// At 11 minutes a cooking ticket is past its 10 and turns "danger", though its state still says
// "warning". A ready one stays neutral until the state itself is "overdue".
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
