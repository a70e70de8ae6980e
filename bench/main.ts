// `npm run bench`: the built pages in Chromium, through the real host and its encrypted file.
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { cpus, loadavg, tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "@playwright/test";
import { findChromium } from "#dev/chromium.ts";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import { buildForBrowser } from "#dev/shell/buildForBrowser.ts";
import { nowIso } from "#src/lib/dates.ts";
import { measureBridgeCosts } from "./measures/bridgeCosts.ts";
import { measureHostMemoryMb, measurePageFootprint, measurePublicScriptKb } from "./measures/footprint.ts";
import { measureOrderArrival, measureRestore } from "./measures/syncing.ts";
import { formatFigures, formatTimings } from "./report/formatResults.ts";
import { compareActions, type Results } from "./report/results.ts";
import { SALES_TODAY } from "./restaurant/history.ts";
import { addServerHistory } from "./restaurant/serverHistory.ts";
import { startStopwatchPrinter } from "./restaurant/stopwatchPrinter.ts";
import { prepareFullHouse, type Workbench } from "./restaurant/till.ts";
import { type Contender, timeActions } from "./timeActions.ts";

/**
 * `yearSales` and `serverDays` give the older restaurant its past, `rounds` is how often the
 * actions are timed, and `weighAfter` holds the sale counts at which the page is weighed. Keep
 * `restores` going from small to large, because the report divides the last cost per order by the
 * first.
 */
const FULL_RUN = {
  yearSales: 100_000,
  serverDays: 90,
  rounds: 20,
  restores: [5000, 10_000],
  weighAfter: [50, 500],
};
/** Enough to see that the benchmark works and to compare bridge calls; its times prove little. */
const QUICK_RUN = {
  yearSales: 10_000,
  serverDays: 9,
  rounds: 4,
  restores: [500, 1000],
  weighAfter: [10, 30],
};

type Plan = typeof FULL_RUN;

// The stand-in server and the hosts must keep the same days as the pages.
process.env.TZ = "America/Mexico_City";

const [size = "full"] = process.argv.slice(2);
/**
 * A size that is neither `full` nor `quick`, such as `fast`, finds no plan and ends in the usage
 * message before anything is built.
 */
const plan = { full: FULL_RUN, quick: QUICK_RUN }[size];
if (!plan) {
  console.error('Use "npm run bench" or "npm run bench quick".');
  process.exit(1);
}
// Disposes in reverse order when the module ends or throws. It must exist before the call below,
// since the functions further down register what they open in it.
await using cleanUp = new AsyncDisposableStack();
const results = await measureEverything(await openWorkbench(), plan);
// Written only once every measurement has succeeded, so a run that fails midway leaves the earlier
// results in place.
await writeFile(join(import.meta.dirname, "results.json"), `${JSON.stringify(results, null, 2)}\n`);

async function openWorkbench(): Promise<Workbench> {
  announce("Building the pages");
  const installPath = await mkdtemp(join(tmpdir(), "tolmar-bench-"));
  // Registered before the build, so that a failed build still removes the folder, and before the
  // browser, so that the browser is closed first.
  cleanUp.defer(() => rm(installPath, { recursive: true, force: true }));
  await buildForBrowser(installPath);
  const browser = cleanUp.use(await chromium.launch({ executablePath: findChromium() }));
  return { browser, installPath, cleanUp };
}

async function measureEverything(workbench: Workbench, plan: Plan): Promise<Results> {
  announce("Preparing the two restaurants");
  // Both can be prepared at once because nothing is being timed yet.
  const [newTill, yearTill] = await Promise.all([
    prepareFullHouse(workbench, SALES_TODAY),
    prepareFullHouse(workbench, plan.yearSales),
  ]);
  yearTill.server.edit(DEMO.organizationId, (organization) =>
    addServerHistory(organization, plan.serverDays),
  );

  announce("Timing the actions");
  // The two maps start empty; `compareActions` reads them once the timing is done, and their
  // medians give the ratio of year to new.
  const fresh: Contender = { till: newTill, samples: new Map() };
  const year: Contender = { till: yearTill, samples: new Map() };
  await timeActions([fresh, year], cleanUp.use(await startStopwatchPrinter()), plan.rounds);
  // Read straight after the timed actions, so that the load average reflects them and not the long
  // measurements that follow.
  const machine = describeMachine();
  const costs = await measureBridgeCosts(yearTill);
  const hostMemoryMb = measureHostMemoryMb(yearTill);
  const publicScriptKb = await measurePublicScriptKb(yearTill);
  // Only the year's till is needed from here on. The timings are printed before the slow part, so
  // they are seen even if that fails.
  await newTill.device.quit();
  const timings = { machine, costs, actions: compareActions(fresh.samples, year.samples) };
  console.log(`\n${formatTimings(timings)}\n`);

  announce("Waiting for an order after a sign-in");
  const orderArrivalMs = await measureOrderArrival(yearTill);
  await yearTill.device.quit();

  // Each is long and has a device of its own, and neither turns on a few milliseconds.
  announce("Restoring orders; meanwhile selling without a break");
  const [restores, page] = await Promise.all([
    measureRestores(workbench, plan.restores),
    measurePageFootprint(workbench, plan.weighAfter),
  ]);
  const figures = { restores, orderArrivalMs, hostMemoryMb, page, publicScriptKb };
  announce("Done");
  console.log(`\n${formatFigures(figures)}`);
  return { measuredAt: nowIso(), ...timings, ...figures };
}

/**
 * One size after another, so that restores do not slow each other down: their costs per order are
 * compared.
 */
async function measureRestores(workbench: Workbench, sizes: number[]): Promise<Results["restores"]> {
  const restores: Results["restores"] = [];
  for (const orders of sizes) restores.push({ orders, ms: await measureRestore(workbench, orders) });
  return restores;
}

/**
 * The first load average covers the last minute. Windows reports zeros, so a 0 there says nothing
 * about how busy the machine was.
 */
function describeMachine(): Results["machine"] {
  const [loadAverage = 0] = loadavg();
  return { processor: cpus()[0]?.model ?? "Unknown processor", cores: cpus().length, loadAverage };
}

/**
 * Seconds since the process started, padded to four places so that the steps line up.
 */
function announce(step: string): void {
  console.log(`${String(Math.round(process.uptime())).padStart(4)} s  ${step}`);
}
