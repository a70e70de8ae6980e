/*
 * Names the actions that the benchmark times, with a label for the report and a target in
 * milliseconds. The measures hand in samples under these keys, and the report makes one row of
 * each entry, in this order.
 */
import type { Sample } from "../stopwatch/stopwatch.ts";

/** What is timed, and the 95th percentile that it must stay within after a year. */
export const ACTIONS = {
  tap: { label: "tap a product → the bill is repainted", targetMs: 50 },
  quickTap: { label: "the same in the floor's quick menu", targetMs: 50 },
  send: { label: "send ten lines → first byte at the printer", targetMs: 100 },
  pay: { label: "confirm a cash payment → done step", targetMs: 100 },
  floor: { label: "open the floor", targetMs: 100 },
  kitchen: { label: "open the kitchen display", targetMs: 100 },
  charge: { label: "open the charge screen", targetMs: 100 },
  home: { label: "open home", targetMs: 200 },
  report: { label: "open a report", targetMs: 200 },
  cash: { label: "open the cash screen", targetMs: 200 },
  idleSync: { label: "an idle sync run's local work", targetMs: 30 },
  signIn: { label: "last PIN digit → first screen", targetMs: 300 },
  start: { label: "host start → PIN screen", targetMs: 1500 },
};

/**
 * Derived from the keys, so a new entry is accepted by `NoteSample` at once; until something notes
 * a sample for it, its row shows NaN and misses.
 */
export type Action = keyof typeof ACTIONS;

export type NoteSample = (action: Action, sample: Sample) => void;
