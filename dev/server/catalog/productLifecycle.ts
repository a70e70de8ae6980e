/*
 * Creates, copies and removes products together with the rows that hang from them. Products,
 * groups, modifiers and combo options lie in flat lists linked by ids, so a copy must renew each
 * link and a removal must follow it through every list. Both new and copied products go through
 * addProduct, which settles their place and their sale flag.
 */
import { createLocalId } from "#src/lib/ids.ts";
import type { Organization, Product } from "../organization/organization.ts";
import { ofBranch } from "./catalogInput.ts";
import { comboGroupsOf, comboOptionsOf, modifierGroupsOf, modifiersOf } from "./catalogReplies.ts";
import { changeProduct, isAvailable } from "./productChanges.ts";
import { catalog, type ProductExtras, productExtras } from "./productExtras.ts";
import { nextSortOrder } from "./sortOrders.ts";

type NewProduct = Omit<Product, "id" | "organizationId" | "sortOrder">;

/** It goes to the end of its branch's menu, and of its dish's sizes. */
export function addProduct(
  organization: Organization,
  fields: NewProduct,
  extras: Partial<ProductExtras>,
): Product {
  // Taken before the push, so the new product does not count among its own siblings.
  const sortOrder = nextSortOrder(ofBranch(organization.menuItems, fields.branchId));
  const product = {
    ...fields,
    id: createLocalId("item"),
    organizationId: organization.id,
    sortOrder,
    variantSortOrder: sortOrder,
  };
  organization.menuItems.push(product);
  // The row is already in place but its flag may be wrong: added as active to a paused category,
  // it becomes inactive and held here. This call also stores the extras.
  changeProduct(organization, product, { active: fields.active }, extras);
  return product;
}

export function duplicateProduct(organization: Organization, original: Product, name: string): Product {
  // Uses the administrator's choice, because the original's own flag is false while its category
  // is paused. The original's id and sort order come along in the spread, and addProduct
  // overwrites them.
  const fields = { ...original, name, publicName: name, active: isAvailable(organization, original) };
  // A deep clone, so the copy's ingredients, allergens and prices are not the same arrays as the
  // original's.
  const copy = addProduct(organization, fields, structuredClone(productExtras(organization, original.id)));
  for (const group of modifierGroupsOf(organization, original.id)) {
    const id = createLocalId("modgrp");
    // The new group id is made beforehand because the copied modifiers must point to it. Pushing
    // while looping is harmless, as the loops run over filtered lists.
    organization.modifierGroups.push({ ...group, id, menuItemId: copy.id });
    for (const modifier of modifiersOf(organization, group.id)) {
      organization.modifiers.push({ ...modifier, id: createLocalId("mod"), modifierGroupId: id });
    }
  }
  for (const group of comboGroupsOf(organization, original.id)) {
    const id = createLocalId("combo");
    organization.menuComboGroups.push({ ...group, id, comboMenuItemId: copy.id });
    for (const option of comboOptionsOf(organization, group.id)) {
      // Only the group changes: a copied option still offers the same product as before.
      organization.menuComboOptions.push({ ...option, id: createLocalId("option"), comboGroupId: id });
    }
  }
  return copy;
}

export function removeModifierGroup(organization: Organization, groupId: string): void {
  organization.modifierGroups = organization.modifierGroups.filter(({ id }) => id !== groupId);
  organization.modifiers = organization.modifiers.filter(
    ({ modifierGroupId }) => modifierGroupId !== groupId,
  );
}

/** With its choices, and out of every combo that offered it. */
export function removeProduct(organization: Organization, productId: string): void {
  for (const { id } of modifierGroupsOf(organization, productId)) removeModifierGroup(organization, id);
  // The ids are collected while the groups still exist, since the options below are matched
  // against them.
  const comboIds = comboGroupsOf(organization, productId).map(({ id }) => id);
  organization.menuComboGroups = organization.menuComboGroups.filter(({ id }) => !comboIds.includes(id));
  // Drops the options of this product's combos, and those in other combos that offered it.
  organization.menuComboOptions = organization.menuComboOptions.filter(
    ({ comboGroupId, menuItemId }) => menuItemId !== productId && !comboIds.includes(comboGroupId),
  );
  organization.menuItems = organization.menuItems.filter(({ id }) => id !== productId);
  // Comes last, because any later read of this product's extras would create the record again.
  delete catalog(organization).extrasByProduct[productId];
}
