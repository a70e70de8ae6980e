/*
 * Merges one table's open bill into another's, in a single transaction. The checks come first;
 * then the lines and their related rows change order, the two order rows are combined, and both
 * are recalculated from the lines they now have. The source row is kept and points to its receiver
 * through merged_into_order_id, which loadStandingOrderRow follows for screens that still hold the
 * old id.
 */
import { requireAuditActor } from "#src/identity/data/audit.ts";
import { IS_UNPRINTED } from "#src/printing/data/printQueue.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { assertTableActionAllowed } from "../../rules/order/tableActionRules.ts";
import type { OrderRow } from "../../rules/orderRecords.ts";
import { auditOrderChange } from "../orderAudit.ts";
import { findOpenOrderIdForTable, hasSentLines } from "../orderRows.ts";
import { recalculateOrder, updateOrder } from "../orderState.ts";
import { requireOpenTableOrder, requireTargetTable } from "./tableActionReads.ts";
import { refreshTableStatus } from "./tableStatus.ts";

/** Gives all of a bill to another table's. The absorbed order ends cancelled and empty; nothing is resent. */
export function mergeOrderIntoTable(
  db: LocalDatabase,
  input: { sourceOrderId: string; targetTableId: string; authorizedByUserId: string },
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const source = await requireOpenTableOrder(tx, input.sourceOrderId);
    const actor = await requireAuditActor(tx, input.authorizedByUserId);
    const table = await requireTargetTable(tx, input.targetTableId, source.branch_id);
    const target = await requireReceivingOrder(tx, table.id, source);
    assertTableActionAllowed("order.merge", actor, [source, target]);
    // Both bills are checked, since a payment or an order discount on either side blocks the
    // merge.
    await assertMoneyAllowsMerge(tx, [source.id, target.id]);

    // The rows must move before combineOrders, which reads the target's lines to choose between
    // sent and open.
    const lineCount = await handOverRows(tx, source, target);
    await combineOrders(tx, source, target);
    // The source has no lines by now, so this cancels it and refreshes the table it leaves.
    await recalculateOrder(tx, source.id);
    await recalculateOrder(tx, target.id);
    // recalculateOrder refreshes a table only when it changes the status itself. combineOrders has
    // already written the target's status, so its table is refreshed here.
    await refreshTableStatus(tx, table.id);
    await auditOrderChange(tx, target, actor, {
      action: "order.merged",
      entityType: "order",
      entityId: target.id,
      reason: "Cuentas juntadas",
      metadata: {
        sourceOrderId: source.id,
        targetOrderId: target.id,
        sourceTableId: source.table_id,
        targetTableId: table.id,
        targetTableNumber: table.number,
        lineCount,
      },
    });
  });
}

async function requireReceivingOrder(tx: LocalTransaction, tableId: string, source: OrderRow) {
  // Takes the newest open order of the table. If the table has two and the source is the newest,
  // the merge is refused below.
  const orderId = await findOpenOrderIdForTable(tx, tableId);
  if (!orderId) throw new Error("Esa mesa no tiene cuenta abierta. Usa Mover a otra mesa.");
  if (orderId === source.id) throw new Error("Elige otra mesa para juntar.");
  return requireOpenTableOrder(tx, orderId);
}

/** Payments and order discounts were agreed for one bill, and cannot be spread over a larger one. */
async function assertMoneyAllowsMerge(tx: LocalTransaction, orderIds: [string, string]): Promise<void> {
  const hasPayment = await selectValue(
    tx,
    "SELECT 1 FROM payments WHERE order_id IN (?, ?) AND status <> 'cancelled'",
    orderIds,
  );
  if (hasPayment) throw new Error("Esta cuenta tiene pagos registrados. No se puede juntar.");
  // Discounts on a single line do not block, as they move with their line. The unary + keeps
  // SQLite from using an index on order_line_id for this condition.
  const hasOrderDiscount = await selectValue(
    tx,
    "SELECT 1 FROM order_adjustments WHERE order_id IN (?, ?) AND +order_line_id IS NULL",
    orderIds,
  );
  if (hasOrderDiscount) throw new Error("Quita el descuento de la cuenta antes de juntarla.");
}

/** Tells how many lines changed hands. */
async function handOverRows(tx: LocalTransaction, source: OrderRow, target: OrderRow): Promise<number> {
  // A table name cannot be a bound parameter, so it is put into the text; the callers below pass
  // only fixed names.
  const handOver = (table: string) =>
    tx.runAsync(`UPDATE ${table} SET order_id = ?, sync_status = 'pending' WHERE order_id = ?`, [
      target.id,
      source.id,
    ]);
  const lines = await handOver("order_lines");
  await handOver("order_adjustments");
  await handOver("kitchen_tickets");
  // Jobs already printed keep the order they were printed for.
  await tx.runAsync(`UPDATE print_jobs SET order_id = ? WHERE order_id = ? AND status ${IS_UNPRINTED}`, [
    target.id,
    source.id,
  ]);
  return lines.changes;
}

/** Two bills of one table are one party, seated by two waiters. */
function countGuests(source: OrderRow, target: OrderRow): number {
  // Parties of 3 and 4 count as 4 at one table, but as 7 from two tables.
  return source.table_id === target.table_id
    ? Math.max(source.guest_count, target.guest_count)
    : source.guest_count + target.guest_count;
}

async function combineOrders(tx: LocalTransaction, source: OrderRow, target: OrderRow): Promise<void> {
  // The target's note comes first and blank notes are dropped; with none left, null is stored.
  const notes = [target.note?.trim(), source.note?.trim()].filter(Boolean);
  // The target's own customer and sent_at win, and the source only fills gaps. An open target that
  // receives sent lines becomes sent.
  await updateOrder(tx, target.id, {
    guest_count: countGuests(source, target),
    note: notes.join("\n") || null,
    tip: target.tip + source.tip,
    customer_id: target.customer_id ?? source.customer_id,
    status: (await hasSentLines(tx, target.id)) ? "sent" : "open",
    sent_at: target.sent_at ?? source.sent_at,
  });
  // The tip has moved to the target: 20 and 10 become 30 there and 0 here. This must precede the
  // recalculation of the source, which keeps the tip it finds in the row.
  await updateOrder(tx, source.id, { merged_into_order_id: target.id, tip: 0 });
}
