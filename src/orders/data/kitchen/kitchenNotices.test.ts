import { expect, it } from "vitest";
import { createOrderingRestaurant, sendOrder } from "#dev/testing/testOrders.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { loadStationsWithoutPrinter } from "./kitchenNotices.ts";
import { updateKitchenTicketStatus } from "./kitchenTickets.ts";

it("misses a printer only where kitchens print, and not at a station that works with a display", async () => {
  const db = await createOrderingRestaurant();
  const { orderId } = await sendOrder(db, { tableId: "table_1" }, "item_tacos", "item_beer");
  expect(await loadStationsWithoutPrinter(db, orderId)).toEqual(["Barra"]);

  // As the cook does at a display.
  const barTicket = await selectValue<string>(db, "SELECT id FROM kitchen_tickets WHERE station = 'bar'");
  await updateKitchenTicketStatus(db, barTicket ?? "", "cooking");
  expect(await loadStationsWithoutPrinter(db, orderId)).toEqual([]);
  await db.runAsync("UPDATE kitchen_tickets SET created_at = '2020-01-01'");
  expect(await loadStationsWithoutPrinter(db, orderId)).toEqual(["Barra"]);

  await db.runAsync("DELETE FROM printers WHERE station = 'kitchen'");
  expect(await loadStationsWithoutPrinter(db, orderId)).toEqual([]);
});
