import { columnOfOrder, findRecent, markRecent } from "#src/orders/data/lines/recentMarks.ts";
import { EDITED_COLUMNS } from "#src/orders/rules/orderRecords.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { IS_COUNTED_PAYMENT } from "#src/store/database/statusSql.ts";
import type { RowValues } from "../../rules/restore/columnReaders.ts";
import {
  findFreshAdditions,
  findFreshDiscounts,
  isLargerDraft,
  listsPart,
  type OrderCopy,
  showsOtherEdit,
} from "../../rules/restore/newerState.ts";

/** What was done to the order here just now, unheard by the record's sender: ids of parts, and columns. */
export async function findMissedEdits(
  tx: LocalTransaction,
  pulled: OrderCopy,
  held: OrderCopy,
): Promise<string[]> {
  // Its lines went to the order that received it, and not away. So does a discount that its sender had not heard of.
  if (pulled.order.merged_into_order_id) {
    return [...held.lines, ...findFreshDiscounts(pulled, held)].map(({ id }) => String(id));
  }
  const { additions, raised, columns } = await findRecentEdits(tx, pulled, held);
  const edits = [...additions, ...raised, ...columns];
  if (edits.length === 0) return [];
  const isOlderCopy = showsOtherEdit(pulled, held, edits) || (await bringsPayment(tx, pulled.order));
  const lacking = additions.filter((id) => !listsPart(pulled, id));
  const keptOnce = await keepOnce(tx, held, isOlderCopy ? columns : [...lacking, ...raised, ...columns]);
  return isOlderCopy ? edits : keptOnce;
}

/** What was done to the order here just now, whoever has heard of it. */
export async function findRecentEdits(tx: LocalTransaction, pulled: OrderCopy, held: OrderCopy) {
  return {
    additions: findFreshAdditions(pulled, held),
    raised: await findRaisedDrafts(tx, pulled, held),
    columns: await findEditedColumns(tx, pulled.order, held.order),
  };
}

/**
 * For a record that lacks what was done here, and shows no other edit. Its sender has either taken just that back, or
 * made an edit that no record shows, such as a second guest's payment. So it is kept the first time only: whoever has
 * taken it back answers with another record that lacks it.
 */
async function keepOnce(tx: LocalTransaction, { order }: OrderCopy, edits: string[]): Promise<string[]> {
  const markOf = (edit: string) => columnOfOrder(order.id, edit);
  const keptBefore = await findRecent(tx, "kept", edits.map(markOf));
  const kept = edits.filter((edit) => !keptBefore.includes(markOf(edit)));
  await markRecent(tx, "kept", kept.map(markOf));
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

async function findEditedColumns(
  tx: LocalTransaction,
  pulled: RowValues,
  held: RowValues,
): Promise<string[]> {
  const differing = EDITED_COLUMNS.filter((column) => held[column] !== pulled[column]);
  const markOf = (column: string) => columnOfOrder(held.id, column);
  const edited = await findRecent(tx, "edited", differing.map(markOf));
  return differing.filter((column) => edited.includes(markOf(column)));
}
