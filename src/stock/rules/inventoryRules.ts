import { parseTypedAmount } from "#src/lib/money.ts";
import { roundHalfUp, signedWhole } from "#src/lib/numbers.ts";
import { readPlainNumber } from "./typedNumbers.ts";

export const INVENTORY_MOVEMENT_TYPES = [
  "opening_stock",
  "purchase",
  "production",
  "sale",
  "waste",
  "adjustment",
  "transfer_in",
  "transfer_out",
] as const;

export type InventoryMovementType = (typeof INVENTORY_MOVEMENT_TYPES)[number];

const OUTGOING_TYPES: readonly InventoryMovementType[] = ["waste", "sale", "transfer_out"];
const QUANTITY_SCALE = 10_000;

/** Stock keeps four decimals. What is not plainly a number is 0, "1,5" included. */
export function normalizeQuantity(value: number | string): number {
  if (typeof value === "string") return normalizeQuantity(readPlainNumber(value) ?? 0);
  return signedWhole(value * QUANTITY_SCALE) / QUANTITY_SCALE;
}

/** Whole cents from a number of cents or from a typed text of pesos. What cannot be read is 0. */
export function normalizeMoney(value: number | string): number {
  return signedWhole(typeof value === "string" ? (parseTypedAmount(value) ?? 0) * 100 : value);
}

export interface RecipeConsumptionLine {
  lineId: string;
  menuItemId: string;
  ingredientId: string;
  quantity: number;
  unit: string;
  unitCost: number;
  cost: number;
}

interface SoldLine {
  lineId: string;
  menuItemId: string;
  quantitySold: number | string;
  recipe: readonly { ingredientId: string; quantity: number; unit: string; unitCost: number | string }[];
}

export function calculateRecipeConsumption(line: SoldLine): RecipeConsumptionLine[] {
  const { lineId, menuItemId } = line;
  const sold = normalizeQuantity(line.quantitySold);
  return line.recipe
    .filter((row) => row.quantity > 0)
    .map((row) => {
      const quantity = normalizeQuantity(row.quantity * sold);
      const unitCost = normalizeMoney(row.unitCost);
      const cost = roundHalfUp(quantity * unitCost);
      return { lineId, menuItemId, ingredientId: row.ingredientId, quantity, unit: row.unit, unitCost, cost };
    });
}

export interface NormalizedMovement {
  type: InventoryMovementType;
  quantity: number;
  /** The quantity, negative when the movement lowers the stock. */
  quantityDelta: number;
  unitCost: number;
  cost: number;
}

export function normalizeInventoryMovement(movement: {
  type: InventoryMovementType;
  quantity: number | string;
  unitCost: number | string;
}): NormalizedMovement {
  const { type } = movement;
  const quantity = normalizeQuantity(movement.quantity);
  if (quantity <= 0) throw new Error("La cantidad debe ser mayor a cero.");
  const unitCost = normalizeMoney(movement.unitCost);
  const quantityDelta = OUTGOING_TYPES.includes(type) ? -quantity : quantity;
  return { type, quantity, quantityDelta, unitCost, cost: roundHalfUp(quantity * unitCost) };
}

/** The stock after a movement. It may be negative: a sale is never refused for lack of stock. */
export function applyInventoryMovement(change: {
  currentStock: number | string;
  quantityDelta: number;
}): number {
  return normalizeQuantity(normalizeQuantity(change.currentStock) + change.quantityDelta);
}
