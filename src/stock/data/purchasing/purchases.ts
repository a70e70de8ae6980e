// No screen leads here.

import { type OptionalText, trimmed } from "#src/customers/rules/inputText.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { roundHalfUp, sumBy } from "#src/lib/numbers.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { IN_LIST, insertRow, insertRows, sqlList, updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { normalizeMoney, normalizeQuantity } from "../../rules/inventoryRules.ts";
import { moveStock, type StockMovement } from "../stockMovements.ts";

interface PurchaseInput {
  organizationId: string;
  branchId: string;
  supplierId?: string | null;
  /**
   * A numeric unitCost is cents and a text is pesos. The same ingredient may appear in several
   * lines.
   */
  lines: readonly { ingredientId: string; quantity: number | string; unitCost: number | string }[];
  notes?: OptionalText;
  purchasedAt?: string | null;
}

/**
 * A checked line: the unit is the ingredient's own, unitCost is in cents and total is rounded to
 * whole cents.
 */
type PricedLine = { ingredientId: string; unit: string; quantity: number; unitCost: number; total: number };

/** Records the purchase, adds it to the stock and makes its prices the ingredients' costs. */
export async function recordSupplierPurchase(db: LocalDatabase, input: PurchaseInput): Promise<string> {
  if (input.lines.length === 0) throw new Error("Agrega al menos un ingrediente.");
  // Purchase, movements, stock and costs share one transaction, so a failure at any step leaves
  // none of them.
  return withLocalTransaction(db, async (tx) => {
    // Every line is checked before the first write.
    const lines = await priceLines(tx, input);
    const now = nowIso();
    const purchaseId = await insertPurchase(tx, input, lines, now);
    const movements = lines.map((line) => purchaseMovement(input, line));
    await moveStock(tx, movements, now);
    // Runs in line order, so for an ingredient bought twice the last price stays: 12001 and then
    // 13000 leaves 13000.
    for (const line of lines) {
      await updateById(tx, "ingredients", line.ingredientId, { default_cost: line.unitCost });
    }
    return purchaseId;
  });
}

/**
 * Reads all the ingredients in one query, then matches them by id. The query returns an ingredient
 * once and in no set order, while the result keeps each input line, repeated ones included, in its
 * place.
 */
async function priceLines(tx: LocalTransaction, input: PurchaseInput): Promise<PricedLine[]> {
  const ingredients = await tx.getAllAsync<{ id: string; branch_id: string; unit: string }>(
    `SELECT id, branch_id, unit FROM ingredients WHERE id ${IN_LIST}`,
    sqlList(input.lines.map((line) => line.ingredientId)),
  );
  return input.lines.map((line) => {
    const ingredient = ingredients.find(({ id }) => id === line.ingredientId);
    if (!ingredient) throw new Error("El ingrediente de la compra no existe.");
    // Stock belongs to a branch, so a purchase may not feed an ingredient of another one.
    if (ingredient.branch_id !== input.branchId) {
      throw new Error("La entrada debe pertenecer a la misma sucursal del ingrediente.");
    }
    const quantity = normalizeQuantity(line.quantity);
    // Tested after normalizing, so a quantity too small to be kept, such as 0.00001, is refused as
    // well.
    if (quantity <= 0) throw new Error("La cantidad debe ser mayor a cero.");
    const unitCost = normalizeMoney(line.unitCost);
    // Rounded line by line, so that the purchase total equals the sum of its stored lines: 1.5 at
    // 12001 is 18001.5 and becomes 18002; with a second line of 26000 the purchase comes to 44002.
    const total = roundHalfUp(quantity * unitCost);
    return { ingredientId: ingredient.id, unit: ingredient.unit, quantity, unitCost, total };
  });
}

/**
 * Writes the purchase row and then its lines, which carry its id, and returns that id. Both take
 * the caller's timestamp, the same one the stock movements get.
 */
async function insertPurchase(tx: LocalTransaction, input: PurchaseInput, lines: PricedLine[], now: string) {
  const id = createLocalId("purchase");
  const common = { organization_id: input.organizationId, branch_id: input.branchId, created_at: now };
  await insertRow(tx, "supplier_purchases", {
    id,
    ...common,
    supplier_id: input.supplierId || null,
    total_amount: sumBy(lines, (line) => line.total),
    status: "posted",
    notes: trimmed(input.notes),
    purchased_at: input.purchasedAt || now,
    sync_status: "pending",
  });
  // Each line gets its own id, so two lines of one ingredient stay separate.
  const lineRows = lines.map((line) => ({
    id: createLocalId("purchase_line"),
    ...common,
    purchase_id: id,
    ingredient_id: line.ingredientId,
    quantity: line.quantity,
    unit: line.unit,
    unit_cost: line.unitCost,
    total_amount: line.total,
  }));
  await insertRows(tx, "supplier_purchase_lines", lineRows);
  return id;
}

/**
 * The delta is positive, since a purchase adds to the stock, and the line's price goes along as
 * the movement's unit cost.
 */
function purchaseMovement({ organizationId, branchId }: PurchaseInput, line: PricedLine): StockMovement {
  return {
    organizationId,
    branchId,
    ingredientId: line.ingredientId,
    type: "purchase",
    quantityDelta: line.quantity,
    unit: line.unit,
    unitCost: line.unitCost,
    reason: "Compra proveedor",
  };
}
