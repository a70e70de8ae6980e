/*
 * Checks that points are rounded down, 1234.9 to 1234, and that a negative subtotal, an inactive
 * program or an unusable rate earns none.
 */
import { expect, test } from "vitest";
import { calculateLoyaltyEarnedPoints, DEFAULT_LOYALTY_PROGRAM } from "./loyalty.ts";

test.each([
  [12_349, {}, 1234],
  [-100, {}, 0],
  [12_349, { active: false }, 0],
  [12_349, { spendAmountPerPoint: 0 }, 0],
  [12_349, { spendAmountPerPoint: Number.NaN }, 0],
])("%i cents under the default program with %j earn %i points", (subtotal, changes, points) => {
  expect(
    calculateLoyaltyEarnedPoints({ subtotal, program: { ...DEFAULT_LOYALTY_PROGRAM, ...changes } }),
  ).toBe(points);
});
