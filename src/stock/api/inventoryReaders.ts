/*
 * Readers that check the server's inventory replies member by member and give back typed records.
 * A member read strictly fails the whole reply when its value is wrong, while one with a fallback
 * takes a default instead. Articles, movements and units are mostly strict, whereas the stock
 * health summary is lenient, so that a partial summary can still be shown.
 */
import * as read from "#src/lib/readers.ts";
import {
  type AdminInventoryItem,
  type AdminInventoryMovement,
  type AdminInventoryUnit,
  type AdminStockHealth,
  isAdminInventoryMovementType,
  SHORTAGES,
} from "../rules/inventory/adminInventoryRecords.ts";

/**
 * A recipeCount of "2" is refused, not converted to a number. A missing purchase_unit_code reads
 * as null, and a null yieldFactor as 1.
 */
export const article: read.Reader<AdminInventoryItem> = read.record({
  id: read.text,
  organizationId: read.text,
  branchId: read.text,
  name: read.text,
  unit_code: read.text,
  purchase_unit_code: read.textOrNull,
  yieldFactor: read.numberOr<number>(1),
  defaultCostCents: read.number,
  active: read.boolean,
  trackStock: read.boolean,
  stockQuantity: read.number,
  minStockQuantity: read.number,
  lowStock: read.boolean,
  recipeCount: read.number,
  lastMovementAt: read.nullable(read.text),
  createdAt: read.text,
  updatedAt: read.text,
});

/**
 * The type must be text first, and then a type this app doesn't know, such as "transfer", becomes
 * "other" instead of failing the list.
 */
export const movement: read.Reader<AdminInventoryMovement> = read.record({
  id: read.text,
  organizationId: read.text,
  branchId: read.text,
  ingredientId: read.text,
  ingredientName: read.text,
  movementType: read.map(read.text, (type) => (isAdminInventoryMovementType(type) ? type : "other")),
  quantityDelta: read.number,
  unit_code: read.text,
  unitCostCents: read.number,
  reason: read.text,
  occurredAt: read.text,
  createdAt: read.text,
});

export const unit: read.Reader<AdminInventoryUnit> = read.record({
  code: read.text,
  label: read.text,
  dimension: read.text,
  factorToBase: read.number,
  baseCode: read.text,
});

const shortItem = read.record({
  id: read.text,
  name: read.text,
  branchId: read.text,
  unitCode: read.text,
  kind: read.oneOfOr(["sub_recipe"], "ingredient"),
  stockQuantity: read.numberOrZero,
  minStockQuantity: read.numberOrZero,
  unitCostCents: read.numberOrZero,
  missingQuantity: read.numberOrZero,
  shortage: read.oneOfOr(SHORTAGES, "bajo_minimo"),
  refillCostCents: read.numberOrNull,
});

const shortageCounts = read.record({
  negativo: read.numberOrZero,
  agotado: read.numberOrZero,
  bajo_minimo: read.numberOrZero,
});

export const stockHealth: read.Reader<AdminStockHealth> = read.record({
  items: read.list(shortItem),
  // A missing or null counts is read as an empty object, which gives three zeros.
  counts: (value: unknown) => shortageCounts(value ?? {}),
  refillCostCents: read.numberOrZero,
  incompleteCost: read.isTrue,
});
