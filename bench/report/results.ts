import { ACTIONS, type Action } from "../measures/actions.ts";
import type { BridgeCosts } from "../measures/bridgeCosts.ts";
import type { PageFootprint } from "../measures/footprint.ts";
import type { Sample } from "../stopwatch/stopwatch.ts";

export const MAX_RATIO = 1.5;

export type Samples = Map<Action, Sample[]>;

interface Timing {
  samples: number;
  medianMs: number;
  p95Ms: number;
  /** The median, since a sync run that falls within a sample adds its own. */
  bridgeCalls: number;
}

export interface ActionResult {
  action: string;
  targetMs: number;
  new: Timing;
  year: Timing;
  /** Of the medians. */
  ratio: number;
}

export interface Timings {
  /** A busy machine makes every time longer; the load average says how far to trust them. */
  machine: { processor: string; cores: number; loadAverage: number };
  costs: BridgeCosts;
  actions: ActionResult[];
}

export interface Figures {
  restores: { orders: number; ms: number }[];
  orderArrivalMs: number;
  hostMemoryMb: number;
  page: PageFootprint[];
  publicScriptKb: number;
}

/** What bench/results.json holds. */
export interface Results extends Timings, Figures {
  measuredAt: string;
}

export function compareActions(ofNew: Samples, ofYear: Samples): ActionResult[] {
  return Object.entries(ACTIONS).map(([key, { label, targetMs }]) => {
    const timingIn = (samples: Samples) => summarize(samples.get(key as Action) ?? []);
    const timings = { new: timingIn(ofNew), year: timingIn(ofYear) };
    return { action: label, targetMs, ...timings, ratio: timings.year.medianMs / timings.new.medianMs };
  });
}

function summarize(samples: Sample[]): Timing {
  const times = samples.map(({ ms }) => ms);
  const callCounts = samples.map(({ calls }) => calls.length);
  return {
    samples: samples.length,
    medianMs: percentile(times, 50),
    p95Ms: percentile(times, 95),
    bridgeCalls: percentile(callCounts, 50),
  };
}

/** By nearest rank, so it is always a value that was measured. */
function percentile(values: number[], percent: number): number {
  return values.toSorted((a, b) => a - b)[Math.ceil((values.length * percent) / 100) - 1] ?? Number.NaN;
}
