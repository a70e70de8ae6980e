import { nowIso } from "#src/lib/dates.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { type SqlRow, updateById } from "#src/store/database/sql.ts";
import { isActiveLine, isOpenOrderStatus } from "#src/store/rules/orderVocabulary.ts";
import type { OrderRow } from "../rules/orderRecords.ts";
import { getOrderStatusAfterLineChange } from "../rules/orderStatusRules.ts";
import { calculateOrderTotals } from "../rules/orderTotals.ts";
import { mapOrderLineRows, readOrderDiscount } from "../rules/posRowMappers.ts";
import { loadOrderLineRows } from "./lines/lineRows.ts";
import { loadOrderAdjustmentRows, loadOrderRow } from "./orderRows.ts";
import { refreshTableStatus } from "./tables/tableStatus.ts";

type OrderChanges = Partial<Omit<OrderRow, "id" | "sync_status">> & SqlRow;

/** Every edit of an order goes through here, so that none is left out of the next sync. */
export async function updateOrder(
  tx: LocalTransaction,
  orderId: string,
  changes: OrderChanges,
): Promise<void> {
  await updateById(tx, "orders", orderId, { ...changes, sync_status: "pending" });
}

/** For the progress of lines, which travel only inside their order's event. */
export async function markOrderPending(tx: LocalTransaction, orderId: string): Promise<void> {
  await updateOrder(tx, orderId, {});
}

/** Follows every change of lines or discounts. An order left without lines is cancelled and leaves its table. */
export async function recalculateOrder(tx: LocalTransaction, orderId: string): Promise<void> {
  const [order, lineRows, adjustments] = await Promise.all([
    loadOrderRow(tx, orderId),
    loadOrderLineRows(tx, orderId),
    loadOrderAdjustmentRows(tx, orderId),
  ]);

  // Payments are not read: they move the balance, which is not stored. A tip that the order lacks follows a pull.
  const lines = mapOrderLineRows(lineRows, [], adjustments);
  const { subtotal, tip, total } = calculateOrderTotals(lines, order.tip, {
    orderDiscountAmount: readOrderDiscount(adjustments).amount,
  });
  const status = getOrderStatusAfterLineChange({
    currentStatus: order.status,
    hasActiveLines: lines.some(isActiveLine),
  });
  const closedAt = isOpenOrderStatus(status) ? null : (order.closed_at ?? nowIso());

  await updateOrder(tx, orderId, { status, closed_at: closedAt, subtotal, tip, total });
  if (status !== order.status) await refreshTableStatus(tx, order.table_id);
}

/** A takeout or counter order is ready to be charged once all of it has been handed over. */
export async function settleTakeoutOrderStatus(tx: LocalTransaction, orderId: string): Promise<void> {
  await tx.runAsync(
    `UPDATE orders SET status = 'ready_for_payment', sync_status = 'pending'
     WHERE id = ? AND service_type IN ('takeout', 'counter') AND status NOT IN ('paid', 'cancelled')
       AND EXISTS (SELECT 1 FROM order_lines WHERE order_id = orders.id AND status = 'served')
       AND NOT EXISTS (
         SELECT 1 FROM order_lines WHERE order_id = orders.id AND status NOT IN ('served', 'cancelled')
       )`,
    orderId,
  );
}

/** The reverse, when some of it is back in the kitchen. */
export async function takeBackFromPayment(tx: LocalTransaction, orderId: string): Promise<void> {
  await tx.runAsync(
    `UPDATE orders SET status = 'sent'
     WHERE id = ? AND service_type IN ('takeout', 'counter') AND status = 'ready_for_payment'`,
    orderId,
  );
}
