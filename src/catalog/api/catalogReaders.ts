/*
 * Describes how catalogue replies are checked and turned into typed records. Shared groups of
 * fields are spread into the readers of single records, and those are nested into the reader of a
 * product's whole detail. A strict field refuses the reply when it is wrong, whereas the readers
 * named for a fallback put null, an empty text or zero in its place. The clients for products,
 * categories and images share these readers, so a change here affects several endpoints.
 */
import * as read from "#src/lib/readers.ts";
import type {
  AdminCatalogAllergen,
  AdminCatalogBranchPrice,
  AdminCatalogCategory,
  AdminCatalogComboGroup,
  AdminCatalogComboOption,
  AdminCatalogIngredientLine,
  AdminCatalogMedia,
  AdminCatalogModifier,
  AdminCatalogModifierGroup,
  AdminCatalogPreview,
  AdminCatalogProduct,
  AdminCatalogProductDetail,
} from "../rules/catalogRecords.ts";
import { ADMIN_CATALOG_STATIONS } from "../rules/catalogStations.ts";

/**
 * These are plain groups of fields, not readers: they check nothing until spread into a
 * `read.record`.
 */
const identity = { id: read.text, organizationId: read.text, branchId: read.text };
const placement = { active: read.boolean, sortOrder: read.number };
const instants = { createdAt: read.text, updatedAt: read.text };

export const category: read.Reader<AdminCatalogCategory> = read.record({
  ...identity,
  name: read.text,
  sortOrder: read.number,
  active: read.boolean,
  itemCount: read.number,
  ...instants,
});

/**
 * The station comes ahead of the spread fields, and a reply with both a wrong station and a wrong
 * id is refused for its station. Prices are strict: `priceCents` as the text "85" is refused,
 * while a missing `variantLabel` becomes "" and a null `variantSortOrder` becomes 0.
 */
export const product: read.Reader<AdminCatalogProduct> = read.record({
  station: read.oneOf(ADMIN_CATALOG_STATIONS, "El backend devolvio una estacion invalida."),
  ...identity,
  categoryId: read.text,
  categoryName: read.text,
  name: read.text,
  publicName: read.text,
  priceCents: read.number,
  preparationAreaId: read.textOrNull,
  preparationAreaName: read.textOrNull,
  ...placement,
  taxRateBps: read.number,
  estimatedCostCents: read.number,
  modifierGroupCount: read.number,
  ingredientCount: read.number,
  prepTimeMinutes: read.number,
  variantGroupId: read.textOrNull,
  variantLabel: read.textOrEmpty,
  variantSortOrder: read.numberOrZero,
  imageUrl: read.text,
  imageAlt: read.text,
  updatedAt: read.text,
});

/**
 * What choice groups and combo groups have in common. Each adds its own list and the instants, so
 * a field added here becomes required of both.
 */
const optionGroup = {
  ...identity,
  productId: read.text,
  name: read.text,
  minSelected: read.number,
  maxSelected: read.number,
  ...placement,
};

export const modifier: read.Reader<AdminCatalogModifier> = read.record({
  ...identity,
  groupId: read.text,
  name: read.text,
  priceDeltaCents: read.number,
  ...placement,
  ...instants,
});

/**
 * The list is read with the group, so one malformed entry refuses the group and the detail around
 * it.
 */
export const modifierGroup: read.Reader<AdminCatalogModifierGroup> = read.record({
  ...optionGroup,
  modifiers: read.list(modifier),
  ...instants,
});

export const comboOption: read.Reader<AdminCatalogComboOption> = read.record({
  ...identity,
  groupId: read.text,
  menuItemId: read.text,
  menuItemName: read.text,
  includedQuantity: read.number,
  extraPriceCents: read.number,
  ...placement,
  ...instants,
});

export const comboGroup: read.Reader<AdminCatalogComboGroup> = read.record({
  ...optionGroup,
  options: read.list(comboOption),
  ...instants,
});

/**
 * A source other than these two, such as "guess", is refused with the message given here.
 */
export const allergen: read.Reader<AdminCatalogAllergen> = read.record({
  source: read.oneOf(["manual", "recipe"], "El backend devolvio un alergeno invalido."),
  id: read.text,
  name: read.text,
});

export const ingredientLine: read.Reader<AdminCatalogIngredientLine> = read.record({
  id: read.text,
  ingredientId: read.text,
  ingredientName: read.text,
  quantity: read.number,
  unit: read.text,
  unitCostCents: read.number,
  sortOrder: read.number,
});

export const branchPrice: read.Reader<AdminCatalogBranchPrice> = read.record({
  branchId: read.text,
  branchName: read.text,
  priceCents: read.number,
  active: read.boolean,
});

/**
 * The last three fields may be missing: a reply with just `imageUrl` and `altText` yields an
 * `objectKey` of "" and `fileBytes` of 0. A null in place of the whole record is refused.
 */
export const media: read.Reader<AdminCatalogMedia> = read.record({
  imageUrl: read.text,
  altText: read.text,
  objectKey: read.textOrEmpty,
  mimeType: read.textOrEmpty,
  fileBytes: read.numberOrZero,
});

/**
 * The allergens are plain texts here, unlike the records in the detail's own list.
 */
const preview: read.Reader<AdminCatalogPreview> = read.record({
  posTitle: read.text,
  publicTitle: read.text,
  customerDescription: read.text,
  priceCents: read.number,
  modifiersSummary: read.text,
  allergens: read.list(read.text),
  imageUrl: read.text,
});

/**
 * A list that is left out, such as `comboGroups`, reads as empty, but `media` as null refuses the
 * whole detail.
 */
export const productDetail: read.Reader<AdminCatalogProductDetail> = read.record({
  product,
  modifierGroups: read.list(modifierGroup),
  comboGroups: read.list(comboGroup),
  ingredients: read.list(ingredientLine),
  allergens: read.list(allergen),
  branchPrices: read.list(branchPrice),
  media,
  preview,
});
