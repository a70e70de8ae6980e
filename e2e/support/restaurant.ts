import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Browser, BrowserContextOptions, Page } from "@playwright/test";
import { seedDemoRestaurant } from "#dev/demo/seedDemo.ts";
import { startVirtualPrinter, type VirtualPrinter } from "#dev/printer/virtualPrinter.ts";
import { type StandInServer, startStandInServer } from "#dev/server/standInServer.ts";
import { Device } from "./device.ts";

const TILL: BrowserContextOptions = {
  viewport: { width: 1366, height: 860 },
  locale: "es-MX",
  timezoneId: "America/Mexico_City",
};

const PHONE: BrowserContextOptions = { ...TILL, viewport: { width: 390, height: 844 }, hasTouch: true };

/** The demo restaurant's server, and as many devices as a journey needs. Nothing is shared between two. */
export interface Restaurant {
  server: StandInServer;
  /** Stands for all the restaurant's printers. */
  printer: VirtualPrinter;
  devices: Device[];
  /** Uncaught errors and breaches of the content security policy, of every page. */
  pageErrors: string[];
  /** A new, unpaired device with its window open. */
  startDevice(name?: string, options?: BrowserContextOptions): Promise<Device>;
  /** A page without the bridge, as a customer's phone gets it. A running device serves it. */
  openOnPhone(path: string): Promise<Page>;
  close(): Promise<void>;
}

export async function openRestaurant(browser: Browser, installPath: string): Promise<Restaurant> {
  const folder = await mkdtemp(join(tmpdir(), "tolmar-e2e-"));
  const server = await startStandInServer();
  const printer = await startVirtualPrinter();
  seedDemoRestaurant(server, { printerAddress: printer.address });
  const devices: Device[] = [];
  const pages: Page[] = [];
  const pageErrors: string[] = [];

  async function newPage(options: BrowserContextOptions): Promise<Page> {
    const page = await (await browser.newContext(options)).newPage();
    pages.push(page);
    page.on("pageerror", (error) => pageErrors.push(error.stack ?? error.message));
    page.on("console", (line) => {
      if (line.type() === "error" && line.text().includes("Content Security Policy"))
        pageErrors.push(line.text());
    });
    return page;
  }

  async function startDevice(name = `equipo-${devices.length + 1}`, options = {}): Promise<Device> {
    const shellOptions = {
      installPath,
      deviceFolder: join(folder, name),
      hostname: name,
      apiUrl: server.url,
    };
    const device = new Device(await newPage({ ...TILL, ...options }), shellOptions);
    devices.push(device);
    await device.start();
    return device;
  }

  async function openOnPhone(path: string): Promise<Page> {
    const { host } = devices[0] ?? (await startDevice());
    const page = await newPage(PHONE);
    await page.addInitScript(forgetWhatOldPhonesLack);
    await page.goto(host.origin + path);
    return page;
  }

  async function close(): Promise<void> {
    await Promise.all(pages.map((page) => page.context().close()));
    await Promise.all(devices.map((device) => device.kill()));
    await Promise.all([server.stop(), printer.stop()]);
    await rm(folder, { recursive: true, force: true, maxRetries: 10 });
  }

  return { server, printer, devices, pageErrors, startDevice, openOnPhone, close };
}

/** The customers' phones may be from 2022. The build lowers newer syntax for them, but adds no function. */
function forgetWhatOldPhonesLack(): void {
  const lacking: [object, string][] = [
    [Array.prototype, "toReversed toSorted toSpliced with"],
    [Set.prototype, "union intersection difference isSubsetOf"],
    [Object.getPrototypeOf(Object.getPrototypeOf([].values())), "map filter find some toArray"],
    [Object, "groupBy"],
    [Map, "groupBy"],
    [Promise, "withResolvers try"],
    [URL, "parse canParse"],
    [AbortSignal, "any timeout"],
  ];
  for (const [owner, names] of lacking)
    for (const name of names.split(" ")) Reflect.deleteProperty(owner, name);
}
