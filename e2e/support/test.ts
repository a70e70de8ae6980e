import { writeFile } from "node:fs/promises";
import { test as base, expect, type TestInfo } from "@playwright/test";
import type { VirtualPrinter } from "#dev/printer/virtualPrinter.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import type { Device } from "./device.ts";
import { openRestaurant, type Restaurant } from "./restaurant.ts";

/** Longer than the wait between two idle sync runs. */
export const WITHIN_A_RUN = { timeout: 25_000 };

interface Fixtures {
  restaurant: Restaurant;
  server: StandInServer;
  printer: VirtualPrinter;
  /** The restaurant's first device, not yet paired. */
  device: Device;
}

/** Every journey has a restaurant of its own, and fails when one of its pages threw an uncaught error. */
export const test = base.extend<Fixtures>({
  async restaurant({ browser }, use, testInfo) {
    const restaurant = await openRestaurant(browser, process.env.TOLMAR_E2E_BUILD ?? "");
    await use(restaurant);
    if (testInfo.status !== testInfo.expectedStatus) await keepHostLogs(restaurant, testInfo);
    await restaurant.close();
    expect(restaurant.pageErrors, "uncaught errors of the pages").toEqual([]);
  },
  server: ({ restaurant }, use) => use(restaurant.server),
  printer: ({ restaurant }, use) => use(restaurant.printer),
  device: async ({ restaurant }, use) => use(await restaurant.startDevice("caja")),
});

async function keepHostLogs({ devices }: Restaurant, testInfo: TestInfo): Promise<void> {
  for (const { shellOptions, log } of devices) {
    await writeFile(testInfo.outputPath(`${shellOptions.hostname}.log`), log);
  }
}
