/*
 * Computes the stock summary and the low-stock list from ingredients and movements, without
 * changing either. Inactive ingredients are dropped first, so the count, the value and the list
 * all leave them out. Movements are costed separately by type and carry no link to an ingredient.
 * Money is in whole cents, rounded per ingredient or movement before it is added up.
 */
import { roundHalfUp, sumBy } from "#src/lib/numbers.ts";
import { type InventoryMovementType, normalizeQuantity } from "./inventoryRules.ts";

interface StockedIngredient {
  active: boolean;
  stockQuantity: number;
  minStockQuantity: number;
  /** Cents per unit. */
  defaultCost: number;
}

interface CostedMovement {
  type: InventoryMovementType;
  quantityDelta: number;
  unitCost: number;
}

export interface InventorySummary {
  ingredientCount: number;
  lowStockCount: number;
  stockValue: number;
  wasteCost: number;
  theoreticalCost: number;
}

export interface InventoryReport<Ingredient extends StockedIngredient = StockedIngredient> {
  summary: InventorySummary;
  lowStockRows: (Ingredient & { missingQuantity: number; stockValue: number })[];
}

/** The two costs cover exactly the movements given: the caller chooses the period. */
export function buildInventoryReport<Ingredient extends StockedIngredient>(input: {
  ingredients: readonly Ingredient[];
  movements: readonly CostedMovement[];
}): InventoryReport<Ingredient> {
  const ingredients = input.ingredients.filter((ingredient) => ingredient.active);
  // The spread comes first, so a stockValue already on the ingredient is replaced by the one
  // computed here. The sort works on the new array that filter and map made, and puts the largest
  // shortage first.
  const lowStockRows = ingredients
    .filter(isAtOrBelowMinimum)
    .map((ingredient) => ({
      ...ingredient,
      missingQuantity: normalizeQuantity(ingredient.minStockQuantity - ingredient.stockQuantity),
      stockValue: stockValue(ingredient),
    }))
    .sort((a, b) => b.missingQuantity - a.missingQuantity);

  return {
    summary: {
      ingredientCount: ingredients.length,
      lowStockCount: lowStockRows.length,
      stockValue: sumBy(ingredients, stockValue),
      wasteCost: costOfMovements(input.movements, "waste"),
      theoreticalCost: costOfMovements(input.movements, "sale"),
    },
    lowStockRows,
  };
}

function isAtOrBelowMinimum({ stockQuantity, minStockQuantity }: StockedIngredient): boolean {
  // A minimum of 0 means no threshold, so an ingredient with 0 in stock and a minimum of 0 is not
  // low.
  return minStockQuantity > 0 && stockQuantity <= minStockQuantity;
}

function stockValue(ingredient: StockedIngredient): number {
  // Negative stock gives a negative value, which lowers the total: -0.1 at 100 cents is -10.
  return roundHalfUp(ingredient.stockQuantity * ingredient.defaultCost);
}

/**
 * Outgoing movements have negative deltas, hence the absolute value. Two wastes of 0.5 at 101
 * cents cost 51 + 51 = 102, not 101.
 */
function costOfMovements(movements: readonly CostedMovement[], type: InventoryMovementType): number {
  return sumBy(
    movements.filter((movement) => movement.type === type),
    (movement) => roundHalfUp(Math.abs(movement.quantityDelta) * movement.unitCost),
  );
}
