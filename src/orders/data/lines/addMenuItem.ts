import { loadConfigurableProfile } from "#src/catalog/data/productProfiles.ts";
import type { ProductProfile } from "#src/catalog/rules/profiles/productProfile.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type { ComboSelection } from "../../rules/menu/comboRules.ts";
import { assertOrderAcceptsProducts } from "../../rules/orderGuards.ts";
import { createPosOrder, type NewOrderFields } from "../openOrder.ts";
import { loadStandingOrderRow } from "../orderRows.ts";
import { recalculateOrder } from "../orderState.ts";
import { type ConfiguredProduct, insertDraftLine } from "./lineSnapshots.ts";
import {
  requireSellableItem,
  requireValidComboComponents,
  requireValidModifiers,
  type SellableItemRow,
} from "./menuChoices.ts";
import { type GuestLine, guestLineId, joinsLinesOf } from "./sharedLines.ts";

/** The new-order fields count only when the addition opens an order. */
export type AddMenuItemInput = NewOrderFields & {
  menuItemId: string;
  /** Without it the product goes to the table's open order, or else to a new one. */
  orderId?: string | null;
  quantity?: number;
  modifierIds?: readonly string[];
  comboSelections?: readonly ComboSelection[];
  notes?: string | null;
  /** Where the line is a guest's own, which another device may be taking in too. */
  guestLine?: GuestLine;
};

/** Adds a product as a draft line and gives the id of its order. */
export function addMenuItemToOrder(db: LocalDatabase, input: AddMenuItemInput): Promise<string> {
  return withLocalTransaction(db, (tx) => addMenuItemInTransaction(tx, input));
}

/** What a tap on the menu does: adds the product, unless it has choices to make, and then gives its profile. */
export function addMenuItemUnlessConfigurable(
  db: LocalDatabase,
  input: Omit<AddMenuItemInput, "modifierIds" | "comboSelections">,
): Promise<{ orderId: string } | { profile: ProductProfile }> {
  return withLocalTransaction(db, async (tx) => {
    const item = await requireSellableItem(tx, input.menuItemId);
    const profile = await loadConfigurableProfile(tx, item.id);
    if (profile) return { profile };
    return { orderId: await addProduct(tx, input, { item, modifiers: [], components: [] }) };
  });
}

/** For imports, which must write all of an order's lines or none. */
export async function addMenuItemInTransaction(
  tx: LocalTransaction,
  input: AddMenuItemInput,
): Promise<string> {
  const item = await requireSellableItem(tx, input.menuItemId);
  return addProduct(tx, input, {
    item,
    modifiers: await requireValidModifiers(tx, item, input.modifierIds ?? []),
    components: await requireValidComboComponents(tx, item.id, input.comboSelections ?? []),
  });
}

async function addProduct(
  tx: LocalTransaction,
  input: AddMenuItemInput,
  choice: Omit<ConfiguredProduct, "quantity">,
): Promise<string> {
  const product: ConfiguredProduct = { ...choice, quantity: wholeUnits(input.quantity) };
  const orderId = await resolveReceivingOrder(tx, input, choice.item);

  const notes = input.notes?.trim() || null;
  const isPlain = product.modifiers.length === 0 && product.components.length === 0 && notes === null;
  const { guestLine } = input;
  const joined = isPlain && (await addToPlainDraftLine(tx, orderId, product, guestLine));
  if (!joined) {
    await insertDraftLine(tx, orderId, product, notes, guestLine && guestLineId(guestLine, orderId));
  }
  await recalculateOrder(tx, orderId);
  return orderId;
}

async function resolveReceivingOrder(tx: LocalTransaction, input: AddMenuItemInput, item: SellableItemRow) {
  if (!input.orderId) {
    return createPosOrder(tx, { ...input, organizationId: item.organization_id, branchId: item.branch_id });
  }
  const order = await loadStandingOrderRow(tx, input.orderId);
  assertOrderAcceptsProducts(order);
  return order.id;
}

/**
 * False when the order has no unsent line of the product that is just as plain. One that came by sync is left to the
 * device that made it: were two to raise it at once, only one would count.
 */
async function addToPlainDraftLine(
  tx: LocalTransaction,
  orderId: string,
  product: ConfiguredProduct,
  guestLine: GuestLine | undefined,
): Promise<boolean> {
  const raised = await tx.getFirstAsync<{ id: string }>(
    `UPDATE order_lines SET quantity = quantity + ? WHERE id = (
       SELECT line.id FROM order_lines line
       WHERE line.order_id = ? AND line.menu_item_id = ? AND line.status = 'draft' AND line.sync_status <> 'synced'
         AND TRIM(COALESCE(line.notes, '')) = '' AND (line.id GLOB ?) = ?
         AND NOT EXISTS (SELECT 1 FROM order_line_modifiers WHERE order_line_id = line.id)
         AND NOT EXISTS (SELECT 1 FROM order_line_combo_components WHERE order_line_id = line.id)
       ORDER BY line.created_at, line.rowid LIMIT 1
     ) RETURNING id`,
    [product.quantity, orderId, product.item.id, ...joinsLinesOf(guestLine)],
  );
  return raised !== null;
}
