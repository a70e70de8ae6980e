import { nowIso } from "#src/lib/dates.ts";
import { removeSecondCopies } from "#src/orders/data/lines/sharedLines.ts";
import { loadOrderDetails } from "#src/orders/data/orderDetails.ts";
import { findOrderRow } from "#src/orders/data/orderRows.ts";
import { markOrderPending } from "#src/orders/data/orderState.ts";
import { refreshTableStatus } from "#src/orders/data/tables/tableStatus.ts";
import { IS_UNPRINTED } from "#src/printing/data/printQueue.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { updateById } from "#src/store/database/sql.ts";
import { IS_OPEN_ORDER } from "#src/store/database/statusSql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { readText } from "../../rules/payloadFields.ts";
import { reconcileBill } from "../../rules/restore/reconciledBill.ts";

type MarkedOrder = { id: string; merged_into_order_id: string | null };

const RECONCILED = { unreconciled: 0 };

const PAYMENTS = "FROM payments WHERE order_id = orders.id";

/** Orders of a delivery company (`source`) are left out: their amounts are set by that company, not by our lines. */
const MAY_DISAGREE = `source IS NULL AND (
  sync_status <> 'synced' OR merged_into_order_id NOTNULL
  OR tip < (SELECT TOTAL(tip_amount) ${PAYMENTS})
  OR EXISTS (SELECT 1 ${PAYMENTS} AND 'cancelled' IN (payments.status, orders.status))
  OR (status ${IS_OPEN_ORDER} AND subtotal = 0
    AND EXISTS (SELECT 1 FROM order_lines WHERE order_id = orders.id AND +status = 'cancelled'))
)`;

/** A rebuilt ticket stays behind: the receiving order has its own. */
const FOLLOWS_A_MERGE = {
  order_lines: "TRUE",
  order_adjustments: "TRUE",
  payments: "TRUE",
  kitchen_tickets: "id NOT GLOB 'restore_ticket_*'",
  print_jobs: `status ${IS_UNPRINTED}`,
};

/** Follows the restore of an order or of a part of it, and marks the few whose row may now be wrong. */
export async function markIfUnreconciled(tx: LocalTransaction, orderId: unknown): Promise<void> {
  await tx.runAsync(`UPDATE orders SET unreconciled = 1 WHERE id = ? AND ${MAY_DISAGREE}`, readText(orderId));
}

/**
 * Brings the marked orders in line with their lines and payments. Call it only after a pull that reached the
 * end: until then an order and its payments may be of different moments. An order that fails holds up no other, and
 * gets its next chance after the next pull.
 */
export async function reconcilePulledOrders(db: LocalDatabase, openedSince: string): Promise<void> {
  const loadMarked = () =>
    db.getAllAsync<MarkedOrder>(
      "SELECT id, merged_into_order_id FROM orders WHERE unreconciled = 1 AND +opened_at >= ?",
      openedSince,
    );
  // Absorbed orders go first and mark their receivers, so that each is judged with all that it gets.
  const marked = await loadMarked();
  const absorbed = marked.filter((order) => order.merged_into_order_id);
  for (const { id } of absorbed) await withLocalTransaction(db, (tx) => followMerge(tx, id)).catch(() => {});
  for (const order of absorbed.length > 0 ? await loadMarked() : marked) {
    if (!order.merged_into_order_id)
      await withLocalTransaction(db, (tx) => recalculate(tx, order)).catch(() => {});
  }
  await removeSecondCopies(db);
}

async function followMerge(tx: LocalTransaction, orderId: string): Promise<void> {
  const receiverId = await findReceiver(tx, orderId);
  if (receiverId) await handOver(tx, orderId, receiverId);
}

/** The order at the end of a chain of merges; null while it has not arrived. */
async function findReceiver(tx: LocalTransaction, orderId: string): Promise<string | null> {
  const chain: string[] = [];
  let order = await findOrderRow(tx, orderId);
  while (order?.merged_into_order_id && !chain.includes(order.id)) {
    chain.push(order.id);
    order = await findOrderRow(tx, order.merged_into_order_id);
  }
  if (!order?.merged_into_order_id) return order?.id ?? null;

  // Devices merged the same bills into each other. All must choose the same one to stand.
  const [standingId = order.id] = chain.slice(chain.indexOf(order.id)).sort();
  await updateById(tx, "orders", standingId, { merged_into_order_id: null, unreconciled: 1 });
  await markOrderPending(tx, standingId);
  for (const id of chain) await handOver(tx, id, standingId);
  return standingId;
}

/** Moves what a device that missed the merge left with the absorbed order, which ends cancelled and empty. */
async function handOver(tx: LocalTransaction, orderId: string, receiverId: string): Promise<void> {
  if (orderId === receiverId) return;
  // Devices may have merged one bill into different ones; its money must end with the same on all of them.
  await tx.runAsync("UPDATE payments SET sync_status = 'pending' WHERE order_id = ?", orderId);
  const moved: string[] = [];
  for (const [table, filter] of Object.entries(FOLLOWS_A_MERGE)) {
    const sql = `UPDATE ${table} SET order_id = ? WHERE order_id = ? AND ${filter}`;
    if ((await tx.runAsync(sql, [receiverId, orderId])).changes > 0) moved.push(table);
  }
  // Tickets need no push: every device moves its own copies.
  if (moved.some((table) => table.startsWith("order_"))) await markOrderPending(tx, receiverId);
  if (moved.length > 0) await updateById(tx, "orders", receiverId, { unreconciled: 1 });

  await updateById(tx, "orders", orderId, RECONCILED);
  const emptied = await tx.runAsync(
    `UPDATE orders
     SET status = 'cancelled', closed_at = COALESCE(closed_at, opened_at), subtotal = 0, tip = 0, total = 0
     WHERE id = ? AND total > 0`,
    orderId,
  );
  if (emptied.changes === 0) return;
  await markOrderPending(tx, orderId);
  await refreshTableStatus(tx, (await findOrderRow(tx, orderId))?.table_id);
}

async function recalculate(tx: LocalTransaction, { id: orderId }: MarkedOrder): Promise<void> {
  await updateById(tx, "orders", orderId, RECONCILED);
  const bill = await loadOrderDetails(tx, { orderId });
  if (!bill) return;
  const columns = reconcileBill(bill, nowIso());
  const stored: Record<string, unknown> = { ...bill.order };
  if (Object.entries(columns).every(([column, value]) => stored[column] === value)) return;
  await updateById(tx, "orders", orderId, columns);
  await markOrderPending(tx, orderId);
  await refreshTableStatus(tx, bill.order.table_id);
}
