/*
 * Checks the card widths at their breakpoints and the scaling of the hourly bars.
 */
import { expect, test } from "vitest";
import { getReportKpiCardWidth, hourlyBars } from "./reportLayout.ts";

test("the figures stand four, two or one to a line", () => {
  expect([720, 719, 380, 379].map(getReportKpiCardWidth)).toEqual(["23.5%", "48.5%", "48.5%", "100%"]);
});

test("the bars cover 8 to 23 and are scaled to those hours alone", () => {
  // The 9000 sold at 2 has no bar and must not flatten the others: 100 against a peak of 400 is
  // 0.25.
  const quietDay = Array<number>(24).fill(0).with(2, 9000);
  expect(hourlyBars(quietDay).map((bar) => bar.share)).toEqual(Array(16).fill(0));
  expect(hourlyBars(quietDay.with(8, 100).with(23, 400)).filter((bar) => bar.amount > 0)).toEqual([
    { hour: 8, amount: 100, share: 0.25 },
    { hour: 23, amount: 400, share: 1 },
  ]);
});
