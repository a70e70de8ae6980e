/*
 * Gathers what is needed to correct one order line: the line, its order, its product, the amount
 * already paid on it, and the sizes and modifiers it could change to. The line's row comes first,
 * since it leads to both the order and the product. The state built from them goes through the
 * correction rule, whose verdict is flattened into a reason and a flag. The choices are then read
 * from the menu, while what the line carries now comes from the copies stored with it.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { type LineCorrectionOptions, puedeCorregirseLaLinea } from "../../rules/order/lineCorrectionRules.ts";
import type { OrderLineRow } from "../../rules/posRows.ts";
import { loadOrderRow } from "../orderRows.ts";
import { loadLineModifierRows, loadLinePaidAmount, loadOrderLineRow } from "./lineRows.ts";
import { loadOfferedModifierGroups, type MenuModifier } from "./menuChoices.ts";

export type LineProduct = {
  id: string;
  category_id: string;
  variant_group_id: string | null;
  variant_label: string;
  price: number;
  requires_preparation: number;
  preparation_area_id: string | null;
};

/** A line with all that decides whether it may be corrected. Its product may be inactive, or gone. */
export async function loadLineToCorrect(db: SqlHandle, lineId: string) {
  // Throws when the line doesn't exist, so the reads below can rely on its order and product ids.
  const line = await loadOrderLineRow(db, lineId);
  const order = await loadOrderRow(db, line.order_id);
  const paidAmount = await loadLinePaidAmount(db, lineId);
  // Unlike findSellableItem, this doesn't ask for active = 1: a product withdrawn from sale still
  // tells its category and size group. Callers have to handle null, which means that no row has
  // this id.
  const product = await db.getFirstAsync<LineProduct>(
    `SELECT id, category_id, variant_group_id, variant_label, price, requires_preparation, preparation_area_id
     FROM menu_items WHERE id = ?`,
    line.menu_item_id,
  );
  return {
    line,
    order,
    product,
    state: { status: line.status, orderPaid: order.status === "paid", paidAmount },
  };
}

export async function loadLineCorrectionOptions(
  db: SqlHandle,
  lineId: string,
): Promise<LineCorrectionOptions> {
  const { line, product, state } = await loadLineToCorrect(db, lineId);
  const correctability = puedeCorregirseLaLinea(state);
  // A blocked line gets its reason and never asks for authorization; an allowed one gets an empty
  // reason. Sizes and modifiers are loaded even when the line is blocked, and both lists are empty
  // when the product is gone.
  return {
    lineId,
    orderId: line.order_id,
    menuItemId: line.menu_item_id,
    productName: line.name,
    quantity: line.quantity,
    status: line.status,
    orderPaid: state.orderPaid,
    blockedReason: correctability.allowed ? "" : correctability.reason,
    requiresAuthorization: correctability.allowed && correctability.requiresAuthorization,
    variants: product?.variant_group_id ? await loadVariants(db, line, product.variant_group_id) : [],
    modifierGroups: product ? await loadModifierChoices(db, lineId, product) : [],
  };
}

/** A size goes by its label. One without a label, or with that of another size, goes by its product's name. */
async function loadVariants(db: SqlHandle, line: OrderLineRow, variantGroupId: string) {
  // Group ids are compared without regard to ASCII case, so "Pizza" and "pizza" are one group.
  // Only active products are listed: if the line's own product is inactive, no entry is marked as
  // current.
  const variants = await db.getAllAsync<{ menuItemId: string; label: string; price: number; name: string }>(
    `SELECT id AS menuItemId, variant_label AS label, price, name FROM menu_items
     WHERE branch_id = ? AND variant_group_id = ? COLLATE NOCASE AND active = 1 ORDER BY variant_sort_order, variant_label`,
    [line.branch_id, variantGroupId],
  );
  // With the labels "Small", "Small", "Large" and "", only "Large" is kept, and the other three
  // show their product's name. Labels are compared exactly, so "small" and "Small" count as
  // different.
  return variants.map(({ menuItemId, label, price, name }) => {
    const isTold = label !== "" && variants.filter((other) => other.label === label).length === 1;
    return { menuItemId, label: isTold ? label : name, price, current: menuItemId === line.menu_item_id };
  });
}

async function loadModifierChoices(db: SqlHandle, lineId: string, product: LineProduct) {
  // Marks the offered options that the line already has. A carried modifier that the menu no
  // longer offers has no option to mark, so it doesn't show up in the result.
  const carried = await loadCarriedModifiers(db, lineId);
  const carriedIds = carried.map(({ modifierId }) => modifierId);
  const groups = await loadOfferedModifierGroups(db, product);
  return groups.map(({ id, name, minSelected, maxSelected, options }) => ({
    id,
    name,
    minSelected,
    maxSelected,
    options: options.map(({ modifierId, name, priceDelta }) => ({
      id: modifierId,
      name,
      priceDelta,
      selected: carriedIds.includes(modifierId),
    })),
  }));
}

/**
 * Names and prices come from the line's own copies, not from the menu as it is today. The rows
 * take the shape of MenuModifier, so carried and newly chosen modifiers can be handled alike.
 */
export async function loadCarriedModifiers(db: SqlHandle, lineId: string): Promise<MenuModifier[]> {
  const rows = await loadLineModifierRows(db, [lineId]);
  return rows.map((row) => ({
    modifierId: row.modifier_id,
    groupId: row.modifier_group_id,
    groupName: row.group_name,
    name: row.name,
    priceDelta: row.price_delta,
  }));
}
