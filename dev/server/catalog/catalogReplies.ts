/*
 * Turns stored rows into the records the back office reads. The detail of a product is built from
 * the smaller presenters: its own row, its modifier groups with their modifiers, its combo groups
 * with their options, its allergens and its branch prices. Children are found by their parent's id
 * and put in sort order, while money fields are renamed to end in Cents. Looking up a product's
 * extras stores a default record the first time, so even a reply can add to the catalog section.
 */
import type {
  AdminCatalogAllergen,
  AdminCatalogBranchPrice,
  AdminCatalogCategory,
  AdminCatalogComboGroup,
  AdminCatalogComboOption,
  AdminCatalogModifier,
  AdminCatalogModifierGroup,
  AdminCatalogProduct,
  AdminCatalogProductDetail,
} from "#src/catalog/rules/catalogRecords.ts";
import { isAdminCatalogStation } from "#src/catalog/rules/catalogStations.ts";
import type { Organization, Product, Row } from "../organization/organization.ts";
import { timestamps } from "../organization/timestamps.ts";
import { isAvailable, isCategoryActive } from "./productChanges.ts";
import { productCost } from "./productCost.ts";
import { productExtras } from "./productExtras.ts";
import { inSortOrder } from "./sortOrders.ts";

/**
 * An id that is not listed here is still shown, with the id itself as its name.
 */
const ALLERGEN_NAMES = new Map([
  ["allergen_gluten", "Gluten"],
  ["allergen_dairy", "Lácteos"],
]);

/**
 * A reference to a row that is gone gives an empty name, so the rest of the reply can still be
 * built.
 */
function nameOf(rows: readonly { id: string; name: string }[], id: string): string {
  return rows.find((row) => row.id === id)?.name ?? "";
}

export function presentCategory(
  organization: Organization,
  category: Row<"menuCategories">,
): AdminCatalogCategory {
  // Whether a category is active is kept in the catalog section as a list of inactive ids, so it
  // is worked out here. The count includes products that are off sale.
  return {
    ...category,
    ...timestamps(organization),
    active: isCategoryActive(organization, category.id),
    itemCount: organization.menuItems.filter(({ categoryId }) => categoryId === category.id).length,
  };
}

export function modifierGroupsOf(organization: Organization, productId: string) {
  return inSortOrder(organization.modifierGroups.filter(({ menuItemId }) => menuItemId === productId));
}

export function modifiersOf(organization: Organization, groupId: string) {
  return inSortOrder(organization.modifiers.filter(({ modifierGroupId }) => modifierGroupId === groupId));
}

export function comboGroupsOf(organization: Organization, productId: string) {
  return inSortOrder(
    organization.menuComboGroups.filter(({ comboMenuItemId }) => comboMenuItemId === productId),
  );
}

export function comboOptionsOf(organization: Organization, groupId: string) {
  return inSortOrder(organization.menuComboOptions.filter(({ comboGroupId }) => comboGroupId === groupId));
}

export function presentProduct(organization: Organization, product: Product): AdminCatalogProduct {
  const { taxRateBps, ingredients, media, updatedAt } = productExtras(organization, product.id);
  // Price and station are taken out of the row because they leave under another name or after a
  // check. The defaults fill in for rows that carry no variant fields.
  const { price, station, variantGroupId = null, variantLabel = "", variantSortOrder = 0, ...row } = product;
  // The active flag is the administrator's choice, not the row's own flag: a product paused only
  // by its category has false in its row and true here. A station the back office does not know is
  // shown as kitchen, and the cost, which may have fractions, is rounded to whole cents.
  return {
    ...row,
    ...{ variantGroupId, variantLabel, variantSortOrder, taxRateBps, updatedAt },
    station: isAdminCatalogStation(station) ? station : "kitchen",
    categoryName: nameOf(organization.menuCategories, product.categoryId),
    publicName: product.publicName || product.name,
    priceCents: price,
    active: isAvailable(organization, product),
    estimatedCostCents: Math.round(productCost(organization, product.id).unitCost),
    modifierGroupCount: modifierGroupsOf(organization, product.id).length,
    ingredientCount: ingredients.length,
    imageUrl: media.imageUrl,
    imageAlt: media.altText,
  };
}

