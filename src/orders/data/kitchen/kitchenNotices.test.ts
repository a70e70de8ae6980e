import { expect, it } from "vitest";
import { createOrderingRestaurant, sendOrder } from "#dev/testing/testOrders.ts";
import { loadStationsWithoutPrinter } from "./kitchenNotices.ts";

it("misses the printer of a station only for its last tickets, and only where kitchens print", async () => {
  const db = await createOrderingRestaurant();
  const { orderId } = await sendOrder(db, { tableId: "table_1" }, "item_tacos", "item_beer");
  expect(await loadStationsWithoutPrinter(db, orderId)).toEqual(["Barra"]);

  await db.runAsync("DELETE FROM printers WHERE station = 'kitchen'");
  expect(await loadStationsWithoutPrinter(db, orderId)).toEqual([]);
});
