import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { IS_OPEN_ORDER, WAS_SENT } from "#src/store/database/statusSql.ts";
import type { TableBill } from "../rules/floor/tableLayout.ts";
import type { OrderRow } from "../rules/orderRecords.ts";
import type { OrderAdjustmentRow, PaymentRow } from "../rules/posRows.ts";

export function findOrderRow(db: SqlHandle, orderId: string): Promise<OrderRow | null> {
  return db.getFirstAsync<OrderRow>(
    `SELECT id, organization_id, branch_id, folio, folio_date, table_id, customer_id, service_type, status,
       guest_count, opened_by_user_id, note, merged_into_order_id, opened_at, sent_at, closed_at,
       subtotal, tip, total, sync_status
     FROM orders WHERE id = ?`,
    orderId,
  );
}

export async function loadOrderRow(db: SqlHandle, orderId: string): Promise<OrderRow> {
  const order = await findOrderRow(db, orderId);
  if (!order) throw new Error("La orden no existe.");
  return order;
}

/** The order, or the one that has received its bill since. */
export async function loadStandingOrderRow(db: SqlHandle, orderId: string): Promise<OrderRow> {
  const order = await loadOrderRow(db, orderId);
  if (!order.merged_into_order_id) return order;
  const standingId = await selectValue<string>(
    db,
    `WITH RECURSIVE bill (id, receiver_id) AS (
       SELECT id, merged_into_order_id FROM orders WHERE id = ?
       UNION SELECT orders.id, merged_into_order_id FROM bill JOIN orders ON orders.id = receiver_id
     ) SELECT id FROM bill WHERE receiver_id IS NULL`,
    orderId,
  );
  return standingId ? loadOrderRow(db, standingId) : order;
}

/**
 * Two devices can each open the same table before they hear of one another; the newest order is then the table's. A
 * screen goes on with the one that it shows, for as long as that is open there.
 */
export function findOpenOrderIdForTable(
  db: SqlHandle,
  tableId: string,
  shownOrderId = "",
): Promise<string | null> {
  return selectValue<string>(
    db,
    `SELECT id FROM orders WHERE table_id = ? AND status ${IS_OPEN_ORDER}
     ORDER BY id = ? DESC, opened_at DESC, rowid DESC LIMIT 1`,
    [tableId, shownOrderId],
  );
}

export function loadOpenBillsOfTable(db: SqlHandle, tableId: string): Promise<TableBill[]> {
  return db.getAllAsync<TableBill>(
    `SELECT id AS orderId, total, opened_at AS openedAt FROM orders
     WHERE table_id = ? AND status ${IS_OPEN_ORDER} ORDER BY opened_at, rowid`,
    tableId,
  );
}

/** The order's own status cannot tell: a device that missed the sending pushes it back to `open`. */
export async function hasSentLines(db: SqlHandle, orderId: string): Promise<boolean> {
  return Boolean(
    await selectValue(db, `SELECT 1 FROM order_lines WHERE order_id = ? AND status ${WAS_SENT}`, orderId),
  );
}

export function loadOrderAdjustmentRows(db: SqlHandle, orderId: string): Promise<OrderAdjustmentRow[]> {
  return db.getAllAsync<OrderAdjustmentRow>(
    `SELECT id, order_line_id, type, amount, reason
     FROM order_adjustments WHERE order_id = ? ORDER BY created_at, rowid`,
    orderId,
  );
}

export function loadOrderPaymentRows(db: SqlHandle, orderId: string): Promise<PaymentRow[]> {
  return db.getAllAsync<PaymentRow>(
    `SELECT id, order_id, method, amount, tip_amount, status, external_reference, payment_terminal_id,
       created_at, sync_status
     FROM payments WHERE order_id = ? ORDER BY created_at, rowid`,
    orderId,
  );
}
