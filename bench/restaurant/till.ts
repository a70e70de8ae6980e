import { once } from "node:events";
import { join } from "node:path";
import { Worker } from "node:worker_threads";
import { type Browser, expect } from "@playwright/test";
import { DEMO, DEMO_STAFF } from "#dev/demo/demoRestaurant.ts";
import { issueDemoPairingCode } from "#dev/demo/seedDemo.ts";
import { deviceCipher } from "#dev/shell/browserShell.ts";
import { DB_FILE, DB_KEY_FILE } from "#src/host/app/openDataFolder.ts";
import { createKeyFileStore } from "#src/host/encryption/keyFileStore.ts";
import { press } from "../../e2e/drivers/backoffice.ts";
import { openShift } from "../../e2e/drivers/cash.ts";
import { payAndLeave, serveAndCharge } from "../../e2e/drivers/charge.ts";
import { pinScreen, submitPairingCode, typePin } from "../../e2e/drivers/identity.ts";
import type { Device } from "../../e2e/support/device.ts";
import { openRestaurant, type Restaurant } from "../../e2e/support/restaurant.ts";
import { installProbe } from "../stopwatch/probe.ts";
import { stopWatchingNetwork } from "../stopwatch/stopWatchingNetwork.ts";
import { timeSyncRun } from "../stopwatch/stopwatch.ts";
import { FULL_HOUSE, LAST_PIN, seedFullHouse } from "./fullHouse.ts";

const TYPICAL_BILL = ["Tacos al pastor", "Tacos de suadero", "Guacamole", "Agua de horchata"];
/** A slow machine is to give slow figures, not a failure. */
const PATIENCE_MS = 300_000;

/** What every till of a run shares. */
export interface Workbench {
  browser: Browser;
  installPath: string;
  /** Closes the tills when the run ends, however it ends. */
  cleanUp: AsyncDisposableStack;
}

/** A restaurant and its one device, whose page carries the probe. */
export interface Till extends Restaurant {
  device: Device;
}

/** A device of the demo restaurant, not yet paired. */
async function openTill({ browser, installPath, cleanUp }: Workbench): Promise<Till> {
  const restaurant = await openRestaurant(browser, installPath);
  cleanUp.defer(restaurant.close);
  const device = await restaurant.startDevice("caja");
  device.page.setDefaultTimeout(PATIENCE_MS);
  await stopWatchingNetwork(device.page);
  await device.page.addInitScript(installProbe);
  await device.open("/");
  return { ...restaurant, device };
}

/** A till of the demo restaurant as it comes, on the manager's home. */
export async function openDemoTill(workbench: Workbench): Promise<Till> {
  const till = await openTill(workbench);
  await pairAndSignIn(till, DEMO_STAFF.manager.pin);
  return till;
}

/** A till of a full house that has sold nothing yet, on the manager's home. */
async function openFullHouse(workbench: Workbench): Promise<Till> {
  const till = await openTill(workbench);
  till.server.edit(DEMO.organizationId, seedFullHouse);
  await pairAndSignIn(till, LAST_PIN);
  expect(await countRows(till, "customers")).toBe(FULL_HOUSE.customers);
  expect(await countRows(till, "orders")).toBe(FULL_HOUSE.openOrders);
  return till;
}

/** The till of a full house that has made that many sales, switched off. */
export async function prepareFullHouse(workbench: Workbench, sales: number): Promise<Till> {
  const till = await openFullHouse(workbench);
  const { device } = till;
  await openShift(device.page, "1000");
  await serveAndCharge(device.page, "1", ...TYPICAL_BILL);
  await payAndLeave(device.page);
  await catchUp(till);
  await switchOffAndAddHistory(device, sales);
  return till;
}

async function switchOffAndAddHistory(device: Device, sales: number): Promise<void> {
  const { dataFolder } = device.host;
  await device.quit();
  const cipher = deviceCipher(device.shellOptions.deviceFolder);
  const key = createKeyFileStore(join(dataFolder, DB_KEY_FILE), cipher).read();
  if (key.status !== "ok") throw new Error(`The key of the database is ${key.status}.`);
  const workerData = { file: join(dataFolder, DB_FILE), keyHex: key.keyHex, sales };
  await once(new Worker(join(import.meta.dirname, "historyWorker.ts"), { workerData }), "exit");
}

/** From the welcome screen to a manager's home, with nothing left to sync. */
async function pairAndSignIn(till: Till, pin: string): Promise<void> {
  const { page } = till.device;
  await press(page, "Vincular este equipo");
  await submitPairingCode(page, issueDemoPairingCode(till.server));
  // Unlike a plain wait, this says what the page shows in place of the PIN screen.
  await expect(pinScreen(page)).toBeVisible({ timeout: PATIENCE_MS });
  await typePin(page, pin);
  await page.waitForURL("**/home");
  await catchUp(till);
}

/** Runs the sync until a run reads no further page of records and pushes nothing. */
export async function catchUp({ device }: Till): Promise<void> {
  const isBehind = `
    SELECT 1 WHERE 2 > (
      SELECT COUNT(*) FROM sync_pull_cursors
      WHERE scope IN ('operational', 'workspace') AND since IS NOT NULL AND continue_after IS NULL
    ) OR EXISTS (SELECT 1 FROM sync_outbox WHERE status = 'pending')`;
  do await timeSyncRun(device.page);
  while ((await device.sql(isBehind)).length > 0);
}

export async function countRows({ device }: Till, table: string): Promise<number> {
  const [row] = await device.sql<{ count: number }>(`SELECT COUNT(*) AS count FROM ${table}`);
  return row?.count ?? 0;
}
