/*
 * Sends a product's allergens, recipe lines or branch prices as whole lists, each with PUT to its
 * own path under the product. The reply is read as a list through the matching row reader. A
 * caller that wants to change one entry must therefore send the others again with it.
 */
import * as read from "#src/lib/readers.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { readAdminApi } from "#src/store/api/adminReplies.ts";
import type { AdminCatalogBranchPrice, AdminCatalogIngredientLine } from "../rules/catalogRecords.ts";
import { allergen, branchPrice, ingredientLine } from "./catalogReaders.ts";
import { productPath } from "./catalogRequests.ts";

// Each of these replaces the product's whole set: what is left out is deleted.

export function replaceAdminCatalogProductAllergens(
  productId: string,
  body: { allergenIds: string[] },
  options: AdminApiOptions,
) {
  const path = productPath(productId, "alergenos");
  return readAdminApi(read.requiredList(allergen), { ...options, method: "PUT", path, body });
}

/**
 * The lines carry no id, so a caller cannot point at a stored line; an edited line is simply sent
 * as part of the new list.
 */
export function replaceAdminCatalogProductIngredients(
  productId: string,
  body: { ingredients: Omit<AdminCatalogIngredientLine, "id" | "ingredientName">[] },
  options: AdminApiOptions,
) {
  const path = productPath(productId, "ingredientes");
  return readAdminApi(read.requiredList(ingredientLine), { ...options, method: "PUT", path, body });
}

/**
 * The branch's name is left out because it is only for display.
 */
export function replaceAdminCatalogBranchPrices(
  productId: string,
  body: { prices: Omit<AdminCatalogBranchPrice, "branchName">[] },
  options: AdminApiOptions,
) {
  const path = productPath(productId, "precios-sucursal");
  return readAdminApi(read.requiredList(branchPrice), { ...options, method: "PUT", path, body });
}
