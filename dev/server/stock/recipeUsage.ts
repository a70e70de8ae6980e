import { sumBy } from "#src/lib/numbers.ts";
import type { MenuItemLineInput, RecipeLineInput } from "#src/stock/rules/recipes/adminRecipeRecords.ts";
import { productExtras } from "../catalog/productExtras.ts";
import { ApiError } from "../http/errors.ts";
import type { Organization } from "../organization/organization.ts";
import { type Article, linesOfDish, type Recipe, requireArticle, requireRecipe } from "./stockState.ts";
import { convertQuantity } from "./units.ts";

/** So much of an article or of a stocked recipe, in its own unit. */
export type Usage = { item: Article | Recipe; quantity: number; unitCostCents: number };

function articleUsage(organization: Organization, line: RecipeLineInput, times: number): Usage {
  const item = requireArticle(organization, line.ingredientId);
  const quantity = convertQuantity(line.quantity, line.unit_code, item.unit_code) * times;
  return { item, quantity, unitCostCents: item.defaultCostCents };
}

export function batchUsage(organization: Organization, recipe: Recipe, batchCount: number): Usage[] {
  return recipe.lines.map((line) => articleUsage(organization, line, batchCount));
}

export function costOf(usages: readonly Usage[]): number {
  return sumBy(usages, ({ quantity, unitCostCents }) => quantity * unitCostCents);
}

export function recipeUnitCost(organization: Organization, recipe: Recipe): number {
  return costOf(batchUsage(organization, recipe, 1 / recipe.yieldQuantity));
}

/** A stocked recipe is consumed itself, since its articles left when it was produced. */
export function dishLineUsage(
  organization: Organization,
  line: MenuItemLineInput,
  portions: number,
): Usage[] {
  const { ingredientId, recipeId } = line;
  if (ingredientId) return [articleUsage(organization, { ...line, ingredientId }, portions)];
  const recipe = requireRecipe(organization, recipeId ?? "");
  if (!recipe.active) return [];
  const quantity = convertQuantity(line.quantity, line.unit_code, recipe.yieldUnitCode) * portions;
  if (!recipe.isStocked) return batchUsage(organization, recipe, quantity / recipe.yieldQuantity);
  return [{ item: recipe, quantity, unitCostCents: recipeUnitCost(organization, recipe) }];
}

/** A dish's recipe, and the ingredients that the menu links to it directly. */
export function linesConsumedBy(organization: Organization, menuItemId: string): MenuItemLineInput[] {
  const linked = productExtras(organization, menuItemId).ingredients.map(
    ({ ingredientId, quantity, unit }) => ({ ingredientId, recipeId: null, quantity, unit_code: unit }),
  );
  return [...linesOfDish(organization, menuItemId), ...linked];
}

export function dishUsage(organization: Organization, menuItemId: string, portions = 1): Usage[] {
  return linesConsumedBy(organization, menuItemId).flatMap((line) =>
    dishLineUsage(organization, line, portions),
  );
}

/** The result, or why there is none: an article whose unit was changed may no longer fit its recipes. */
export function tryExpanding<Value>(
  expand: () => Value,
): { value: Value; error: null } | { value: null; error: string } {
  try {
    return { value: expand(), error: null };
  } catch (error) {
    if (error instanceof ApiError) return { value: null, error: error.message };
    throw error;
  }
}
