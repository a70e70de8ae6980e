/*
 * Changes stock quantities and keeps the ledger that explains them. Withdrawals and reversals both
 * end in `addStock`, which updates the item in place and appends a movement to the organization's
 * stock section. The item passed in must be the stored object, since a copy would leave the real
 * quantity unchanged.
 */
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { roundHalfUp } from "#src/lib/numbers.ts";
import type { AdminInventoryMovementType } from "#src/stock/rules/inventory/adminInventoryRecords.ts";
import { normalizeQuantity } from "#src/stock/rules/inventoryRules.ts";
import type { Organization } from "../organization/organization.ts";
import type { Usage } from "./recipeUsage.ts";
import { type Movement, stock } from "./stockState.ts";

export type Cause = {
  type: AdminInventoryMovementType;
  reason: string;
  /** Where it happened, for a recipe that belongs to no branch. */
  branchId: string;
  /**
   * `reverseMovements` finds movements by this id; without one the movement stores null.
   */
  sourceId?: string;
  /**
   * When absent, the moment of recording is used.
   */
  occurredAt?: string;
};

/** The one way in which a stock changes: by a signed quantity, leaving a movement. */
export function addStock(
  organization: Organization,
  { item, quantity, unitCostCents }: Usage,
  cause: Cause,
): Movement {
  const now = nowIso();
  const movement: Movement = {
    id: createLocalId("movement"),
    organizationId: organization.id,
    branchId: item.branchId ?? cause.branchId,
    ingredientId: item.id,
    ingredientName: item.name,
    movementType: cause.type,
    quantityDelta: normalizeQuantity(quantity),
    unit_code: "unit_code" in item ? item.unit_code : item.yieldUnitCode,
    unitCostCents: roundHalfUp(unitCostCents),
    reason: cause.reason,
    sourceId: cause.sourceId ?? null,
    occurredAt: cause.occurredAt ?? now,
    createdAt: now,
  };
  // Adds the normalized delta that the movement holds, not the raw quantity, so that stock and
  // ledger agree.
  item.stockQuantity = normalizeQuantity(item.stockQuantity + movement.quantityDelta);
  if ("lastMovementAt" in item) item.lastMovementAt = now;
  stock(organization).movements.push(movement);
  return movement;
}

/**
 * Takes a positive quantity and flips its sign: a usage of 250 is recorded as -250.
 */
export function takeStock(organization: Organization, usage: Usage, cause: Cause): Movement {
  return addStock(organization, { ...usage, quantity: -usage.quantity }, cause);
}

/** Answers each movement of a purchase or a batch with its opposite. */
export function reverseMovements(organization: Organization, sourceId: string, reason: string): void {
  const { articles, recipes, movements } = stock(organization);
  // `filter` makes a new array, so movements added in the loop are not visited. The originals keep
  // their `sourceId`, so a second call would reverse them again.
  for (const movement of movements.filter((candidate) => candidate.sourceId === sourceId)) {
    const { ingredientId, quantityDelta: quantity, unitCostCents, movementType: type, branchId } = movement;
    const item = [...articles, ...recipes].find(({ id }) => id === ingredientId);
    // An entry of +10 gives -10 and one of -4 gives +4, at the original unit cost. An item that no
    // longer exists is passed over.
    if (item) takeStock(organization, { item, quantity, unitCostCents }, { type, reason, branchId });
  }
}
