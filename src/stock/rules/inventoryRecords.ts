/*
 * Describes the stock a device holds: ingredients, movements and branches, joined to the report
 * computed from them. InventoryState fills the report's type parameter with the full ingredient,
 * so a low-stock row keeps all the ingredient's fields and adds what is missing.
 * defaultMovementReason supplies the text for a movement type.
 */
import type { InventoryReport } from "./inventoryReport.ts";
import type { InventoryMovementType } from "./inventoryRules.ts";

export type InventoryIngredient = {
  id: string;
  organizationId: string;
  branchId: string;
  branchName: string;
  name: string;
  unit: string;
  /** Cents per unit. */
  defaultCost: number;
  stockQuantity: number;
  minStockQuantity: number;
  trackStock: boolean;
  active: boolean;
  lowStock: boolean;
  stockValue: number;
  updatedAt: string;
};

export type InventoryMovement = {
  id: string;
  ingredientId: string;
  ingredientName: string;
  type: InventoryMovementType;
  quantityDelta: number;
  unit: string;
  unitCost: number;
  cost: number;
  reason: string;
  createdAt: string;
  syncStatus: string;
};

/** The stock that this device keeps by itself, as opposed to the back office's. */
export type InventoryState = InventoryReport<InventoryIngredient> & {
  branches: { id: string; name: string }[];
  ingredients: InventoryIngredient[];
  movements: InventoryMovement[];
};

/**
 * Partial because opening_stock, sale and adjustment have no entry here; they get the general
 * "Ajuste de inventario".
 */
const DEFAULT_MOVEMENT_REASONS: Partial<Record<InventoryMovementType, string>> = {
  purchase: "Entrada de inventario",
  production: "Produccion",
  waste: "Merma",
  transfer_in: "Transferencia entrada",
  transfer_out: "Transferencia salida",
};

export function defaultMovementReason(type: InventoryMovementType): string {
  return DEFAULT_MOVEMENT_REASONS[type] ?? "Ajuste de inventario";
}
