import { type AddMenuItemInput, addMenuItemInTransaction } from "#src/orders/data/lines/addMenuItem.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import type { RequestedLine } from "../../rules/publicOrders.ts";

export type AddItem = typeof addMenuItemInTransaction;

type Placement = Pick<
  AddMenuItemInput,
  "orderId" | "newOrderId" | "tableId" | "orderNote" | "serviceType" | "openedByUserId"
>;

/** The order that two devices both open when they take in the same one at the same time. */
export function sharedOrderId(guestOrderId: string): string {
  return `order_${guestOrderId}`;
}

/**
 * Adds a customer's lines as drafts priced from the local menu, and gives their order's id.
 * The placement finds or opens that order for the first line; the others follow it.
 */
export async function addRequestedLines(
  tx: LocalTransaction,
  { id, lines }: { id: string; lines: readonly RequestedLine[] },
  placement: Placement,
  addItem: AddItem = addMenuItemInTransaction,
): Promise<string | null> {
  const { serviceType, openedByUserId } = placement;
  let orderId = placement.orderId ?? null;
  for (const [index, { menuItemId, quantity, notes, modifierIds, comboSelections }] of lines.entries()) {
    orderId = await addItem(tx, {
      ...(orderId ? { orderId, serviceType, openedByUserId } : placement),
      guestLine: { guestOrderId: id, index },
      menuItemId,
      quantity,
      notes,
      modifierIds,
      comboSelections,
    });
  }
  return orderId;
}
