import { nowIso } from "#src/lib/dates.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { calculateRecipeConsumption } from "../rules/inventoryRules.ts";
import { moveStock, type StockMovement } from "./stockMovements.ts";

/** What one unit of a served line takes of one ingredient, in one unit of measure. */
type IngredientUse = {
  lineId: string;
  organizationId: string;
  branchId: string;
  menuItemId: string;
  lineName: string;
  quantitySold: number;
  ingredientId: string;
  quantity: number;
  unit: string;
  unitCost: number;
};

/** The recipes of the served lines' products, combo components and modifiers, less what is already deducted. */
const USES_TO_DEDUCT = `
  WITH served AS (
    SELECT rowid AS position, * FROM order_lines WHERE order_id = ? AND served_at IS NOT NULL
  ), used AS (
    SELECT served.id AS line_id, r.ingredient_id, r.quantity, r.unit, r.unit_cost, r.sort_order
    FROM served CROSS JOIN menu_item_ingredients r ON r.menu_item_id = served.menu_item_id
    UNION ALL
    SELECT served.id, r.ingredient_id, r.quantity * part.quantity, r.unit, r.unit_cost, r.sort_order
    FROM served
    CROSS JOIN order_line_combo_components part ON part.order_line_id = served.id
    CROSS JOIN menu_item_ingredients r ON r.menu_item_id = part.menu_item_id
    UNION ALL
    SELECT served.id, r.ingredient_id, r.quantity, r.unit, r.unit_cost, r.sort_order
    FROM served
    CROSS JOIN order_line_modifiers chosen ON chosen.order_line_id = served.id
    CROSS JOIN modifier_ingredients r ON r.modifier_id = chosen.modifier_id
  )
  SELECT served.id AS lineId, served.organization_id AS organizationId, served.branch_id AS branchId,
    served.menu_item_id AS menuItemId, served.name AS lineName, served.quantity AS quantitySold,
    used.ingredient_id AS ingredientId, SUM(used.quantity) AS quantity, used.unit,
    MAX(used.unit_cost) AS unitCost
  FROM used
  JOIN served ON served.id = used.line_id
  JOIN ingredients ingredient ON ingredient.id = used.ingredient_id
  WHERE ingredient.track_stock = 1 AND ingredient.active = 1 AND NOT EXISTS (
    SELECT 1 FROM inventory_movements
    WHERE order_line_id = used.line_id AND ingredient_id = used.ingredient_id AND type = 'sale'
  )
  GROUP BY used.line_id, used.ingredient_id, used.unit
  ORDER BY served.created_at, served.position, MIN(used.sort_order)`;

/**
 * Consumes the recipe of every line of the order that has a `served_at`, cancelled lines included.
 * Each line and ingredient is deducted once, so this may run again and again for the same order.
 */
export async function deductInventoryForServedLines(
  tx: LocalTransaction,
  orderId: string,
  at: string = nowIso(),
): Promise<void> {
  const sales = new Map<string, StockMovement>();
  for (const use of await tx.getAllAsync<IngredientUse>(USES_TO_DEDUCT, orderId)) {
    // A line holds one sale per ingredient and units cannot be converted: a second unit is left out.
    const key = `${use.lineId} ${use.ingredientId}`;
    const sale = toSale(use, orderId);
    if (sale && !sales.has(key)) sales.set(key, sale);
  }
  await moveStock(tx, [...sales.values()], at);
}

function toSale(use: IngredientUse, orderId: string): StockMovement | null {
  const [consumed] = calculateRecipeConsumption({ ...use, recipe: [use] });
  if (!consumed) return null;
  const { organizationId, branchId, lineId, ingredientId, unit } = use;
  return {
    organizationId,
    branchId,
    orderId,
    lineId,
    ingredientId,
    type: "sale",
    quantityDelta: -consumed.quantity,
    unit,
    unitCost: consumed.unitCost,
    reason: `Venta de ${use.lineName}`,
  };
}
