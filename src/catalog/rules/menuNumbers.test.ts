/*
 * Runs the same typed texts through the parsers of prices, modifier deltas and tax rates, then
 * checks preparation times and recipe quantities. The tables show where the rules part: a minus
 * sign counts only for a delta, 100 is the ceiling only for a tax rate, and a comma is a decimal
 * separator only in a recipe.
 */
import { expect, test } from "vitest";
import {
  isMenuItemPriceValid,
  isModifierDeltaValid,
  isPrepTimeValid,
  menuPriceToCents,
  modifierDeltaToCents,
  parseRecipeQuantity,
  prepTimeMinutesToNumber,
  taxRateToBps,
} from "./menuNumbers.ts";

const NO_PRICE = "Captura un precio valido.";
const NO_RATE = "Captura un IVA valido.";

/**
 * Turns a thrown message into a value, so that a refusal can stand in the same table as a number.
 */
function outcome(parse: (text: string) => number, text: string): number | string {
  try {
    return parse(text);
  } catch (error) {
    return (error as Error).message;
  }
}

// "1.005" gives 100 and not 101, since the floating-point product with 100 falls just below 100.5.
// "-0" must give a plain 0, and a minus sign after the "$" is refused.
test.each([
  ["$ 1,234.50", 123_450, 123_450, NO_RATE],
  ["19.99", 1999, 1999, 1999],
  ["1.005", 100, 100, 100],
  ["100", 10_000, 10_000, 10_000],
  ["100.01", 10_001, 10_001, NO_RATE],
  [" - 5", NO_PRICE, -500, NO_RATE],
  ["-0", NO_PRICE, 0, NO_RATE],
  ["--5", NO_PRICE, NO_PRICE, NO_RATE],
  ["$-5", NO_PRICE, NO_PRICE, NO_RATE],
  ["12,5", NO_PRICE, NO_PRICE, NO_RATE],
])("%j as a price, a modifier's delta and a tax rate", (text, price, delta, rate) => {
  const parsers = [menuPriceToCents, modifierDeltaToCents, taxRateToBps];
  expect(parsers.map((parse) => outcome(parse, text))).toEqual([price, delta, rate]);
  // A validator must accept exactly the texts that its parser can read.
  expect([isMenuItemPriceValid(text), isModifierDeltaValid(text)]).toEqual([
    price !== NO_PRICE,
    delta !== NO_PRICE,
  ]);
});

test("preparation time is 1 to 240 plainly written minutes", () => {
  const typed = ["1", " 240 ", "0", "241", "012", "12.0", "12abc", "1e1", ""];
  expect(typed.filter(isPrepTimeValid)).toEqual(["1", " 240 "]);
  expect(prepTimeMinutesToNumber("12abc")).toBe(12);
  expect(() => prepTimeMinutesToNumber("")).toThrow("Captura minutos de preparación entre 1 y 240.");
});

test("in a recipe quantity the comma is a decimal separator, unless it could group thousands", () => {
  expect(["0,5", " 1.5 ", "0,250", "1.000"].map(parseRecipeQuantity)).toEqual([0.5, 1.5, 0.25, 1]);
  // "1,000 " is refused because it could mean one or a thousand, whereas "0,250" above cannot be a
  // group of thousands.
  expect(
    ["0.0", "1.", ".5", "-1", "1,000 ", "1,000,5", ""].filter((text) => parseRecipeQuantity(text) !== null),
  ).toEqual([]);
});
