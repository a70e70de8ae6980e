/*
 * Pins down how a shift's cash movements become totals, how the counts of several drawers are
 * combined and how one shift is split into business days. The movement and march helpers build
 * entries in cents at fixed instants, so each expectation can be worked out by hand. The last test
 * draws random movements and holds the two routes, the summary and the split by day, to the same
 * cash total. The expected labels and dates rest on a business day that turns at four in the
 * morning, the cutoff that applies here since no cutoffHour is passed.
 */
import * as fc from "fast-check";
import { expect, test } from "vitest";
import { sumBy } from "#src/lib/numbers.ts";
import {
  type CashMovementEntry,
  calculateCashShiftSummary,
  shownSales,
  splitCashMovementsByBusinessDay,
  sumCounts,
  sumDrawers,
} from "./cashSummary.ts";

type Entry = CashMovementEntry;

/**
 * The explicit offset fixes the instant whatever time zone the tests run in. A text such as
 * "unreadable" gives a string that is no date, which is how the bad-input cases are made.
 */
const march = (dayAndTime: string) => `2026-03-${dayAndTime}-06:00`;

function movement(type: Entry["type"], method: Entry["method"], amount: number, when = "05T12:00"): Entry {
  return { type, method, amount, createdAt: march(when) };
}

test("every movement lands in its own total, and only cash in the drawer", () => {
  // Worked through: cash sales are 25,000 - 5,000 = 20,000, so the drawer expects 100,000 + 20,000
  // + 700 - 10,000 = 110,700. Gross sales are 59,050 sold less 6,300 refunded, the gift card
  // included. The cash_in of 99 by transfer reaches no total, because hand adjustments are read
  // from cash movements alone.
  const movements = [
    movement("sale", "cash", 25_000),
    movement("refund", "cash", 5000),
    movement("cash_in", "cash", 700),
    movement("cash_out", "cash", 10_000),
    movement("sale", "external_card", 30_000),
    movement("refund", "external_card", 1000),
    movement("sale", "integrated_card", 4000),
    movement("refund", "transfer", 300),
    movement("sale", "gift_card", 50),
    movement("cash_in", "transfer", 99),
  ];
  expect(calculateCashShiftSummary({ openingAmount: 100_000, movements, countedCash: 110_200 })).toEqual({
    openingAmount: 100_000,
    cashSales: 20_000,
    cashIn: 700,
    cashOut: 10_000,
    expectedCash: 110_700,
    countedCash: 110_200,
    cashDifference: -500,
    externalCardTotal: 29_000,
    integratedCardTotal: 4000,
    transferTotal: -300,
    grossSales: 52_750,
  });
});

test("an overdrawn drawer shows as such, and a count of zero is still a count", () => {
  const shift = { openingAmount: 0, movements: [movement("refund", "cash", 500)] };
  // The difference is null because no countedCash was given. Below, a count of 0 against -500
  // gives 0 - (-500) = 500, which a truthiness check on the count would lose.
  expect(calculateCashShiftSummary(shift)).toMatchObject({
    expectedCash: -500,
    grossSales: -500,
    cashDifference: null,
  });
  expect(shownSales(calculateCashShiftSummary(shift)).grossSales).toBe(0);
  expect(calculateCashShiftSummary({ ...shift, countedCash: 0 }).cashDifference).toBe(500);
});

test("drawers that nobody counted never pass for drawers that match, and no drawers have nothing to count", () => {
  const drawer = (countedCash: number | null) =>
    calculateCashShiftSummary({ openingAmount: 1000, movements: [], countedCash });
  expect(sumCounts([])).toEqual({ countedCash: 0, difference: 0 });
  expect(sumCounts([drawer(null)])).toEqual({ countedCash: null, difference: null });
  // The one counted drawer matches, but a difference of 0 would claim that both do, so it stays
  // null. In the next case a shortage of 100 is already known and is shown although the other
  // drawer is uncounted.
  expect(sumCounts([drawer(1000), drawer(null)])).toEqual({ countedCash: 1000, difference: null });
  expect(sumCounts([drawer(900), drawer(null)])).toEqual({ countedCash: 900, difference: -100 });
  expect(sumCounts([drawer(1000), drawer(1000)])).toEqual({ countedCash: 2000, difference: 0 });
});

test("what last night's corte counted is expected once, in the shift opened since; its difference stays", () => {
  const drawer = (openedAt: string, countedCash: number | null) => ({
    status: countedCash === null ? ("open" as const) : ("closed" as const),
    openedAt: march(openedAt),
    summary: calculateCashShiftSummary({ openingAmount: 1000, movements: [], countedCash }),
  });
  // Both shifts belong to 5 March, since one in the morning still counts for the night before.
  // They share the latest date, so both drawers are summed: 2,000 expected, 1,900 counted.
  const lastNight = [drawer("06T01:00", 1000), drawer("05T22:00", 900)];
  expect(sumDrawers(lastNight)).toEqual({ expectedCash: 2000, countedCash: 1900, difference: -100 });
  // The shift opened on the 6th is now the latest, so last night's two leave the expected and
  // counted cash. The difference is still summed over all three shifts, which keeps the -100.
  expect(sumDrawers([drawer("06T09:00", null), ...lastNight])).toEqual({
    expectedCash: 1000,
    countedCash: null,
    difference: -100,
  });
});

const shift = { openedAtIso: march("04T09:00"), nowIso: march("09T09:00") };

test("a shift's days are its first, today and those with movements; the small hours count for the night before", () => {
  // The refund at three on the 6th falls on the 5th: 1,000 - 300 = 700. The transfer gives the 7th
  // a row but adds no cash, and the movement with the unreadable date is left out of the rows.
  const rows = splitCashMovementsByBusinessDay(
    [
      movement("sale", "transfer", 900, "07T12:00"),
      movement("sale", "cash", 1000, "05T22:00"),
      movement("refund", "cash", 300, "06T03:00"),
      movement("sale", "cash", 77, "unreadable"),
    ],
    shift,
  );
  expect(rows.map((row) => [row.label, row.subtotal])).toEqual([
    ["4 mar", 0],
    ["5 mar", 700],
    ["7 mar", 0],
    ["Hoy", 0],
  ]);
});

test("the days of a shift add up to its expected cash", () => {
  // The times sit on both sides of the four o'clock cutoff. All are readable, because an undatable
  // movement would count in the summary and have no day to appear in.
  const anyMovement = fc.tuple(
    fc.constantFrom("sale", "refund", "cash_in", "cash_out"),
    fc.constantFrom("cash", "external_card", "gift_card"),
    fc.integer({ min: 1, max: 10_000_000 }),
    fc.constantFrom("04T12:00", "05T03:59", "05T04:00", "09T08:00"),
  );
  fc.assert(
    fc.property(fc.array(anyMovement), (entries) => {
      const movements = entries.map((entry) => movement(...entry));
      const byDay = sumBy(splitCashMovementsByBusinessDay(movements, shift), (row) => row.subtotal);
      // The opening amount is 0 because the subtotals leave out the float.
      expect(byDay).toBe(calculateCashShiftSummary({ openingAmount: 0, movements }).expectedCash);
    }),
  );
});
