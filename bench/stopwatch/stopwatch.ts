import { setTimeout as sleep } from "node:timers/promises";
import type { Page } from "@playwright/test";
import { sumBy } from "#src/lib/numbers.ts";
import type { Recording, Sign, Span } from "./probe.ts";

/** One occurrence of an action: how long it took, and the bridge calls that began meanwhile. */
export interface Sample {
  ms: number;
  calls: Span[];
}

type Tap = () => Promise<unknown>;

/** Long enough for the previous action to have finished, too short to dodge the sync run that it asked for. */
const PAUSE_BEFORE_TAP_MS = 30;
const SYNC_INTERVAL_MS = 15_000;
/** A run starts 400 ms after it is asked for. */
const SYNC_START_MS = 500;
const IDLE_AFTER_MS = 100;

/** On the scale of the probe's instants. */
export function instantNow(): number {
  return performance.timeOrigin + performance.now();
}

/** From the click that `tap` makes to the paint that shows `sign`, both as the page saw them. */
export function timeToPaint(page: Page, tap: Tap, sign: Sign): Promise<Sample> {
  return timeTap(page, tap, () => page.evaluate(async () => Number(await window.probe.paintedAt)), sign);
}

/** From the click that `tap` makes to the instant that `ended` gives. */
export async function timeTap(
  page: Page,
  tap: Tap,
  ended: () => Promise<number>,
  sign?: Sign,
): Promise<Sample> {
  await page.evaluate((ms) => window.probe.whenQuiet(ms), PAUSE_BEFORE_TAP_MS);
  await page.evaluate((awaited) => window.probe.record(awaited), sign);
  await tap();
  const endedAt = await ended();
  const { tappedAt, calls } = await stopRecording(page);
  return {
    ms: endedAt - tappedAt,
    calls: calls.filter(({ start }) => start >= tappedAt && start < endedAt),
  };
}

/** Brings the next periodic sync run forward, and times it without its waits for the server. */
export async function timeSyncRun(page: Page, idleAfterMs = IDLE_AFTER_MS): Promise<Sample> {
  await page.evaluate(() => window.probe.record());
  await page.evaluate((ms) => window.probe.fireIntervals(ms), SYNC_INTERVAL_MS);
  await sleep(SYNC_START_MS);
  await page.evaluate((ms) => window.probe.whenQuiet(ms), idleAfterMs);
  const recording = await stopRecording(page);
  // The page's own tick came in between and put the run off.
  if (recording.calls.length === 0) return timeSyncRun(page, idleAfterMs);
  return { ms: localWorkOf(recording), calls: recording.calls };
}

/** The bridge calls and the page's own work between them, less the waits for the server and the idle spells. */
function localWorkOf({ calls, requests }: Recording): number {
  return sumBy([...calls.entries()], ([index, call]) => {
    const nextStart = calls[index + 1]?.start ?? call.end;
    const waits = requests.filter(({ start, end }) => start >= call.end && end <= nextStart);
    const between = nextStart - call.end - sumBy(waits, durationOf);
    return durationOf(call) + (between < IDLE_AFTER_MS ? between : 0);
  });
}

export function whenPainted(page: Page, sign: Sign): Promise<number> {
  return page.evaluate((awaited) => window.probe.whenPainted(awaited), sign);
}

function durationOf({ start, end }: Span): number {
  return end - start;
}

/** As one text: the browser's protocol takes seconds over many thousands of small objects. */
export async function stopRecording(page: Page): Promise<Recording> {
  return JSON.parse(await page.evaluate(() => JSON.stringify(window.probe.stop())));
}
