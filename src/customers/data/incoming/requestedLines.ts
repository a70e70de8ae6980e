import { type AddMenuItemInput, addMenuItemInTransaction } from "#src/orders/data/lines/addMenuItem.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { buildDishNote } from "../../rules/publicOrderNote.ts";
import type { RequestedLine } from "../../rules/publicOrders.ts";

export type AddItem = typeof addMenuItemInTransaction;

type Placement = Pick<
  AddMenuItemInput,
  "orderId" | "newOrderId" | "tableId" | "orderNote" | "serviceType" | "openedByUserId" | "sharedKey"
>;

/**
 * Adds a customer's lines as drafts priced from the local menu, and gives their order's id.
 * The placement finds or opens that order for the first line; the others follow it.
 */
export async function addRequestedLines(
  tx: LocalTransaction,
  { lines, customerNote }: { lines: readonly RequestedLine[]; customerNote: string | null },
  placement: Placement,
  addItem: AddItem = addMenuItemInTransaction,
): Promise<string | null> {
  const { serviceType, openedByUserId, sharedKey } = placement;
  let orderId = placement.orderId ?? null;
  for (const [index, { menuItemId, quantity, notes, modifierIds, comboSelections }] of lines.entries()) {
    orderId = await addItem(tx, {
      ...(orderId ? { orderId, serviceType, openedByUserId } : placement),
      ...(sharedKey && { sharedKey: `${sharedKey}_${index}` }),
      menuItemId,
      quantity,
      notes: buildDishNote(notes, customerNote),
      modifierIds,
      comboSelections,
    });
  }
  return orderId;
}
