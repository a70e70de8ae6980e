/*
 * Checks which typed costs and quantities are accepted and what number they give, and that the
 * throwing readers refuse the same text as the ones that return null.
 */
import { expect, test } from "vitest";
import { moneyToCents, parseQuantity, readCents, readQuantity } from "./typedNumbers.ts";

test("a cost has at most two decimals, after a point or a comma, and fits the server's column", () => {
  expect(["12", " 12.5 ", "12,50", "0", "21474836.47"].map(readCents)).toEqual([
    1200, 1250, 1250, 0, 2147483647,
  ]);
  // "1,500" fails for its three decimals, and "21474836.48" is one cent over the limit.
  for (const text of ["12.345", "1,000.00", "1,500", "-3", "", "1e3", "21474836.48"]) {
    expect(() => moneyToCents(text), text).toThrow("Captura un monto valido.");
  }
});

// "1,500" could mean 1500 or 1.5 and is refused, while "0,250" and "1,5000" can't be grouped
// thousands. "-0" fails either for its sign or for being zero.
test.each([
  ["0.1234", {}, 0.1234],
  ["2,5", {}, 2.5],
  ["0,250", {}, 0.25],
  ["1.500", {}, 1.5],
  ["1,5000", {}, 1.5],
  ["1,500", {}, null],
  ["-10,000", { allowNegative: true }, null],
  ["99999999.9999", {}, 99999999.9999],
  ["0.12345", {}, null],
  ["100000000", {}, null],
  ["-1", {}, null],
  ["0", {}, null],
  ["0", { allowZero: true }, 0],
  ["-0", { allowZero: true }, null],
  ["-1", { allowNegative: true }, -1],
  ["-0", { allowNegative: true }, null],
])("the quantity %s with %o reads as %s", (text, options, quantity) => {
  expect(readQuantity(text, options)).toBe(quantity);
  if (quantity === null) expect(() => parseQuantity(text, options)).toThrow("Captura una cantidad valida.");
});
