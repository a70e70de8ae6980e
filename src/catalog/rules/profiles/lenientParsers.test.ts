/*
 * Compares how four forgiving parsers read the same text, and checks the spelling of allergen
 * names.
 */
import { expect, it } from "vitest";
import {
  parseDecimalQuantity,
  parseInteger,
  parseMoneyAmount,
  parsePercent,
  splitAllergenList,
} from "./lenientParsers.ts";

// "1,25" is no amount of money and gives 0, is 1.25 as a quantity, and 125 as a whole number
// because its digits are joined.
it.each([
  // Text, then as money, quantity, percentage and whole number.
  ["$1,250.50", 125050, 1250.5, 1250.5, 125050],
  ["1,25", 0, 1.25, 1.25, 125],
  ["12.", 1200, 12, 12, 12],
  ["1.5", 150, 1.5, 1.5, 15],
  ["2 kg", 0, 2, 2, 2],
  [" -3", -1, 3, -1, -1],
  ["$ -3", -1, 3, 3, 3],
  ["", 0, 0, 0, 0],
])("reads %j", (text, ...values) => {
  // The parsers stand in the order of the table's columns.
  expect(
    [parseMoneyAmount, parseDecimalQuantity, parsePercent, parseInteger].map((parse) => parse(text)),
  ).toEqual(values);
});

it("spells each allergen one way, and once", () => {
  expect(splitAllergenList("gluten, Gluten ,LÁCTEOS,, frutos   SECOS")).toEqual([
    "Gluten",
    "Lacteos",
    "Frutos secos",
  ]);
});
