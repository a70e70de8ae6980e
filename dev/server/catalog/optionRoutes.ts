/*
 * Gives products their choices: modifier groups with modifiers, and combo groups whose options are
 * other products. Writing handlers find the parent or the row first, then read the whole body, and
 * only then touch the organization's lists, so a refused body changes nothing. New rows take their
 * organization and branch from the parent, not from the request. Modifier groups and combo groups
 * live in separate lists but share the same rules for their fields.
 */
import { createLocalId } from "#src/lib/ids.ts";
import { badRequest, requireById } from "../http/errors.ts";
import { integer, type Json, readBody, text } from "../http/input.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import { CATALOG, integerWithin, productById, requireMenuAdmin, requireProduct } from "./catalogInput.ts";
import {
  comboGroupsOf,
  comboOptionsOf,
  modifierGroupsOf,
  modifiersOf,
  presentComboGroup,
  presentComboOption,
  presentModifier,
  presentModifierGroup,
} from "./catalogReplies.ts";
import { removeModifierGroup } from "./productLifecycle.ts";
import { nextSortOrder } from "./sortOrders.ts";

export const optionRoutes = createRoutes();

optionRoutes.post(`${CATALOG}/productos/:id/modificadores/grupos`, async (c) => {
  const { organization, product } = requireProduct(c);
  const fields = groupFields(await readBody(c));
  // The siblings are looked up after the body has arrived, and nothing is awaited between here and
  // the push. Two requests at once therefore cannot both count the same siblings.
  const row = newChild("modgrp", product, modifierGroupsOf(organization, product.id));
  const group = { ...row, ...fields, menuItemId: product.id, categoryId: null };
  organization.modifierGroups.push(group);
  return c.json(presentModifierGroup(organization, group), 201);
});

optionRoutes.patch(`${CATALOG}/modificadores/grupos/:id`, async (c) => {
  const { organization, group } = requireModifierGroup(c);
  // The fields are fully read before Object.assign starts, so the row is never half changed. Only
  // the name and the two limits are replaced; id, order and active stay.
  Object.assign(group, groupFields(await readBody(c)));
  return c.json(presentModifierGroup(organization, group));
});

optionRoutes.delete(`${CATALOG}/modificadores/grupos/:id`, (c) => {
  const { organization, group } = requireModifierGroup(c);
  // Takes the group's modifiers with it, which would otherwise stay in the list without a parent.
  removeModifierGroup(organization, group.id);
  return c.body(null, 204);
});

optionRoutes.post(`${CATALOG}/modificadores/grupos/:id/opciones`, async (c) => {
  const { organization, group } = requireModifierGroup(c);
  const fields = modifierFields(await readBody(c));
  const modifier = {
    ...newChild("mod", group, modifiersOf(organization, group.id)),
    ...fields,
    modifierGroupId: group.id,
  };
  organization.modifiers.push(modifier);
  return c.json(presentModifier(organization, modifier), 201);
});

optionRoutes.patch(`${CATALOG}/modificadores/:id`, async (c) => {
  const { organization, modifier } = requireModifier(c);
  Object.assign(modifier, modifierFields(await readBody(c)));
  return c.json(presentModifier(organization, modifier));
});

optionRoutes.delete(`${CATALOG}/modificadores/:id`, (c) => {
  const { organization, modifier } = requireModifier(c);
  // Compares by identity, so just the row found above goes. The list is replaced, and an array
  // taken from the organization earlier still holds the modifier.
  organization.modifiers = organization.modifiers.filter((other) => other !== modifier);
  return c.body(null, 204);
});

optionRoutes.post(`${CATALOG}/productos/:id/combos/grupos`, async (c) => {
  const { organization, product } = requireProduct(c);
  const fields = groupFields(await readBody(c));
  const group = {
    ...newChild("combo", product, comboGroupsOf(organization, product.id)),
    ...fields,
    comboMenuItemId: product.id,
  };
  organization.menuComboGroups.push(group);
  return c.json(presentComboGroup(organization, group), 201);
});

optionRoutes.post(`${CATALOG}/combos/grupos/:id/opciones`, async (c) => {
  const { organization } = requireMenuAdmin(c);
  // Combo groups have a list of their own, so the lookup for modifier groups cannot serve here.
  const group = requireById(organization.menuComboGroups, c.req.param("id"), "El grupo no existe.");
  const body = await readBody(c);
  const offered = productById(organization, text(body, "menuItemId"));
  // A combo offers products of its own branch's menu, and cannot contain itself. The product
  // lookup covers the whole organization, so the branch has to be compared here.
  if (offered.branchId !== group.branchId || offered.id === group.comboMenuItemId) {
    throw badRequest("Ese producto no puede formar parte del combo.");
  }
  // At least one unit is included, and the extra price may be zero but not negative.
  const option = {
    ...newChild("option", group, comboOptionsOf(organization, group.id)),
    comboGroupId: group.id,
    menuItemId: offered.id,
    includedQuantity: integerWithin(body, "includedQuantity", 1),
    extraPrice: integerWithin(body, "extraPriceCents", 0),
  };
  organization.menuComboOptions.push(option);
  return c.json(presentComboOption(organization, option), 201);
});

function newChild(
  prefix: string,
  { organizationId, branchId }: { organizationId: string; branchId: string },
  siblings: readonly { id: string; sortOrder: number }[],
) {
  // The sort order comes from the siblings alone, so each parent numbers its children separately.
  return {
    id: createLocalId(prefix),
    organizationId,
    branchId,
    sortOrder: nextSortOrder(siblings),
    active: true,
  };
}

/**
 * The minimum is read first because it is the floor for the maximum. With a minimum of 2, a
 * maximum of 1 is refused and 2 is accepted; 0 and 0 also pass.
 */
function groupFields(body: Json) {
  const minSelected = integerWithin(body, "minSelected", 0);
  return {
    name: text(body, "name"),
    minSelected,
    maxSelected: integerWithin(body, "maxSelected", minSelected),
  };
}

/**
 * Unlike the extra price of a combo option, this amount gets no lower bound here.
 */
function modifierFields(body: Json) {
  return { name: text(body, "name"), priceDelta: integer(body, "priceDeltaCents") };
}

function requireModifierGroup(c: RouteContext) {
  const { organization } = requireMenuAdmin(c);
  return {
    organization,
    group: requireById(organization.modifierGroups, c.req.param("id") ?? "", "El grupo no existe."),
  };
}

function requireModifier(c: RouteContext) {
  const { organization } = requireMenuAdmin(c);
  return {
    organization,
    modifier: requireById(organization.modifiers, c.req.param("id") ?? "", "La opción no existe."),
  };
}
