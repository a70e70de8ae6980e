import { setTimeout as sleep } from "node:timers/promises";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import { createDice } from "#dev/demo/dice.ts";
import { sampleSale } from "#dev/demo/sampleSale.ts";
import type { Organization } from "#dev/server/organization/organization.ts";
import { putRecord } from "#dev/server/sync/records.ts";
import { DAY_MS } from "#src/lib/dates.ts";
import { typePin } from "../../e2e/drivers/identity.ts";
import { LAST_PIN, putOrderInKitchen } from "../restaurant/fullHouse.ts";
import { SALES_A_DAY } from "../restaurant/history.ts";
import { countRows, openDemoTill, openFullHouse, type Workbench } from "../restaurant/till.ts";
import { instantNow, timeSyncRun } from "../stopwatch/stopwatch.ts";

const FREE_TABLE = "8";
const LOOK_EVERY_MS = 100;

/** The device's own work to restore that many orders, without the pauses between one run and the next. */
export async function measureRestore(workbench: Workbench, orders: number): Promise<number> {
  const till = await openDemoTill(workbench);
  till.server.edit(DEMO.organizationId, (organization) => putPaidOrders(organization, orders));

  let ms = 0;
  while ((await countRows(till, "orders")) < orders) {
    // On a slow machine the till would lock meanwhile, and stop pulling.
    await till.device.page.locator("body").dispatchEvent("pointerdown");
    ms += (await timeSyncRun(till.device.page)).ms;
  }
  await till.device.quit();
  return ms;
}

function putPaidOrders(organization: Organization, count: number): void {
  const { branchId } = DEMO;
  const dice = createDice(count);
  for (let index = 0; index < count; index++) {
    const id = `order_${String(index).padStart(6, "0")}`;
    const paidAtMs = Date.now() - ((count - index) * DAY_MS) / SALES_A_DAY;
    const { order } = sampleSale({ organization, branchId, dice, id, paidAtMs });
    putRecord(organization, { type: "order", id, branchId, payload: order });
  }
}

/**
 * How long an order that another device sends just after an online sign-in takes to be on this one.
 * The sign-in makes the pull start over, and the order comes last. The sync keeps its own pace here.
 */
export async function measureOrderArrival(workbench: Workbench): Promise<number> {
  const { device, server } = await openFullHouse(workbench);
  await device.open("/");
  await typePin(device.page, LAST_PIN);
  await device.page.waitForURL("**/home");
  const sentAt = instantNow();
  const orderId = server.edit(DEMO.organizationId, (organization) =>
    putOrderInKitchen(organization, FREE_TABLE),
  );
  while ((await device.sql("SELECT 1 FROM orders WHERE id = ?", orderId)).length === 0) {
    await sleep(LOOK_EVERY_MS);
  }
  const ms = instantNow() - sentAt;
  await device.quit();
  return ms;
}
