import { setTimeout as sleep } from "node:timers/promises";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import { putRecord } from "#dev/server/sync/records.ts";
import { putOrderInKitchen } from "../restaurant/fullHouse.ts";
import { pastSales } from "../restaurant/serverHistory.ts";
import { catchUp, countRows, openDemoTill, type Till, type Workbench } from "../restaurant/till.ts";
import { instantNow, timeSyncRun } from "../stopwatch/stopwatch.ts";
import { startTheDay } from "./morning.ts";

const FREE_TABLES = ["6", "7", "8"];
const LOOK_EVERY_MS = 100;
const GIVE_UP_MS = 60_000;
/** Longer than the pause before the run that pages left over ask for, so that all are timed as one. */
const RESTORED_AFTER_MS = 1000;

/** The device's own work to restore that many orders, without the pauses between one run and the next. */
export async function measureRestore(workbench: Workbench, orders: number): Promise<number> {
  const till = await openDemoTill(workbench);
  till.server.edit(DEMO.organizationId, (organization) => {
    for (const { order } of pastSales(organization, orders)) {
      putRecord(organization, { type: "order", id: order.id, branchId: DEMO.branchId, payload: order });
    }
  });

  let ms = 0;
  while ((await countRows(till, "orders")) < orders) {
    ms += (await timeSyncRun(till.device.page, RESTORED_AFTER_MS)).ms;
  }
  await till.device.quit();
  return ms;
}

/**
 * How long an order that another device sends just after an online sign-in takes to be on this one: the
 * slowest of several mornings. The sync keeps its own pace here.
 */
export async function measureOrderArrival(till: Till): Promise<number> {
  let slowestMs = 0;
  for (const table of FREE_TABLES) {
    await startTheDay(till, () => {});
    const sentAt = instantNow();
    const orderId = till.server.edit(DEMO.organizationId, (organization) =>
      putOrderInKitchen(organization, table),
    );
    const hasArrived = async () =>
      (await till.device.sql("SELECT 1 FROM orders WHERE id = ?", orderId)).length > 0;
    while (!(await hasArrived()) && instantNow() - sentAt < GIVE_UP_MS) await sleep(LOOK_EVERY_MS);
    slowestMs = Math.max(slowestMs, instantNow() - sentAt);
    await catchUp(till);
  }
  return slowestMs;
}
