import { wholeUnits } from "#src/lib/wholeUnits.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { isOpenOrderStatus } from "#src/store/rules/orderVocabulary.ts";
import { assertOrderIsNotPaid } from "../rules/orderGuards.ts";
import { assertLineIsUnpaid, findOrderLineRow } from "./lines/lineRows.ts";
import { findOrderRow, loadOrderRow } from "./orderRows.ts";
import { recalculateOrder, updateOrder } from "./orderState.ts";

/** Foreign keys are off inside a transaction, so these rows do not go with their line by themselves. */
const DEPENDENT_TABLES = [
  "order_line_modifiers",
  "order_line_combo_components",
  "order_adjustments",
  "payment_lines",
];

/** Changes a line that has not been sent; less than one unit deletes it. */
export function updateOrderLineQuantity(db: LocalDatabase, lineId: string, quantity: number): Promise<void> {
  const units = Math.floor(quantity);
  return withLocalTransaction(db, async (tx) => {
    const line = await findOrderLineRow(tx, lineId);
    if (!line) return;
    if (line.status !== "draft") throw new Error("Solo se pueden editar líneas antes de enviarlas.");
    if (units < line.quantity) await assertLineIsUnpaid(tx, lineId);
    assertOrderIsNotPaid(await loadOrderRow(tx, line.order_id));

    if (units <= 0) await deleteLine(tx, lineId);
    // From now on this device answers for the line, whoever made it.
    else await updateById(tx, "order_lines", lineId, { quantity: units, sync_status: "pending" });
    await recalculateOrder(tx, line.order_id);
  });
}

export async function deleteLine(tx: LocalTransaction, lineId: string): Promise<void> {
  for (const table of DEPENDENT_TABLES) {
    await tx.runAsync(`DELETE FROM ${table} WHERE order_line_id = ?`, lineId);
  }
  await tx.runAsync("DELETE FROM order_lines WHERE id = ?", lineId);
}

/** A closed order keeps its guests, without complaint. */
export function updateOrderGuestCount(db: LocalDatabase, orderId: string, guests: number): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const order = await findOrderRow(tx, orderId);
    if (!order || !isOpenOrderStatus(order.status)) return;
    await updateOrder(tx, orderId, { guest_count: wholeUnits(guests) });
  });
}
