/*
 * Checks which stations are reported as lacking a ticket on paper, by changing printers, tickets
 * and job times between calls of the same query. A station counts when it has a printer, a cook
 * who reads a display, or a branch that prints for its kitchens.
 */
import { expect, it } from "vitest";
import { createOrderingRestaurant, sendOrder } from "#dev/testing/testOrders.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { loadUnprintedStations } from "./kitchenNotices.ts";
import { updateKitchenTicketStatus } from "./kitchenTickets.ts";

it("a station without a printer misses it where kitchens print, or where its cook reads a display", async () => {
  const db = await createOrderingRestaurant();
  const { orderId } = await sendOrder(db, { tableId: "table_1" }, "item_beer");
  const unprinted = () => loadUnprintedStations(db, orderId, "2020-01-01");
  const withoutReader = [{ station: "Barra", hasPrinter: 0, hasReader: 0 }];
  const withReader = [{ station: "Barra", hasPrinter: 0, hasReader: 1 }];
  expect(await unprinted()).toEqual(withoutReader);

  // As the cook does at a display.
  const barTicket = await selectValue<string>(db, "SELECT id FROM kitchen_tickets");
  // Cooking fills the ticket's `started_at`, which is the trace of a cook at a display.
  await updateKitchenTicketStatus(db, barTicket ?? "", "cooking");
  expect(await unprinted()).toEqual(withReader);
  await db.runAsync("DELETE FROM printers WHERE station = 'kitchen'");
  expect(await unprinted()).toEqual(withReader);
  // The work at the display is now older than a day, and no kitchen printer is left, so nothing
  // makes the bar count.
  await db.runAsync("UPDATE kitchen_tickets SET created_at = '2020-01-01'");
  expect(await unprinted()).toEqual([]);
});

it("a second send leaves the station of the first one among those that wait", async () => {
  const db = await createOrderingRestaurant();
  const { orderId } = await sendOrder(db, { tableId: "table_1" }, "item_tacos");
  // Gives the first job a known time, so `since` can fall on it, which still includes it, or one
  // second after, which leaves only the bar.
  await db.runAsync("UPDATE print_jobs SET created_at = '2026-03-10T18:00:00.000Z'");
  await sendOrder(db, { orderId }, "item_beer");
  const unprintedSince = (time: string) => loadUnprintedStations(db, orderId, `2026-03-10T${time}.000Z`);
  const bar = { station: "Barra", hasPrinter: 0 };
  expect(await unprintedSince("18:00:00")).toMatchObject([{ station: "Cocina", hasPrinter: 1 }, bar]);
  expect(await unprintedSince("18:00:01")).toMatchObject([bar]);
});
