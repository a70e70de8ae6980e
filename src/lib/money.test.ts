/*
 * Covers amounts in both directions: cents to text, and typed text to pesos.
 */
import { expect, test } from "vitest";
import { centsToDecimalText, formatCurrency, MXN, parseTypedAmount } from "./money.ts";

// Rounding comes before the choice of format, so 99.6 cents count as 100 and show no decimals.
// -0.4 must not print as "-0".
test.each([
  [0, "$0"],
  [5, "$0.05"],
  [100, "$1"],
  [1250, "$12.50"],
  [1_234_560, "$12,345.60"],
  [-550, "$-5.50"],
  [99.6, "$1"],
  [-0.4, "$0"],
  [Number.NaN, "$0"],
  [Number.POSITIVE_INFINITY, "$0"],
  [undefined, "$0"],
])("MXN(%s) is %s", (cents, text) => {
  expect(MXN(cents)).toBe(text);
});

test("the administration's and the fields' formats keep the cents of whole pesos", () => {
  expect(formatCurrency(1_450_000)).toBe("$14,500.00");
  expect([1_450_000, 5, -1].map(centsToDecimalText)).toEqual(["14500.00", "0.05", "-0.01"]);
});

test("a typed amount is read exactly as written, or not at all", () => {
  const read = ["$ 1,234.50", "1\u00a0234", "1234.", ".5", "1,000,000"];
  expect(read.map(parseTypedAmount)).toEqual([1234.5, 1234, 1234, 0.5, 1_000_000]);

  // A comma must be followed by groups of three digits, so "1,5" is refused rather than read as
  // 15. The 400 nines overflow to infinity.
  const refused = [
    "",
    "$",
    ".",
    "1,5",
    "12,",
    "1,234.",
    "1.234,50",
    "1.2.3",
    "-5",
    "+5",
    "1e3",
    "16%",
    "9".repeat(400),
  ];
  expect(refused.filter((text) => parseTypedAmount(text) !== null)).toEqual([]);
});
