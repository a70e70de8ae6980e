// No screen leads here.

import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow, selectValue, updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { defaultMovementReason } from "../rules/inventoryRecords.ts";
import {
  type InventoryMovementType,
  normalizeInventoryMovement,
  normalizeMoney,
  normalizeQuantity,
} from "../rules/inventoryRules.ts";
import { normalizeRestaurantUnit } from "../rules/restaurantUnits.ts";
import { insertStockMovements, moveStock, type StockMovement } from "./stockMovements.ts";

/** A number, or a text as it was typed. As money, a number is cents and a text is pesos. */
type Typed = number | string;

/**
 * What creating and updating share. Stock is absent, because an update must not touch it.
 */
type IngredientFields = { name: string; unit: string; defaultCost: Typed; minStockQuantity: Typed };

/**
 * The fields and the stock are normalized before the transaction opens, so bad input is refused
 * without touching the database.
 */
export async function createInventoryIngredient(
  db: LocalDatabase,
  input: IngredientFields & { organizationId: string; branchId: string; stockQuantity: Typed },
): Promise<string> {
  const { organizationId, branchId } = input;
  const columns = ingredientColumns(input);
  const stock = normalizeQuantity(input.stockQuantity);
  return withLocalTransaction(db, async (tx) => {
    // Sharing the transaction with the insert ties the answer to the row that relies on it.
    await assertNameIsFree(tx, branchId, columns.name);
    const id = createLocalId("ing");
    const now = nowIso();
    await insertRow(tx, "ingredients", {
      id,
      organization_id: organizationId,
      branch_id: branchId,
      ...columns,
      stock_quantity: stock,
      track_stock: true,
      active: true,
      created_at: now,
      updated_at: now,
    });
    const opening: StockMovement = {
      organizationId,
      branchId,
      ingredientId: id,
      type: "opening_stock",
      quantityDelta: stock,
      unit: columns.unit,
      unitCost: columns.default_cost,
      reason: "Inventario inicial",
    };
    // The row above already holds the opening stock, so the movement is only inserted. Going
    // through moveStock would add it again and turn 5 into 10. An ingredient that opens at 0 gets
    // no movement.
    if (stock > 0) await insertStockMovements(tx, [opening], now);
    return id;
  });
}

/** Never changes the stock, which only movements do. */
export async function updateInventoryIngredient(
  db: SqlHandle,
  input: IngredientFields & { ingredientId: string; trackStock: boolean; active: boolean },
): Promise<void> {
  await updateById(db, "ingredients", input.ingredientId, {
    ...ingredientColumns(input),
    track_stock: input.trackStock,
    active: input.active,
    updated_at: nowIso(),
  });
}

/** Records a movement by hand and gives its id. Its unit cost becomes the ingredient's. */
export function recordInventoryMovement(
  db: LocalDatabase,
  input: {
    ingredientId: string;
    type: InventoryMovementType;
    quantity: Typed;
    /**
     * Left out, the ingredient's present cost is used.
     */
    unitCost?: Typed;
    reason: string;
  },
): Promise<string> {
  const { ingredientId, type, quantity } = input;
  return withLocalTransaction(db, async (tx) => {
    // Comes first, so an unknown ingredient is reported even if the quantity is wrong as well.
    const ingredient = await requireIngredient(tx, ingredientId);
    const cost = input.unitCost ?? ingredient.unitCost;
    // The type decides the sign: a waste of 2 gives a delta of -2. A typed cost of "20" becomes
    // 2000 cents, while the stored cost is a number and so is read as cents already.
    const { quantityDelta, unitCost } = normalizeInventoryMovement({ type, quantity, unitCost: cost });
    const reason = input.reason.trim() || defaultMovementReason(type);
    const id = createLocalId("inv_move");
    // The ingredient is spread first, so that the normalized unitCost replaces the stored one.
    // Passing the id lets the caller find this very movement by the value returned.
    await moveStock(
      tx,
      [{ ...ingredient, id, ingredientId, type, quantityDelta, unitCost, reason }],
      nowIso(),
    );
    await updateById(tx, "ingredients", ingredientId, { default_cost: unitCost });
    return id;
  });
}

/**
 * Checks and normalizes the typed fields and names them as table columns, ready to be spread into
 * an insert or update. "Kilo" becomes "kg".
 */
function ingredientColumns(fields: IngredientFields) {
  const name = fields.name.trim();
  const unit = normalizeRestaurantUnit(fields.unit);
  if (name === "") throw new Error("Captura el ingrediente.");
  // Tested before the failed normalization below, so that a blank unit gets its own message.
  if (fields.unit.trim() === "") throw new Error("Captura la unidad.");
  if (!unit) throw new Error("Selecciona una unidad valida.");
  return {
    name,
    unit,
    default_cost: normalizeMoney(fields.defaultCost),
    min_stock_quantity: normalizeQuantity(fields.minStockQuantity),
  };
}

/**
 * Upper and lower case count as the same name, so "CARNE" clashes with "Carne". Inactive
 * ingredients hold their names too, and another branch may use the same one.
 */
async function assertNameIsFree(db: SqlHandle, branchId: string, name: string): Promise<void> {
  const taken = await selectValue(
    db,
    "SELECT 1 FROM ingredients WHERE branch_id = ? AND lower(name) = lower(?)",
    [branchId, name],
  );
  if (taken) throw new Error("Ya existe un ingrediente con ese nombre en la sucursal.");
}

/**
 * The aliases match the fields of StockMovement, so the result can be spread straight into a
 * movement.
 */
async function requireIngredient(db: SqlHandle, ingredientId: string) {
  const ingredient = await db.getFirstAsync<
    Pick<StockMovement, "organizationId" | "branchId" | "unit" | "unitCost">
  >(
    `SELECT organization_id AS organizationId, branch_id AS branchId, unit, default_cost AS unitCost
     FROM ingredients WHERE id = ?`,
    ingredientId,
  );
  if (!ingredient) throw new Error("El ingrediente no existe.");
  return ingredient;
}
