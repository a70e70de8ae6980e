import { IS_COUNTED_PAYMENT } from "#src/orders/data/statusSql.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import type { RowValues } from "../../rules/restore/columnReaders.ts";
import {
  findFreshAdditions,
  missedEdits,
  NEWS_TAKES_MS,
  type OrderCopy,
} from "../../rules/restore/newerState.ts";

/** What was done to the order here just now, unheard by the record's sender: ids of parts, and columns. */
export async function findMissedEdits(
  tx: LocalTransaction,
  pulled: OrderCopy,
  held: OrderCopy,
): Promise<string[]> {
  const edits = [
    ...findFreshAdditions(pulled, held),
    ...(await findFreshColumns(tx, pulled.order, held.order)),
  ];
  if (edits.length === 0) return [];
  const isOlderCopy = missedEdits(pulled, held, edits) || (await bringsPayment(tx, pulled.order));
  return isOlderCopy ? edits : [];
}

/** Payments follow their order, so the news that it was paid comes before them, and only once. */
async function bringsPayment(tx: LocalTransaction, { id = null, status, total = 0 }: RowValues) {
  if (status !== "paid") return false;
  const received = await selectValue<number>(
    tx,
    `SELECT TOTAL(amount) FROM payments WHERE order_id = ? AND status ${IS_COUNTED_PAYMENT}`,
    id,
  );
  return Number(received) < Number(total);
}

/** The table to which the order was moved here, and the customer that it got. */
async function findFreshColumns(tx: LocalTransaction, pulled: RowValues, { id = null, ...held }: RowValues) {
  const since = new Date(Date.now() - NEWS_TAKES_MS).toISOString();
  const isFound = async (sql: string) => (await tx.getFirstAsync(sql, [id, since])) !== null;
  const wasMoved =
    held.table_id !== pulled.table_id &&
    (await isFound(
      `SELECT 1 FROM audit_events
       WHERE entity_type = 'order' AND entity_id = ? AND created_at > ? AND action = 'order.table.moved'`,
    ));
  const gotCustomer =
    held.customer_id !== null &&
    pulled.customer_id === null &&
    (await isFound(
      "SELECT 1 FROM sync_outbox WHERE aggregate_type = 'order' AND aggregate_id = ? AND created_at > ?",
    ));
  return [...(wasMoved ? ["table_id"] : []), ...(gotCustomer ? ["customer_id"] : [])];
}
