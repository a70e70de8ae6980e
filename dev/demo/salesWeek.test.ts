/*
 * Seeds a week of sales on the demo server, syncs it to a paired device and checks the result
 * twice: through the manager's report and by adding up the rows in SQL.
 */
import { expect, test } from "vitest";
import { loadManagerReport } from "#src/reports/data/reportLoaders.ts";
import { pairDevice, startDemoServer } from "../testing/syncedDevices.ts";
import { rowsOf } from "../testing/testOrders.ts";
import { DEMO } from "./demoRestaurant.ts";
import { seedDemoSalesWeek } from "./salesWeek.ts";

test("the demo's week reaches a device whole, adds up, ends at an early present and is seeded once", async () => {
  // Months count from 0, so this is 10 March at seven, before the first usual bill at nine.
  // Today's sales thus come from the early fallback.
  const now = new Date(2026, 2, 10, 7, 0);
  const server = await startDemoServer();
  seedDemoSalesWeek(server, { now });
  // A later present would bring more sales if the second call weren't skipped.
  seedDemoSalesWeek(server, { now: new Date(2026, 2, 11, 15, 0) });
  const device = await pairDevice(server, "device_till");
  await device.pull();
  expect(await rowsOf(device.db, "sync_outbox WHERE aggregate_type = 'order'")).toEqual([]);

  const report = await loadManagerReport(device.db, now);
  expect(report.salesByPeriod.filter((day) => day.grossSales > 0)).toHaveLength(7);
  expect(report.managerMultiBranch.branchRows.filter((branch) => branch.weekSales > 0)).toHaveLength(2);

  // Both differences should be 0: lines of 200 less a discount of 20 leave a subtotal of 180, and
  // 180 - 200 + 20 = 0. TOTAL gives 0 for an order without adjustments, where SUM would give null.
  const orders = await device.db.getAllAsync<{ closedAt: string; missing: number; unpaid: number }>(
    `SELECT closed_at AS closedAt,
       subtotal - (SELECT SUM(quantity * unit_price) FROM order_lines WHERE order_id = o.id)
                + (SELECT TOTAL(amount) FROM order_adjustments WHERE order_id = o.id) AS missing,
       total - (SELECT SUM(amount) FROM payments WHERE order_id = o.id) AS unpaid
     FROM orders o`,
  );
  expect(orders).toHaveLength(server.records(DEMO.organizationId, "order").length);
  expect(
    orders.filter((row) => row.missing !== 0 || row.unpaid !== 0 || row.closedAt > now.toISOString()),
  ).toEqual([]);
});
