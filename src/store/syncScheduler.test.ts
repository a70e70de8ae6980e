/*
 * Checks the sync scheduler's timing on fake timers that start at 0, so the logged start times are
 * exact. The tests fire requests while they advance the clock and compare the log with what the
 * 400 ms debounce and the backoff give. The reset after each test is needed because the scheduler
 * keeps its state in a module variable.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { requestSync, resetSyncScheduler, setSyncRunner } from "./syncScheduler.ts";

/** Installs a runner and gives the log of its runs: when each began, and whether it was forced. */
function installRunner(run: (runNumber: number) => Promise<void> = async () => {}) {
  const runs: [at: number, forced: boolean][] = [];
  // push returns the new length, so run numbers start at 1, and a run is logged before its promise
  // settles.
  setSyncRunner(({ forceWorkspaceSnapshot }) => run(runs.push([Date.now(), forceWorkspaceSnapshot])));
  return runs;
}

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => {
  resetSyncScheduler();
  vi.useRealTimers();
});

test("a burst of requests gives one run, forced when any of them forces; earlier ones count for nothing", async () => {
  requestSync("manual");
  const runs = installRunner();
  requestSync("payment");
  await vi.advanceTimersByTimeAsync(1000);
  // This flag outlives the timer that the request at 1300 replaces, so the run at 1700 is forced.
  requestSync("cash_shift");
  await vi.advanceTimersByTimeAsync(300);
  requestSync("kds");
  await vi.runAllTimersAsync();
  expect(runs).toEqual([
    [400, false],
    [1700, true],
  ]);
});

test("requests during a run give exactly one more, right after it", async () => {
  // The first run lasts from 400 to 5400; the later requests' timers fire at 1400, 2400 and 3400
  // and merely set the queued flag.
  const runs = installRunner(() => new Promise((resolve) => setTimeout(resolve, 5000)));
  for (let request = 0; request < 4; request += 1) {
    requestSync("interval");
    await vi.advanceTimersByTimeAsync(1000);
  }
  await vi.runAllTimersAsync();
  expect(runs).toEqual([
    [400, false],
    [5400, false],
  ]);
});

test("failures back off to a minute and stay forced; one success starts the sequence over", async () => {
  const runs = installRunner(async (runNumber) => {
    if (runNumber <= 7 || runNumber === 9) throw new Error("offline");
  });
  requestSync();
  await vi.runAllTimersAsync();
  requestSync("interval");
  await vi.runAllTimersAsync();

  const waits = runs.slice(1).map(([at], index) => at - (runs[index]?.[0] ?? 0));
  // The sixth failure would give 64,000 ms but is capped at 60,000; the 400 is the debounce of the
  // new request after run 8 succeeds.
  expect(waits).toEqual([2000, 4000, 8000, 16_000, 32_000, 60_000, 60_000, 400, 2000]);
  expect(runs.map(([, forced]) => forced)).toEqual([...Array(8).fill(true), false, false]);
});

test("a request during the backoff runs early and cancels the retry", async () => {
  const runs = installRunner((runNumber) =>
    runNumber === 1 ? Promise.reject(new Error()) : Promise.resolve(),
  );
  requestSync("payment");
  await vi.advanceTimersByTimeAsync(1000);
  requestSync("reconnect");
  await vi.runAllTimersAsync();
  // Run 1 fails at 400 and sets a retry for 2400, which the run at 1400 clears.
  expect(runs.map(([at]) => at)).toEqual([400, 1400]);
});

test("a run that outlives a reset neither retries nor forces the next runner", async () => {
  const oldRun = Promise.withResolvers<void>();
  const oldRuns = installRunner(() => oldRun.promise);
  requestSync();
  await vi.advanceTimersByTimeAsync(400);
  resetSyncScheduler();
  const runs = installRunner();
  oldRun.reject(new Error("offline"));
  requestSync("interval");
  await vi.runAllTimersAsync();
  expect([oldRuns.length, runs]).toEqual([1, [[800, false]]]);
});
