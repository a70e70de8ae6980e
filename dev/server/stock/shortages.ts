/*
 * Builds the list of items that need refilling, with counts per kind of shortage and an estimated
 * cost. `stockHealthOf` gathers tracked articles and stocked recipes, `shortItem` drops those with
 * enough stock and prices the others, and the result is then sorted and summed. Nothing is stored:
 * the figures are worked out anew on each call.
 */
import { roundHalfUp, sumBy } from "#src/lib/numbers.ts";
import {
  type AdminStockHealth,
  type AdminStockHealthItem,
  SHORTAGES,
  type Shortage,
} from "#src/stock/rules/inventory/adminInventoryRecords.ts";
import { normalizeQuantity } from "#src/stock/rules/inventoryRules.ts";
import type { Organization } from "../organization/organization.ts";
import { recipeUnitCost, tryExpanding } from "./recipeUsage.ts";
import { type Article, type Recipe, stock } from "./stockState.ts";

/**
 * The order of the tests matters, as a negative quantity may also be below the minimum. Zero
 * counts as short even with a minimum of 0, while stock equal to a minimum above zero does not:
 * with a minimum of 5, 5 is fine and 4 is `bajo_minimo`.
 */
export function shortageOf({ stockQuantity, minStockQuantity }: Article | Recipe): Shortage | null {
  if (stockQuantity < 0) return "negativo";
  if (stockQuantity === 0) return "agotado";
  return stockQuantity < minStockQuantity ? "bajo_minimo" : null;
}

/** What is short: the most urgent first, and among equals the dearest to refill. */
export function stockHealthOf(organization: Organization, branchId: string | undefined): AdminStockHealth {
  const { articles, recipes } = stock(organization);
  const counted = [
    ...articles.filter(({ trackStock }) => trackStock),
    ...recipes.filter(({ isStocked }) => isStocked),
  ];
  // The order of `SHORTAGES` is the ranking, so reordering that list reorders the result.
  const urgency = (item: AdminStockHealthItem) => SHORTAGES.indexOf(item.shortage);
  // An unknown cost counts as 0, so it sorts last among equals and adds nothing to the total;
  // `incompleteCost` reports that this happened.
  const refillCost = (item: AdminStockHealthItem) => item.refillCostCents ?? 0;
  // Without a `branchId` all branches are included; with one, items that belong to no branch are
  // included too.
  const items = counted
    .filter((item) => item.active && (!branchId || (item.branchId ?? branchId) === branchId))
    .flatMap((item) => shortItem(organization, item) ?? [])
    .sort((a, b) => urgency(a) - urgency(b) || refillCost(b) - refillCost(a));
  const count = (shortage: Shortage) => items.filter((item) => item.shortage === shortage).length;
  return {
    items,
    counts: { negativo: count("negativo"), agotado: count("agotado"), bajo_minimo: count("bajo_minimo") },
    refillCostCents: sumBy(items, refillCost),
    incompleteCost: items.some((item) => item.refillCostCents === null),
  };
}

function shortItem(organization: Organization, item: Article | Recipe): AdminStockHealthItem | null {
  const shortage = shortageOf(item);
  if (!shortage) return null;
  const isArticle = "unit_code" in item;
  // A recipe that cannot be expanded gets cost 0, which becomes a null refill cost below, so one
  // bad recipe does not break the whole list.
  const unitCostCents = isArticle
    ? item.defaultCostCents
    : (tryExpanding(() => recipeUnitCost(organization, item)).value ?? 0);
  // Refills up to the minimum: a minimum of 5 with stock at -2 lacks 7, which at 150 cents each
  // costs 1050.
  const missingQuantity = normalizeQuantity(item.minStockQuantity - item.stockQuantity);
  return {
    id: item.id,
    name: item.name,
    branchId: item.branchId ?? "",
    unitCode: isArticle ? item.unit_code : item.yieldUnitCode,
    kind: isArticle ? "ingredient" : "sub_recipe",
    stockQuantity: item.stockQuantity,
    minStockQuantity: item.minStockQuantity,
    unitCostCents,
    missingQuantity,
    shortage,
    refillCostCents: unitCostCents > 0 ? roundHalfUp(missingQuantity * unitCostCents) : null,
  };
}
