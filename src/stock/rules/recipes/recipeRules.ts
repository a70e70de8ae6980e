/*
 * Holds the rules for listing recipes, warning about their stock and linking them to dishes, plus
 * the text that sums up a consumption run. The functions are pure: they return new lists or texts
 * and leave their arguments as they were.
 */
import { matchesSearch } from "#src/lib/text.ts";
import type { AdminRecipe, AdminRecipeConsumptionResult, MenuItemLineInput } from "./adminRecipeRecords.ts";

export const RECIPE_FILTER_LABELS = { all: "Todas", linked: "Vinculadas", unlinked: "Sin vincular" };
export type RecipeFilter = keyof typeof RECIPE_FILTER_LABELS;

export function filterRecipes(
  recipes: readonly AdminRecipe[],
  search: string,
  filter: RecipeFilter,
): AdminRecipe[] {
  // Returns the same words as the filter keys, so the chosen filter can be compared with it
  // directly.
  const linkage = (recipe: AdminRecipe) => (recipe.linkedMenuItemCount > 0 ? "linked" : "unlinked");
  return recipes.filter(
    (recipe) => matchesSearch(recipe.name, search) && (filter === "all" || filter === linkage(recipe)),
  );
}

/** Only for a stocked recipe that is at or under its minimum. */
export function recipeStockWarning({
  isStocked,
  stockQuantity,
  minStockQuantity,
}: AdminRecipe): string | null {
  // Stock equal to the minimum already warns, so a stocked recipe with 0 and a minimum of 0 counts
  // as out of stock.
  if (!isStocked || stockQuantity > minStockQuantity) return null;
  return stockQuantity <= 0
    ? "Sin existencia. Registra producción para reponer inventario."
    : "Existencia baja. Registra producción antes de que se agote.";
}

/** A dish's lines with this recipe once, at their end, or without it when the quantity is null. */
export function relinkRecipe(
  lines: readonly MenuItemLineInput[],
  recipe: Pick<AdminRecipe, "id" | "yieldUnitCode">,
  quantity: number | null,
): MenuItemLineInput[] {
  // Drops every line of this recipe, even repeated ones. Copying the four input fields leaves out
  // extras such as id, label and sortOrder when the lines come from saved records.
  const others = lines
    .filter((line) => line.recipeId !== recipe.id)
    .map((line) => ({
      ingredientId: line.ingredientId,
      recipeId: line.recipeId,
      quantity: line.quantity,
      unit_code: line.unit_code,
    }));
  if (quantity === null) return others;
  // The quantity is taken in the recipe's yield unit. Zero still adds a line; only null unlinks.
  return [...others, { ingredientId: null, recipeId: recipe.id, quantity, unit_code: recipe.yieldUnitCode }];
}

export function describeConsumption(result: AdminRecipeConsumptionResult): string {
  // The error line appears only when there are errors, and gives their number, not their reasons.
  return [
    `Ordenes procesadas: ${result.ordersProcessed}`,
    `Movimientos creados: ${result.movementsCreated}`,
    `Ordenes omitidas: ${result.ordersSkipped}`,
    ...(result.errors.length > 0 ? [`Errores: ${result.errors.length}`] : []),
  ].join("\n");
}
