/*
 * Reads the full body of a product and checks it against the organization before anything is
 * stored. The branch comes first, since both the category and the preparation area must belong to
 * it. The result is split in two because devices get the row, while the extras stay with the back
 * office.
 */
import { requireById } from "../http/errors.ts";
import { anyText, flag, type Json, text, textOrNull } from "../http/input.ts";
import type { Organization } from "../organization/organization.ts";
import { integerWithin, ofBranch, requireCategoryOfBranch } from "./catalogInput.ts";

export const MAX_TAX_RATE_BPS = 10_000;
const MAX_PREP_MINUTES = 240;

/**
 * A product sold straight from the till clears its area explicitly, so that switching an existing
 * product to cashier leaves no old area in its row.
 */
const NOT_PREPARED = {
  station: "cashier",
  requiresPreparation: false,
  preparationAreaId: null,
  preparationAreaName: null,
};

/** The body that creates or replaces a product, split into its row and its extras. */
export function readProductBody(organization: Organization, body: Json) {
  const branchId = text(body, "branchId");
  return {
    row: {
      branchId,
      categoryId: requireCategoryOfBranch(organization, branchId, text(body, "categoryId")).id,
      name: text(body, "name"),
      publicName: text(body, "publicName"),
      price: integerWithin(body, "priceCents", 0),
      ...(body.station === "cashier"
        ? NOT_PREPARED
        : preparedAt(organization, branchId, text(body, "preparationAreaId"))),
      active: flag(body, "active"),
      prepTimeMinutes: integerWithin(body, "prepTimeMinutes", 1, MAX_PREP_MINUTES),
      variantGroupId: textOrNull(body, "variantGroupId"),
      variantLabel: anyText(body, "variantLabel"),
    },
    extras: {
      taxRateBps: integerWithin(body, "taxRateBps", 0, MAX_TAX_RATE_BPS),
      description: anyText(body, "description"),
    },
  };
}

function preparedAt(organization: Organization, branchId: string, areaId: string) {
  const area = requireById(
    ofBranch(organization.preparationAreas, branchId),
    areaId,
    "La estación no existe en esa sucursal.",
  );
  // The station is the area's own: a body that says kitchen but names an area of the bar yields
  // bar.
  return {
    station: area.station,
    requiresPreparation: true,
    preparationAreaId: area.id,
    preparationAreaName: area.name,
  };
}
