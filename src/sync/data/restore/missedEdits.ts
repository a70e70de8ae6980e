import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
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
  return missedEdits(pulled, held, edits) ? edits : [];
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
