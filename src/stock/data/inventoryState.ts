/*
 * Reads the live branches, the ingredients and the latest stock movements from the local database,
 * one query after another, and returns them together with the report computed from them. The
 * loaders turn rows into records: 0/1 flags become booleans, and money values are derived from
 * quantity and unit cost. The report works on those records and runs no query of its own here, so
 * both lists must be loaded first.
 */
import { roundHalfUp } from "#src/lib/numbers.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { listLiveBranches } from "#src/store/workspace/liveBranches.ts";
import type { InventoryIngredient, InventoryMovement, InventoryState } from "../rules/inventoryRecords.ts";
import { buildInventoryReport } from "../rules/inventoryReport.ts";

const LATEST_MOVEMENTS = 80;

/**
 * SQLite gives the flags as 0 or 1. The two derived fields are left out because no column holds
 * them; loadIngredients adds them.
 */
type IngredientRow = Omit<InventoryIngredient, "trackStock" | "active" | "lowStock" | "stockValue"> & {
  trackStock: number;
  active: number;
};

/** The summary's waste and theoretical costs cover only the latest movements, which are listed. */
export async function loadInventoryState(db: SqlHandle): Promise<InventoryState> {
  const branches = await listLiveBranches(db);
  const ingredients = await loadIngredients(db);
  const movements = await loadLatestMovements(db);
  return { branches, ingredients, movements, ...buildInventoryReport({ ingredients, movements }) };
}

async function loadIngredients(db: SqlHandle): Promise<InventoryIngredient[]> {
  // Inactive ingredients are listed too; only those of a deleted branch are dropped. The branch's
  // rowid settles equal creation times, so the ingredients of one branch stay together.
  const rows = await db.getAllAsync<IngredientRow>(
    `SELECT i.id, i.organization_id AS organizationId, i.branch_id AS branchId, branch.name AS branchName,
       i.name, i.unit, i.default_cost AS defaultCost, i.stock_quantity AS stockQuantity,
       i.min_stock_quantity AS minStockQuantity, i.track_stock AS trackStock, i.active, i.updated_at AS updatedAt
     FROM ingredients i JOIN branches branch ON branch.id = i.branch_id
     WHERE branch.deleted_at IS NULL ORDER BY branch.created_at, branch.rowid, i.name`,
  );
  // Stock equal to the minimum already counts as low, and a minimum of 0 turns the warning off.
  // With 3 in stock, a minimum of 3 and a cost of 1500 cents, lowStock is true and stockValue is
  // 4500.
  return rows.map((row) => ({
    ...row,
    trackStock: row.trackStock === 1,
    active: row.active === 1,
    lowStock: row.trackStock === 1 && row.minStockQuantity > 0 && row.stockQuantity <= row.minStockQuantity,
    stockValue: roundHalfUp(row.stockQuantity * row.defaultCost),
  }));
}

async function loadLatestMovements(db: SqlHandle): Promise<InventoryMovement[]> {
  // The rowid puts the later of two movements with the same timestamp first, which also decides
  // which ones fall within the limit.
  const rows = await db.getAllAsync<Omit<InventoryMovement, "cost">>(
    `SELECT m.id, m.ingredient_id AS ingredientId, i.name AS ingredientName, m.type,
       m.quantity_delta AS quantityDelta, m.unit, m.unit_cost AS unitCost, m.reason,
       m.created_at AS createdAt, m.sync_status AS syncStatus
     FROM inventory_movements m JOIN ingredients i ON i.id = m.ingredient_id
     ORDER BY m.created_at DESC, m.rowid DESC LIMIT ${LATEST_MOVEMENTS}`,
  );
  // The cost has no sign: a delta of -2 at 1500 cents costs 3000. The direction is read from
  // quantityDelta.
  return rows.map((row) => ({ ...row, cost: roundHalfUp(Math.abs(row.quantityDelta) * row.unitCost) }));
}
