import { findRecent, markRecent } from "#src/orders/data/lines/recentMarks.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { IS_COUNTED_PAYMENT } from "#src/store/database/statusSql.ts";
import type { RowValues } from "../../rules/restore/columnReaders.ts";
import {
  findFreshAdditions,
  isLargerDraft,
  missedEdits,
  NEWS_TAKES_MS,
  type OrderCopy,
} from "../../rules/restore/newerState.ts";

const HANDOVERS = { table_id: "order.table.moved", opened_by_user_id: "order.waiter.transferred" };

const HANDED_OVER = `
  SELECT 1 FROM audit_events
  WHERE entity_type = 'order' AND entity_id = ? AND created_at > ? AND action = ?`;

/** What was done to the order here just now, unheard by the record's sender: ids of parts, and columns. */
export async function findMissedEdits(
  tx: LocalTransaction,
  pulled: OrderCopy,
  held: OrderCopy,
): Promise<string[]> {
  const additions = findFreshAdditions(pulled, held);
  const edits = [
    ...additions,
    ...(await findRaisedDrafts(tx, pulled, held)),
    ...(await findFreshColumns(tx, pulled.order, held.order)),
  ];
  if (edits.length === 0) return [];
  const isOlderCopy = missedEdits(pulled, held, edits) || (await bringsPayment(tx, pulled.order));
  return isOlderCopy ? edits : keepOnce(tx, pulled, additions);
}

/**
 * For a record that lacks what was added here, and shows no other edit. Its sender has either deleted these additions,
 * or made an edit that no record shows, such as a second guest's payment. So they are kept the first time only: whoever
 * has deleted them answers with another record that lacks them.
 */
async function keepOnce(tx: LocalTransaction, { lines }: OrderCopy, additions: string[]): Promise<string[]> {
  const lacking = additions.filter((addition) => !lines.some(({ id }) => id === addition));
  const keptBefore = await findRecent(tx, "kept", lacking);
  const kept = lacking.filter((id) => !keptBefore.includes(id));
  await markRecent(tx, "kept", kept);
  return kept;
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

/** Drafts of any age that were raised here just now, and that the record lists with fewer units. */
function findRaisedDrafts(tx: LocalTransaction, pulled: OrderCopy, held: OrderCopy): Promise<string[]> {
  const larger = held.lines.filter((line) =>
    pulled.lines.some((listed) => listed.id === line.id && isLargerDraft(line, listed)),
  );
  return findRecent(
    tx,
    "raised",
    larger.map(({ id }) => String(id)),
  );
}

/** The table and the waiter to whom the order went here, and the customer that it got. */
async function findFreshColumns(tx: LocalTransaction, pulled: RowValues, held: RowValues): Promise<string[]> {
  const since = new Date(Date.now() - NEWS_TAKES_MS).toISOString();
  const isFound = async (sql: string, ...params: string[]) =>
    (await tx.getFirstAsync(sql, [held.id ?? null, since, ...params])) !== null;
  const fresh: string[] = [];
  for (const [column, action] of Object.entries(HANDOVERS)) {
    const wasHandedOver = held[column] !== pulled[column] && (await isFound(HANDED_OVER, action));
    if (wasHandedOver) fresh.push(column);
  }
  const gotCustomer =
    held.customer_id !== null &&
    pulled.customer_id === null &&
    (await isFound(
      "SELECT 1 FROM sync_outbox WHERE aggregate_type = 'order' AND aggregate_id = ? AND created_at > ?",
    ));
  return gotCustomer ? [...fresh, "customer_id"] : fresh;
}
