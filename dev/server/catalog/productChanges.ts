/*
 * Keeps a product's sale flag in step with both the administrator's choice and its category. Every
 * change here passes through changeProduct, which splits the choice into the row's active flag and
 * heldByCategory, so that reopening a category brings back only what it had paused.
 */
import { nowIso } from "#src/lib/dates.ts";
import type { Organization, Product } from "../organization/organization.ts";
import { catalog, type ProductExtras, productExtras } from "./productExtras.ts";

export function isCategoryActive(organization: Organization, categoryId: string): boolean {
  return !catalog(organization).inactiveCategoryIds.includes(categoryId);
}

/** What its administrator chose, whatever its category says. */
export function isAvailable(organization: Organization, product: Product): boolean {
  return product.active || productExtras(organization, product.id).heldByCategory;
}

/** Devices know no inactive categories, so the products of one reach them as paused. */
export function changeProduct(
  organization: Organization,
  product: Product,
  changes: Partial<Product>,
  extras: Partial<ProductExtras> = {},
): void {
  // Must be read before the assignments below overwrite both flags. A chosen product in a paused
  // category becomes active false, held true; once the category reopens, active true, held false.
  const available = changes.active ?? isAvailable(organization, product);
  const onSale = isCategoryActive(organization, changes.categoryId ?? product.categoryId);
  Object.assign(product, changes, { active: available && onSale });
  Object.assign(productExtras(organization, product.id), extras, {
    heldByCategory: available && !onSale,
    updatedAt: nowIso(),
  });
}

export function setCategoryActive(organization: Organization, categoryId: string, active: boolean): void {
  const state = catalog(organization);
  // Removing the id first keeps it from being listed twice. The list must be final before the
  // loop, because changeProduct reads it.
  state.inactiveCategoryIds = state.inactiveCategoryIds.filter((id) => id !== categoryId);
  if (!active) state.inactiveCategoryIds.push(categoryId);
  for (const product of organization.menuItems) {
    if (product.categoryId === categoryId) changeProduct(organization, product, {});
  }
}
