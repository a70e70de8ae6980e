import { expect, it } from "vitest";
import { createOrderingRestaurant, sendOrder } from "#dev/testing/testOrders.ts";
import { nowIso } from "#src/lib/dates.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { loadStationsAwaitingTicket, loadStationsWithoutPrinter } from "./kitchenNotices.ts";
import { updateKitchenTicketStatus } from "./kitchenTickets.ts";

it("misses a printer only where kitchens print, and not at a station whose display hears of the order", async () => {
  const db = await createOrderingRestaurant();
  const { orderId } = await sendOrder(db, { tableId: "table_1" }, "item_tacos", "item_beer");
  const missing = async (displaysReached = true) =>
    (await loadStationsWithoutPrinter(db, orderId, { displaysReached })).map(({ station }) => station);
  expect(await missing()).toEqual(["Barra"]);

  // As the cook does at a display.
  const barTicket = await selectValue<string>(db, "SELECT id FROM kitchen_tickets WHERE station = 'bar'");
  await updateKitchenTicketStatus(db, barTicket ?? "", "cooking");
  expect(await missing()).toEqual([]);
  expect(await missing(false)).toEqual(["Barra"]);
  const dateTickets = (at: string) => db.runAsync("UPDATE kitchen_tickets SET created_at = ?", at);
  await dateTickets("2020-01-01");
  expect(await missing()).toEqual(["Barra"]);

  await db.runAsync("DELETE FROM printers WHERE station = 'kitchen'");
  expect(await missing(false)).toEqual([]);
  await dateTickets(nowIso());
  expect(await missing(false)).toEqual(["Barra"]);
});

it("a second send leaves the station of the first one among those that wait", async () => {
  const db = await createOrderingRestaurant();
  await db.runAsync(
    "UPDATE printers SET station = 'bar', preparation_area_id = 'area_bar' WHERE id = 'printer_cashier'",
  );
  const { orderId } = await sendOrder(db, { tableId: "table_1" }, "item_tacos");
  await db.runAsync("UPDATE print_jobs SET created_at = '2026-03-10T18:00:00.000Z'");
  await sendOrder(db, { orderId }, "item_beer");
  const waitingSince = async (time: string) =>
    (await loadStationsAwaitingTicket(db, orderId, `2026-03-10T${time}.000Z`)).map(({ station }) => station);
  expect(await waitingSince("18:00:00")).toEqual(["Cocina", "Barra"]);
  expect(await waitingSince("18:00:01")).toEqual(["Barra"]);
});
