/*
 * Weighs what the program takes up rather than how long it takes: the host's memory, the public
 * page's script, and the heap and screens of a page that keeps selling. The first two look at a
 * till that is already running. The last opens a till of its own and quits it afterwards, because
 * hundreds of sales would alter any other measurement made on it.
 */
import { execFileSync } from "node:child_process";
import { gzipSync } from "node:zlib";
import type { Page } from "@playwright/test";
import { BRIDGE_SCRIPT_PATH } from "#dev/shell/wire.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { openShift } from "../../e2e/drivers/cash.ts";
import { floorOf } from "../../e2e/drivers/floor.ts";
import { openStorefront } from "../../e2e/drivers/publicOrdering.ts";
import { openDemoTill, type Till, type Workbench } from "../restaurant/till.ts";
import type { Sign } from "../stopwatch/probe.ts";
import { button, labelled } from "../stopwatch/signs.ts";

/**
 * Decimal units, so 1 MB is 1,000,000 bytes.
 */
const KB = 1000;
const MB = KB * KB;
/** A table stays selected after its bill is paid, so the next party sits at the other. */
const TABLES = ["1", "2"];

export interface PageFootprint {
  sales: number;
  heapMb: number;
  mountedScreens: number;
}

/** The resident memory of the host's process. */
export function measureHostMemoryMb({ device }: Till): number {
  const { pid } = device.host;
  const output = (program: string, ...args: string[]) => Number(execFileSync(program, args));
  // PowerShell answers in bytes but `ps` in units of 1024 bytes, hence the factor: 200,000 from
  // `ps` becomes 204.8 MB.
  return process.platform === "win32"
    ? output("powershell", "-NoProfile", "-Command", `(Get-Process -Id ${pid}).WorkingSet64`) / MB
    : (output("ps", "-o", "rss=", "-p", String(pid)) * 1024) / MB;
}

/** All the script that a customer's phone loads to see the menu, gzipped. */
export async function measurePublicScriptKb(till: Till): Promise<number> {
  const { page } = await openStorefront(till);
  const loaded = await page.evaluate(() => performance.getEntriesByType("resource").map(({ name }) => name));
  // The bridge script is left out of the total, so it does not count against the target for
  // customers' phones.
  const scripts = loaded.filter((url) => url.endsWith(".js") && !url.endsWith(BRIDGE_SCRIPT_PATH));
  // Fetched anew from Node, which undoes any compression in transit; gzipping each body below then
  // gives a size that does not depend on how the server sent it.
  const bodies = await Promise.all(scripts.map(async (url) => (await fetch(url)).arrayBuffer()));
  await page.close();
  return sumBy(bodies, (body) => gzipSync(body).length) / KB;
}

/** Sells without a break, and weighs the page each time the count reaches one of `marks`. */
export async function measurePageFootprint(workbench: Workbench, marks: number[]): Promise<PageFootprint[]> {
  const { device } = await openDemoTill(workbench);
  const { page } = device;
  const footprints: PageFootprint[] = [];
  await openShift(page, "1000");
  await floorOf(page).open();
  // Sells up to the largest mark: with 50 and 500 there are 500 sales and two weighings, in rising
  // order whatever the order of `marks`.
  for (let sales = 1; sales <= Math.max(...marks); sales++) {
    // Sale 1 takes table 2, sale 2 table 1, and so on in turn.
    const table = TABLES[sales % TABLES.length];
    await page.evaluate((presses) => window.probe.pressInTurn(presses), pressesOfASale(table));
    if (marks.includes(sales)) footprints.push({ sales, ...(await weigh(page)) });
  }
  await device.quit();
  return footprints;
}

/**
 * One sale from seating to payment. The order matters, since each press needs the screen that the
 * one before it leaves behind.
 */
function pressesOfASale(table?: string): Sign[] {
  return [
    labelled(`Mesa ${table}`),
    button("Continuar"),
    button("Ver cuenta completa"),
    { selector: 'button:enabled[aria-label^="Tacos al pastor, "]' },
    button("Enviar a cocina"),
    labelled("Resumen de la cuenta", "En cocina"),
    labelled("Volver a Mesas"),
    button("Servir todo"),
    button("Cobrar · "),
    button("Cobrar saldo"),
    button("Confirmar pago"),
    button("Listo"),
  ];
}

async function weigh(page: Page): Promise<Omit<PageFootprint, "sales">> {
  await page.evaluate(() => window.probe.whenQuiet(500));
  const devTools = await page.context().newCDPSession(page);
  // Collects garbage first, so that the heap holds only what the page still keeps alive.
  await devTools.send("HeapProfiler.collectGarbage");
  const { usedSize } = await devTools.send("Runtime.getHeapUsage");
  await devTools.detach();
  return { heapMb: usedSize / MB, mountedScreens: await page.locator('[class*="_scene_"]').count() };
}
