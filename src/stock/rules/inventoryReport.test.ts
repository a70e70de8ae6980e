/*
 * Checks the whole report in one pass, over ingredients and movements that each stand for one
 * rule, such as a retired ingredient or a negative stock.
 */
import { expect, test } from "vitest";
import { buildInventoryReport } from "./inventoryReport.ts";

function ingredient(name: string, stockQuantity: number, minStockQuantity: number, active = true) {
  return { name, stockQuantity, minStockQuantity, active, defaultCost: 100 };
}

test("the report values active stock, lists what is low by how much is missing, and costs waste and sales", () => {
  const { summary, lowStockRows } = buildInventoryReport({
    ingredients: [
      ingredient("at its minimum", 2, 2),
      ingredient("oversold", -0.1, 0.2),
      ingredient("without a minimum", 0, 0),
      ingredient("plentiful", 5, 1),
      ingredient("retired", 1, 9, false),
    ],
    movements: [
      { type: "waste", quantityDelta: -0.5, unitCost: 101 },
      { type: "sale", quantityDelta: -3, unitCost: 100 },
      { type: "transfer_out", quantityDelta: -7, unitCost: 100 },
    ],
  });
  // Stock value is 200 - 10 + 0 + 500 = 690, without the retired ingredient. Waste is 0.5 × 101 =
  // 50.5, rounded to 51, and the transfer enters neither cost.
  expect(summary).toEqual({
    ingredientCount: 4,
    lowStockCount: 2,
    stockValue: 690,
    wasteCost: 51,
    theoreticalCost: 300,
  });
  // The oversold row comes first: 0.2 - (-0.1) leaves 0.3 missing, against 0.
  expect(lowStockRows).toMatchObject([
    { name: "oversold", missingQuantity: 0.3, stockValue: -10 },
    { name: "at its minimum", missingQuantity: 0, stockValue: 200 },
  ]);
});
