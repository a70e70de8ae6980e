/*
 * Writes stock movements to the local database and, through `moveStock`, carries their effect over
 * to the ingredients' quantities. `moveStock` first has `insertStockMovements` store the rows,
 * then reads those same rows back by id to work out each ingredient's change. Both steps use the
 * transaction that the caller passes in.
 */
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { IN_LIST, insertRows, sqlList } from "#src/store/database/sql.ts";
import type { InventoryMovementType } from "../rules/inventoryRules.ts";

export type StockMovement = {
  /** Made here when absent. */
  id?: string;
  organizationId: string;
  branchId: string;
  ingredientId: string;
  orderId?: string;
  lineId?: string;
  type: InventoryMovementType;
  quantityDelta: number;
  unit: string;
  unitCost: number;
  reason: string;
};

/** Records the movements and adds them to their ingredients' stock, whatever their unit. */
export async function moveStock(
  tx: LocalTransaction,
  movements: readonly StockMovement[],
  at: string,
): Promise<void> {
  // Without movements there is nothing to add, so neither statement is run.
  if (movements.length === 0) return;
  const ids = await insertStockMovements(tx, movements, at);
  // The deltas are summed per ingredient first, because an UPDATE with a FROM clause applies only
  // one joined row to each target. Movements of -2 and -3 on one ingredient thus become a single
  // change of -5.
  await tx.runAsync(
    `UPDATE ingredients SET stock_quantity = stock_quantity + moved.delta, updated_at = ?
     FROM (
       SELECT ingredient_id, SUM(quantity_delta) AS delta FROM inventory_movements
       WHERE id ${IN_LIST} GROUP BY +ingredient_id
     ) moved
     WHERE ingredients.id = moved.ingredient_id`,
    [at, sqlList(ids)],
  );
}

/** Records the movements without touching any stock, and gives their ids. */
export async function insertStockMovements(
  tx: LocalTransaction,
  movements: readonly StockMovement[],
  at: string,
): Promise<string[]> {
  const rows = movements.map((movement) => movementRow(movement, at));
  await insertRows(tx, "inventory_movements", rows);
  // The ids come from the built rows, not from the arguments, since `movementRow` may have just
  // made them.
  return rows.map((row) => row.id);
}

function movementRow(movement: StockMovement, at: string) {
  return {
    id: movement.id ?? createLocalId("inv_move"),
    organization_id: movement.organizationId,
    branch_id: movement.branchId,
    ingredient_id: movement.ingredientId,
    order_id: movement.orderId,
    order_line_id: movement.lineId,
    type: movement.type,
    quantity_delta: movement.quantityDelta,
    unit: movement.unit,
    unit_cost: movement.unitCost,
    reason: movement.reason,
    created_at: at,
    sync_status: "pending",
  };
}
