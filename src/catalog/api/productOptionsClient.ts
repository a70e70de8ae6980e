/*
 * Sends the admin requests that create, change and delete a product's modifier groups, the
 * modifiers inside them, and its combo groups and options. Creation goes through the parent, a
 * group under its product and an option under its group, while later changes need only the row's
 * own id. Calls that get a row back pair the request with a reader from catalogReaders, and
 * deletions go through requestDeletion instead. The caller's options are spread first, so the
 * method, path and body set here win over fields of the same name.
 */
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { readAdminApi } from "#src/store/api/adminReplies.ts";
import type { ModifierInput, OptionGroupInput } from "../rules/forms/optionForms.ts";
import { comboGroup, comboOption, modifier, modifierGroup } from "./catalogReaders.ts";
import { catalogPath, productPath, requestDeletion } from "./catalogRequests.ts";

export function createAdminCatalogModifierGroup(
  productId: string,
  body: OptionGroupInput,
  options: AdminApiOptions,
) {
  const path = productPath(productId, "modificadores", "grupos");
  return readAdminApi(modifierGroup, { ...options, method: "POST", path, body, lookFirst: "el producto" });
}

export function updateAdminCatalogModifierGroup(
  groupId: string,
  body: OptionGroupInput,
  options: AdminApiOptions,
) {
  // The group's own id is enough here; the product id is needed only to create it.
  const path = catalogPath("modificadores", "grupos", groupId);
  return readAdminApi(modifierGroup, { ...options, method: "PATCH", path, body });
}

/** The group's options go with it. */
export function deleteAdminCatalogModifierGroup(groupId: string, options: AdminApiOptions) {
  return requestDeletion(catalogPath("modificadores", "grupos", groupId), options);
}

export function createAdminCatalogModifier(groupId: string, body: ModifierInput, options: AdminApiOptions) {
  const path = catalogPath("modificadores", "grupos", groupId, "opciones");
  return readAdminApi(modifier, { ...options, method: "POST", path, body, lookFirst: "el producto" });
}

export function updateAdminCatalogModifier(
  modifierId: string,
  body: ModifierInput,
  options: AdminApiOptions,
) {
  // Without the "grupos" segment the id is read as a modifier's, so the two kinds of path must not
  // be mixed up.
  const path = catalogPath("modificadores", modifierId);
  return readAdminApi(modifier, { ...options, method: "PATCH", path, body });
}

export function deleteAdminCatalogModifier(modifierId: string, options: AdminApiOptions) {
  return requestDeletion(catalogPath("modificadores", modifierId), options);
}

export function createAdminCatalogComboGroup(
  productId: string,
  body: OptionGroupInput,
  options: AdminApiOptions,
) {
  const path = productPath(productId, "combos", "grupos");
  return readAdminApi(comboGroup, { ...options, method: "POST", path, body, lookFirst: "el producto" });
}

/**
 * The quantity and the price go out as given, so the caller must already have converted the extra
 * price to cents.
 */
export function createAdminCatalogComboOption(
  groupId: string,
  body: { menuItemId: string; includedQuantity: number; extraPriceCents: number },
  options: AdminApiOptions,
) {
  const path = catalogPath("combos", "grupos", groupId, "opciones");
  return readAdminApi(comboOption, { ...options, method: "POST", path, body, lookFirst: "el producto" });
}
