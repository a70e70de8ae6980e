import { nowIso } from "#src/lib/dates.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { deductInventoryForServedLines } from "#src/stock/data/stockDeduction.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { IN_LIST, selectValue, sqlList, updateById } from "#src/store/database/sql.ts";
import { IS_IN_KITCHEN } from "#src/store/database/statusSql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { IN_KITCHEN_LINE_STATUSES, isOpenOrderStatus } from "#src/store/rules/orderVocabulary.ts";
import { splitMergedLineId } from "../../rules/kds/kdsTickets.ts";
import { ORDER_CLOSED_MESSAGE } from "../../rules/orderGuards.ts";
import type { OrderLine } from "../../rules/orderRecords.ts";
import { findOrderLineRow, loadOrderLineRows } from "../lines/lineRows.ts";
import { hasSentLines, loadStandingOrderRow } from "../orderRows.ts";
import { markOrderPending, settleTakeoutOrderStatus } from "../orderState.ts";
import { IS_LINE_OF_TICKET } from "./ticketLinesSql.ts";

/** A line as a screen shows it. */
type ShownLine = Pick<OrderLine, "id" | "revision" | "status">;

/**
 * Serves what the order has in the kitchen and deducts its stock, though a colleague may have joined it to another since.
 * With `shown`, the lines that the waiter sees, a colleague's dish or correction that came later stays with the cook.
 */
export function markOrderServed(
  db: LocalDatabase,
  shownOrderId: string,
  shown?: readonly ShownLine[],
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const order = await loadStandingOrderRow(tx, shownOrderId);
    const orderId = order.id;
    const stored = await loadOrderLineRows(tx, orderId);
    const lines = shown ? stored.filter((line) => isShownIn(shown, line)) : stored;
    // After a split payment an order awaits payment although some of its lines are still to be served.
    if (order.status === "ready_for_payment" && !lines.some(isInKitchen)) return;
    if (!isOpenOrderStatus(order.status)) throw new Error(ORDER_CLOSED_MESSAGE);
    if (order.status === "open" && !(await hasSentLines(tx, orderId))) {
      throw new Error("Envia la orden a cocina antes de marcarla servida.");
    }
    if (lines.some((line) => line.status === "draft")) {
      throw new Error("Envia todos los productos pendientes antes de marcar la orden servida.");
    }

    const now = nowIso();
    await serveLinesInKitchen(tx, lines, now);
    await serveFinishedTickets(tx, orderId, now);
    await markOrderPending(tx, orderId);
    await deductInventoryForServedLines(tx, orderId, now);
    await settleTakeoutOrderStatus(tx, orderId);
  });
}

/** Not so when a colleague has corrected it since, has sent it, or has called it back to the kitchen. */
function isShownIn(shown: readonly ShownLine[], line: ShownLine): boolean {
  return shown.some(
    ({ id, revision, status }) =>
      id === line.id && revision === line.revision && isInKitchen({ status }) === isInKitchen(line),
  );
}

function isInKitchen({ status }: Pick<ShownLine, "status">): boolean {
  return IN_KITCHEN_LINE_STATUSES.includes(status);
}

/** Revisions only rise, so their sum tells whether a line has changed under the finger that is to serve it. */
export async function wereCorrected(
  db: SqlHandle,
  shown: readonly Omit<ShownLine, "status">[],
): Promise<boolean> {
  const lineIds = shown.flatMap(({ id }) => splitMergedLineId(id));
  const revisions = await selectValue<number>(
    db,
    `SELECT TOTAL(revision) FROM order_lines WHERE id ${IN_LIST}`,
    sqlList(lineIds),
  );
  return revisions !== sumBy(shown, ({ revision }) => revision);
}

/** @alias */
export const markTakeoutOrderServed = markOrderServed;

/** Serves one line and deducts its stock. */
export function markOrderLineServed(db: LocalDatabase, lineId: string): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const line = await findOrderLineRow(tx, lineId);
    if (!line) throw new Error("El producto no existe en la cuenta.");
    if (line.status === "served") return;
    if (line.status === "cancelled") throw new Error("Un producto cancelado no se puede marcar servido.");
    if (line.status === "draft") throw new Error("Envia el producto a cocina antes de marcarlo servido.");

    const now = nowIso();
    await updateById(tx, "order_lines", lineId, {
      status: "served",
      sent_at: line.sent_at ?? now,
      served_at: line.served_at ?? now,
      sync_status: "pending",
    });
    await deductInventoryForServedLines(tx, line.order_id, now);
    await markOrderPending(tx, line.order_id);
    await serveFinishedTickets(tx, line.order_id, now);
  });
}

/** A ticket is served with its last line in the kitchen, or it would leave the display beyond recall. */
export async function serveFinishedTickets(tx: LocalTransaction, orderId: string, at: string): Promise<void> {
  await tx.runAsync(
    `UPDATE kitchen_tickets AS ticket SET status = 'served', served_at = ?, sync_status = 'pending'
     WHERE order_id = ? AND status <> 'served'
       AND EXISTS (SELECT 1 FROM order_lines line WHERE ${IS_LINE_OF_TICKET} AND line.status = 'served')
       AND NOT EXISTS (SELECT 1 FROM order_lines line WHERE ${IS_LINE_OF_TICKET} AND line.status ${IS_IN_KITCHEN})`,
    [at, orderId],
  );
}

/** Takes the whole order off every kitchen display, and deducts no stock. */
export async function clearFromKitchen(tx: LocalTransaction, orderId: string, at = nowIso()): Promise<void> {
  await serveLinesInKitchen(tx, await loadOrderLineRows(tx, orderId), at);
  await serveOrderTickets(tx, orderId, at);
  await markOrderPending(tx, orderId);
}

async function serveLinesInKitchen(
  tx: LocalTransaction,
  lines: readonly { id: string }[],
  at: string,
): Promise<void> {
  await tx.runAsync(
    `UPDATE order_lines SET status = 'served', sent_at = COALESCE(sent_at, ?), served_at = COALESCE(served_at, ?)
     WHERE id ${IN_LIST} AND status ${IS_IN_KITCHEN}`,
    [at, at, sqlList(lines.map(({ id }) => id))],
  );
}

/** What is paid for counts as served, even a line that was never sent. Cancelled lines are left alone. */
export async function servePaidLines(
  tx: LocalTransaction,
  lineIds: readonly string[],
  at: string,
): Promise<void> {
  await tx.runAsync(
    `UPDATE order_lines SET status = 'served', served_at = COALESCE(served_at, ?), sync_status = 'pending'
     WHERE id ${IN_LIST} AND status <> 'cancelled'`,
    [at, sqlList(lineIds)],
  );
}

export async function serveOrderTickets(tx: LocalTransaction, orderId: string, at: string): Promise<void> {
  await tx.runAsync(
    `UPDATE kitchen_tickets SET status = 'served', served_at = COALESCE(served_at, ?), sync_status = 'pending'
     WHERE order_id = ? AND status <> 'served'`,
    [at, orderId],
  );
}
