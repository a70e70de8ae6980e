/*
 * Defines the values and record shapes used for inventory kept on the server. The lists of allowed
 * values are the source of both the union types and the runtime guards, so a value added to a list
 * reaches the two together. The label tables are keyed by those unions, so the compiler asks for a
 * text for each new value.
 */
import { isOneOf } from "#src/lib/isOneOf.ts";

/** The server's inventory. Its vocabulary is separate from that of the device's own stock. */

const ADMIN_INVENTORY_ITEM_STATUSES = ["active", "inactive", "low_stock", "all"] as const;
/**
 * No record here has a field of this type: an article's own condition is held in `active` and
 * `lowStock`.
 */
export type AdminInventoryItemStatus = (typeof ADMIN_INVENTORY_ITEM_STATUSES)[number];

export const ADMIN_INVENTORY_ITEM_STATUS_LABELS: Record<AdminInventoryItemStatus, string> = {
  active: "Activos",
  inactive: "Inactivos",
  low_stock: "Bajo stock",
  all: "Todos",
};

const ADMIN_INVENTORY_MOVEMENT_TYPES = [
  "purchase",
  "adjustment",
  "waste",
  "count",
  "sale",
  "sale_consumption",
  "sale_reversal",
  "production_input",
  "production_output",
  "production_variance",
  "other",
] as const;
export type AdminInventoryMovementType = (typeof ADMIN_INVENTORY_MOVEMENT_TYPES)[number];

/**
 * "sale" and "sale_consumption" share the label "Venta", so a label can't be turned back into its
 * type.
 */
export const ADMIN_INVENTORY_MOVEMENT_TYPE_LABELS: Record<AdminInventoryMovementType, string> = {
  purchase: "Compra",
  adjustment: "Ajuste",
  waste: "Merma",
  count: "Conteo",
  sale: "Venta",
  sale_consumption: "Venta",
  sale_reversal: "Venta revertida",
  production_input: "Producción (insumo)",
  production_output: "Producción",
  production_variance: "Ajuste de producción",
  other: "Otro movimiento",
};

/** The only movements that are captured by hand. */
export const ADMIN_INVENTORY_MANUAL_MOVEMENT_TYPES = ["adjustment", "waste"] as const;
/**
 * Both values also belong to `AdminInventoryMovementType`, so their labels are found in the table
 * above.
 */
export type ManualMovementType = (typeof ADMIN_INVENTORY_MANUAL_MOVEMENT_TYPES)[number];

/** @public */
export const isAdminInventoryItemStatus = isOneOf(ADMIN_INVENTORY_ITEM_STATUSES);

export const isAdminInventoryMovementType = isOneOf(ADMIN_INVENTORY_MOVEMENT_TYPES);

/**
 * The unit fields are written `unit_code` and `purchase_unit_code` here but `unitCode` in the
 * forms and in the stock health items, so a plain spread between them loses the unit.
 */
export interface AdminInventoryItemInput {
  branchId: string;
  name: string;
  /** The unit that the kitchen measures it in. */
  unit_code: string;
  /** Null when it is bought as it is used. */
  purchase_unit_code: string | null;
  /** How many use units one purchase unit gives. */
  yieldFactor: number;
  defaultCostCents: number;
  /**
   * Sent when an article is created; `itemFormToChanges` leaves it out of an edit.
   */
  stockQuantity: number;
  minStockQuantity: number;
  trackStock: boolean;
  active: boolean;
}

export interface AdminInventoryItem extends AdminInventoryItemInput {
  id: string;
  organizationId: string;
  lowStock: boolean;
  recipeCount: number;
  lastMovementAt: string | null;
  createdAt: string;
  updatedAt: string;
}

export interface AdminInventoryMovementInput {
  ingredientId: string;
  movementType: ManualMovementType;
  /**
   * Signed: stock that leaves is negative, and the movement form refuses waste with a positive
   * quantity.
   */
  quantityDelta: number;
  unitCostCents: number;
  reason?: string;
}

/**
 * Brings the article's name and unit along, so a movement can be shown without looking the article
 * up.
 */
export interface AdminInventoryMovement {
  id: string;
  organizationId: string;
  branchId: string;
  ingredientId: string;
  ingredientName: string;
  movementType: AdminInventoryMovementType;
  quantityDelta: number;
  unit_code: string;
  unitCostCents: number;
  reason: string;
  occurredAt: string;
  createdAt: string;
}

export interface AdminInventoryUnit {
  code: string;
  label: string;
  /**
   * `groupUnits` gathers the picker's units under headings by this value.
   */
  dimension: string;
  factorToBase: number;
  baseCode: string;
}

/** Most urgent first. */
export const SHORTAGES = ["negativo", "agotado", "bajo_minimo"] as const;
/**
 * The order of urgency lives in the array alone; the union doesn't carry it.
 */
export type Shortage = (typeof SHORTAGES)[number];

export interface AdminStockHealthItem {
  id: string;
  name: string;
  branchId: string;
  unitCode: string;
  /** A `sub_recipe` is produced in batches rather than bought. */
  kind: "ingredient" | "sub_recipe";
  stockQuantity: number;
  minStockQuantity: number;
  unitCostCents: number;
  missingQuantity: number;
  /**
   * Required, so an article that lacks nothing has no place in this list.
   */
  shortage: Shortage;
  /** Null when no cost is known. */
  refillCostCents: number | null;
}

export interface AdminStockHealth {
  items: AdminStockHealthItem[];
  /**
   * Needs a number for each shortage, so one without articles is 0 rather than absent.
   */
  counts: Record<Shortage, number>;
  refillCostCents: number;
  incompleteCost: boolean;
}