export function presentModifier(
  organization: Organization,
  modifier: Row<"modifiers">,
): AdminCatalogModifier {
  // The stored names are removed before the spread, so the reply carries only groupId and
  // priceDeltaCents for these two values.
  const { modifierGroupId, priceDelta, ...row } = modifier;
  return { ...row, ...timestamps(organization), groupId: modifierGroupId, priceDeltaCents: priceDelta };
}

export function presentModifierGroup(
  organization: Organization,
  group: Row<"modifierGroups">,
): AdminCatalogModifierGroup {
  const modifiers = modifiersOf(organization, group.id).map((row) => presentModifier(organization, row));
  return { ...group, ...timestamps(organization), productId: group.menuItemId, modifiers };
}

export function presentComboOption(
  organization: Organization,
  option: Row<"menuComboOptions">,
): AdminCatalogComboOption {
  const { comboGroupId, extraPrice, ...row } = option;
  const menuItemName = nameOf(organization.menuItems, option.menuItemId);
  return {
    ...row,
    ...timestamps(organization),
    groupId: comboGroupId,
    extraPriceCents: extraPrice,
    menuItemName,
  };
}

export function presentComboGroup(
  organization: Organization,
  group: Row<"menuComboGroups">,
): AdminCatalogComboGroup {
  const options = comboOptionsOf(organization, group.id).map((row) => presentComboOption(organization, row));
  return { ...group, ...timestamps(organization), productId: group.comboMenuItemId, options };
}

export function presentAllergens(organization: Organization, product: Product): AdminCatalogAllergen[] {
  const { allergenIds } = productExtras(organization, product.id);
  return allergenIds.map((id) => ({ source: "manual", id, name: ALLERGEN_NAMES.get(id) ?? id }));
}

/** Each branch sells from a menu of its own, where the same dish has the same name. */
export function namesakeAt(organization: Organization, { name }: Product, branchId: string) {
  // The match is on the exact name, so renaming the dish at one branch alone unlinks the two. The
  // first match wins.
  return organization.menuItems.find((other) => other.branchId === branchId && other.name === name);
}

/** What each branch sells the product at, and what was stored for those whose menu lacks it. */
export function presentBranchPrices(organization: Organization, product: Product): AdminCatalogBranchPrice[] {
  const stored = productExtras(organization, product.id).branchPrices;
  // A live row wins over a stored price. If the other branch has a namesake at 9500 and 9000 was
  // stored, the reply says 9500; without a namesake it says 9000.
  return organization.branches.flatMap(({ id: branchId, name: branchName }) => {
    const sold = branchId === product.branchId ? product : namesakeAt(organization, product, branchId);
    const price = sold
      ? { priceCents: sold.price, active: isAvailable(organization, sold) }
      : stored.find((other) => other.branchId === branchId);
    // A branch with neither a row nor a stored price is left out, since flatMap drops the empty
    // list.
    return price ? [{ ...price, branchId, branchName }] : [];
  });
}

export function presentDetail(organization: Organization, row: Product): AdminCatalogProductDetail {
  const { ingredients, media, description } = productExtras(organization, row.id);
  // The preview below reads this presented product and not the row, so an empty public name has
  // already been replaced by the plain name, and the price is already under priceCents.
  const product = presentProduct(organization, row);
  const modifierGroups = modifierGroupsOf(organization, row.id).map((group) =>
    presentModifierGroup(organization, group),
  );
  const allergens = presentAllergens(organization, row);
  return {
    ...{ product, modifierGroups, ingredients, allergens, media },
    comboGroups: comboGroupsOf(organization, row.id).map((group) => presentComboGroup(organization, group)),
    branchPrices: presentBranchPrices(organization, row),
    preview: {
      posTitle: product.name,
      publicTitle: product.publicName,
      customerDescription: description,
      priceCents: product.priceCents,
      modifiersSummary: modifierGroups.map(({ name }) => name).join(", "),
      allergens: allergens.map(({ name }) => name),
      imageUrl: media.imageUrl,
    },
  };
}
