/*
 * Turns the results into two Markdown tables, one of action timings and one of single figures,
 * each row ending in a verdict against its target. The rows are built as arrays of strings, and a
 * shared table function measures and aligns them. Verdicts use the unrounded values, so a time of
 * 50.4 ms is shown as 50 ms and still misses a target of 50.
 */
import { type ActionResult, type Figures, MAX_RATIO, type Timings } from "./results.ts";

const MAX_ORDER_ARRIVAL_MS = 5000;
const MAX_HOST_MEMORY_MB = 250;
const MAX_PUBLIC_SCRIPT_KB = 150;
/** What still counts as flat for the heap, and as linear for the cost of restoring one order. */
const MAX_GROWTH = 1.25;

/**
 * Must keep the order and number of the cells in `actionRow`; the empty last heading stands over
 * the verdict.
 */
const ACTION_HEADINGS = [
  "Action",
  "New: median",
  "p95",
  "Year: median",
  "p95",
  "Target",
  "Bridge calls",
  "Year/new",
  "",
];

/** Markdown that also reads well on a terminal. */
export function formatTimings({ machine, costs, actions }: Timings): string {
  return [
    `${machine.processor}, ${machine.cores} cores, load average ${machine.loadAverage.toFixed(1)}.`,
    `One round trip costs ${costs.roundTripMs.toFixed(2)} ms and one commit ${costs.commitMs.toFixed(2)} ms.`,
    "",
    formatTable([ACTION_HEADINGS, ...actions.map(actionRow)]),
  ].join("\n");
}

export function formatFigures(figures: Figures): string {
  return formatTable([["Figure", "Measured", "Target", ""], ...figureRows(figures)]);
}

/**
 * Only the year's figures and the ratio are judged. With medians of 30 and 48 ms the ratio is
 * 1.60, a miss even if the year's p95 is within its target. An action without samples has NaN
 * here, which fails both comparisons.
 */
function actionRow({ action, targetMs, new: ofNew, year, ratio }: ActionResult): string[] {
  const times = [ofNew.medianMs, ofNew.p95Ms, year.medianMs, year.p95Ms, targetMs];
  return [
    action,
    ...times.map((ms) => `${Math.round(ms)} ms`),
    String(year.bridgeCalls),
    ratio.toFixed(2),
    verdict(year.p95Ms <= targetMs && ratio <= MAX_RATIO),
  ];
}

/**
 * Restores are judged by the cost of one order: 5000 in 20 s is 4 ms each and 10,000 in 46 s is
 * 4.6 ms, a growth of 1.15, which passes. Mounted screens may not grow at all.
 */
function figureRows({ restores, orderArrivalMs, hostMemoryMb, page, publicScriptKb }: Figures): string[][] {
  const sales = series(page, (mark) => mark.sales);
  return [
    [
      `restore ${series(restores, ({ orders }) => orders)} orders`,
      series(restores, ({ ms }) => seconds(ms)),
      "linear",
      verdict(growth(restores.map(({ ms, orders }) => ms / orders)) <= MAX_GROWTH),
    ],
    [
      "online sign-in → another device's new order",
      seconds(orderArrivalMs),
      `${MAX_ORDER_ARRIVAL_MS / 1000} s`,
      verdict(orderArrivalMs <= MAX_ORDER_ARRIVAL_MS),
    ],
    [
      "the host's memory",
      `${Math.round(hostMemoryMb)} MB`,
      `${MAX_HOST_MEMORY_MB} MB`,
      verdict(hostMemoryMb < MAX_HOST_MEMORY_MB),
    ],
    [
      `the page's heap after ${sales} sales`,
      series(page, ({ heapMb }) => `${heapMb.toFixed(1)} MB`),
      "flat",
      verdict(growth(page.map(({ heapMb }) => heapMb)) <= MAX_GROWTH),
    ],
    [
      `mounted screens after ${sales} sales`,
      series(page, ({ mountedScreens }) => mountedScreens),
      "flat",
      verdict(growth(page.map(({ mountedScreens }) => mountedScreens)) <= 1),
    ],
    [
      "the public page's script, gzipped",
      `${Math.round(publicScriptKb)} kB`,
      `${MAX_PUBLIC_SCRIPT_KB} kB`,
      verdict(publicScriptKb < MAX_PUBLIC_SCRIPT_KB),
    ],
  ];
}

function series<Item>(items: Item[], describe: (item: Item) => string | number): string {
  return items.map(describe).join(" / ");
}

/**
 * Compares only the last value with the first, so the values must run from the smallest load to
 * the largest. An empty list gives NaN, which counts as a miss.
 */
function growth(values: number[]): number {
  return Number(values.at(-1)) / Number(values.at(0));
}

function seconds(ms: number): string {
  return `${(ms / 1000).toFixed(1)} s`;
}

function verdict(isMet: boolean): string {
  return isMet ? "ok" : "MISSED";
}

/** The first row is the heading. The first column is text and the others are figures. */
function formatTable([headings = [], ...rows]: string[][]): string {
  // At least 2 wide, so that the rule below has room for a dash and a colon.
  const widths = headings.map((heading, column) =>
    Math.max(2, heading.length, ...rows.map((row) => row[column]?.length ?? 0)),
  );
  const align = (cell: string, column: number) =>
    column === 0 ? cell.padEnd(widths[0] ?? 0) : cell.padStart(widths[column] ?? 0);
  // The closing colon aligns a Markdown column to the right: a width of 5 gives `----:`, but
  // `-----` in the first column.
  const rule = widths.map((width, column) => (column === 0 ? "-" : ":").padStart(width, "-"));
  return [headings, rule, ...rows].map((row) => `| ${row.map(align).join(" | ")} |`).join("\n");
}
