/*
 * Pins down how quantities and money are read, and how recipe consumption, movement signs and
 * resulting stock follow from them.
 */
import { expect, test } from "vitest";
import {
  applyInventoryMovement,
  calculateRecipeConsumption,
  INVENTORY_MOVEMENT_TYPES,
  normalizeInventoryMovement,
  normalizeMoney,
  normalizeQuantity,
} from "./inventoryRules.ts";

// Columns are the value, its quantity and its cents. Text is read as pesos but a number as cents,
// so " 2.5 " gives 250 while 99.5 gives 100.
test.each([
  [" 2.5 ", 2.5, 250],
  ["$ 2.50", 0, 250],
  ["1,000", 0, 100_000],
  ["1,5", 0, 0],
  ["-3", -3, 0],
  ["1e2", 100, 0],
  ["0x10", 0, 0],
  ["", 0, 0],
  [99.5, 99.5, 100],
  [1 / 3, 0.3333, 0],
  [Number.NaN, 0, 0],
])("%j is the quantity %s and the amount %s", (value, quantity, cents) => {
  expect([normalizeQuantity(value), normalizeMoney(value)]).toEqual([quantity, cents]);
});

test("a sold line consumes each recipe row that has a quantity, without floating-point dust", () => {
  const line = { lineId: "line", menuItemId: "tacos" };
  const recipe = [0.1, 0, -1].map((quantity) => ({
    ingredientId: "carne",
    quantity,
    unit: "kg",
    unitCost: 12_345,
  }));
  // The rows with 0 and -1 are gone. 0.1 × 3 is slightly over 0.3 in floating point, so it is
  // rounded first; then 0.3 × 12,345 = 3703.5 becomes 3704.
  expect(calculateRecipeConsumption({ ...line, quantitySold: 3, recipe })).toEqual([
    { ...line, ingredientId: "carne", quantity: 0.3, unit: "kg", unitCost: 12_345, cost: 3704 },
  ]);
  expect(applyInventoryMovement({ currentStock: "0.1", quantityDelta: -0.3 })).toBe(-0.2);
});

test("a movement's type gives its sign, and its quantity must be positive", () => {
  const movements = INVENTORY_MOVEMENT_TYPES.map((type) =>
    normalizeInventoryMovement({ type, quantity: 2, unitCost: "$10" }),
  );
  // Filtering out a delta of 2 leaves just the outgoing types, in the order of
  // INVENTORY_MOVEMENT_TYPES; a new outgoing type must be added to this list.
  expect(movements.filter((movement) => movement.quantityDelta !== 2)).toEqual(
    ["sale", "waste", "transfer_out"].map((type) => ({
      type,
      quantity: 2,
      quantityDelta: -2,
      unitCost: 1000,
      cost: 2000,
    })),
  );
  // 0.00001 rounds to 0 at four decimals and "dos" reads as 0, so both fail the same check as a
  // plain 0.
  for (const quantity of [0, -1, 0.00001, "dos"]) {
    expect(() => normalizeInventoryMovement({ type: "waste", quantity, unitCost: 0 })).toThrow(
      "La cantidad debe ser mayor a cero.",
    );
  }
});
