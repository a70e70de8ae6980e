/*
 * Reads and writes the lines, choices and adjustments of an order that is being restored.
 * loadHeldParts fetches the stored rows, readListedParts sets the record's rows beside them, and
 * writeMergedParts stores the result of their merge. Held rows pass through these steps as the
 * same objects, and the write relies on that to tell what has changed. takeLines moves stored
 * lines to another order, and any order whose lines are changed from outside is marked for
 * pushing.
 */
import { markOrderPending } from "#src/orders/data/orderState.ts";
import { IS_UNPRINTED } from "#src/printing/data/printQueue.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { IN_LIST, insertRows, sqlList, updateByIds } from "#src/store/database/sql.ts";
import { readObjects, readText } from "../../rules/payloadFields.ts";
import { type ParentLink, readChildRows } from "../../rules/restore/childRows.ts";
import {
  type ColumnReaders,
  int,
  optionalText,
  orOccurredAt,
  type RowValues,
  requiredText,
  requiredTrimmed,
  synced,
} from "../../rules/restore/columnReaders.ts";
import { type OrderCopy, restOfLineId } from "../../rules/restore/mergedOrder.ts";
import { type RestoredLine, readOrderLine } from "../../rules/restore/restoredLines.ts";
import type { SyncPayload } from "../../rules/wire.ts";

const ADJUSTMENT_COLUMNS: ColumnReaders = {
  id: requiredText,
  type: requiredText,
  reason: requiredTrimmed,
  order_line_id: optionalText,
  amount: int(0),
  created_at: orOccurredAt,
  sync_status: synced,
};

const LINE_PART_TABLES = ["order_line_modifiers", "order_line_combo_components"];
const LINE_CHILD_TABLES = [...LINE_PART_TABLES, "order_adjustments"];

export type OrderContext = { orderId: string; link: ParentLink };

type LocalLine = RowValues & { id: string; order_id: string; revision: number; sync_status: string };

/** An order's lines and adjustments on this device, with the lines that a record lists for it and another order has. */
export type HeldParts = { lines: LocalLine[]; adjustments: RowValues[] };

/** What a record lists. A list that it leaves out is as this device has it. */
type ListedParts = {
  lines: RowValues[];
  adjustments: RowValues[];
  restored: RestoredLine[];
  /** False when an element could not be read. */
  isComplete: boolean;
};

export async function loadHeldParts(
  tx: LocalTransaction,
  orderId: string,
  payload: SyncPayload,
): Promise<HeldParts> {
  // Both queries bind the same two values. The listed ids also find lines that are stored under
  // another order, which a search by order alone would miss.
  const ids = [orderId, sqlList(idsOf(readObjects(payload.lines)))];
  return {
    lines: await tx.getAllAsync(`SELECT * FROM order_lines WHERE order_id = ? OR id ${IN_LIST}`, ids),
    adjustments: await tx.getAllAsync(
      `SELECT * FROM order_adjustments WHERE order_id = ? OR order_line_id ${IN_LIST}`,
      ids,
    ),
  };
}

export function readListedParts(payload: SyncPayload, link: ParentLink, held: HeldParts): ListedParts {
  const lines = readObjects(payload.lines).map((element) =>
    readOrderLine(element, { order: link, localLines: held.lines }),
  );
  const adjustments = readChildRows(ADJUSTMENT_COLUMNS, readObjects(payload.adjustments), link);
  // An unreadable line is null and is dropped here, but it still makes isComplete false below. Of
  // three elements with one unreadable, two are restored and the list counts as incomplete.
  const restored = lines.filter((line) => line !== null);
  // An empty array is a list too and means that the order has no such parts. Only a missing list
  // falls back to the held rows.
  return {
    lines: Array.isArray(payload.lines) ? restored.map(({ row }) => row) : held.lines,
    adjustments: Array.isArray(payload.adjustments) ? adjustments.rows : held.adjustments,
    restored,
    isComplete: adjustments.isComplete && lines.every((line) => line?.isComplete),
  };
}

/** Brings the order's stored parts to their merged state, in a fixed number of statements. */
export async function writeMergedParts(
  tx: LocalTransaction,
  orderId: string,
  merged: Pick<OrderCopy, "lines" | "adjustments">,
  { held, listed }: { held: HeldParts; listed: ListedParts },
): Promise<void> {
  const isGone = (rows: RowValues[]) => (row: RowValues) => !rows.some(({ id }) => id === row.id);
  await deleteLines(tx, idsOf(held.lines.filter(isGone(merged.lines))));
  // Compares objects, not contents: a held row that the merge passes on untouched is not written,
  // while a copy with equal values is.
  const written = merged.lines.filter((row) => !held.lines.some((line) => line === row));
  await insertRows(tx, "order_lines", written, "replace");
  // A correction has brought its own choices.
  const isWritten = (row: RowValues) =>
    written.some(({ id, revision }) => id === row.id && revision === row.revision);
  // Choices follow only the version that was written. If the record lists revision 3 of a line and
  // the merge wrote revision 4, the record's choices for it are left out.
  const lines = listed.restored.filter(({ row }) => isWritten(row));
  await rewriteChildren(tx, "order_line_modifiers", lines, "modifiers", idsOf(held.lines));
  await rewriteChildren(tx, "order_line_combo_components", lines, "comboParts", idsOf(held.lines));
  // Written lines that were neither held nor listed came out of the merge itself. Their choices
  // are copied after the rewrites above, so that they match what the original lines now have.
  await copyParts(tx, idsOf(written.filter(isGone([...held.lines, ...listed.lines]))));

  await deleteWhereIn(
    tx,
    "order_adjustments",
    "id",
    idsOf(held.adjustments.filter(isGone(merged.adjustments))),
  );
  const adjustments = merged.adjustments.filter((row) => !held.adjustments.includes(row));
  await insertRows(tx, "order_adjustments", adjustments, "replace");
  // A written line may belong to another order, which must then be pushed and reconciled as well.
  await markChangedOrders(
    tx,
    written.filter((line) => line.order_id !== orderId),
  );
}

/** Gives the lines that hold the rest of others the same choices. */
async function copyParts(tx: LocalTransaction, restIds: string[]): Promise<void> {
  if (restIds.length === 0) return;
  for (const table of LINE_PART_TABLES) {
    // Puts the prefix of a rest line before each stored line id, and so finds the originals whose
    // rest lines are wanted. This holds only while restOfLineId does nothing but prepend a fixed
    // text.
    const parts = await tx.getAllAsync<RowValues>(
      `SELECT * FROM ${table} WHERE '${restOfLineId("")}' || order_line_id ${IN_LIST}`,
      sqlList(restIds),
    );
    // The ids derive from the originals, so a repeated copy replaces the same rows and adds no
    // duplicates.
    const copies = parts.map((part) => ({
      ...part,
      id: restOfLineId(String(part.id)),
      order_line_id: restOfLineId(String(part.order_line_id)),
    }));
    await insertRows(tx, table, copies, "replace");
  }
}

/** The order that gives them away may hold an edit, and so hear of the merge only after its ticket is printed. */
export async function takeLines(tx: LocalTransaction, orderId: string, lines: LocalLine[]): Promise<void> {
  if (lines.length === 0) return;
  // Must run before the lines move, since it finds the waiting print jobs by the lines' old order
  // and sending time. A line without a sending time matches no job.
  await tx.runAsync(
    `UPDATE print_jobs SET order_id = ? WHERE status ${IS_UNPRINTED} AND (order_id, created_at) IN (
       SELECT order_id, sent_at FROM order_lines WHERE id ${IN_LIST}
     )`,
    [orderId, sqlList(idsOf(lines))],
  );
  await updateByIds(tx, "order_lines", idsOf(lines), { order_id: orderId });
  await tx.runAsync(`UPDATE order_adjustments SET order_id = ? WHERE order_line_id ${IN_LIST}`, [
    orderId,
    sqlList(idsOf(lines)),
  ]);
  // The loaded lines still carry their former order_id, so this marks the orders that gave them
  // away.
  await markChangedOrders(tx, lines);
}

async function markChangedOrders(tx: LocalTransaction, lines: RowValues[]): Promise<void> {
  const orderIds = new Set(lines.map((line) => readText(line.order_id)));
  for (const orderId of orderIds) {
    await markOrderPending(tx, orderId);
    // Orders with a source are marked pending above but are not flagged as unreconciled.
    await tx.runAsync("UPDATE orders SET unreconciled = 1 WHERE id = ? AND source IS NULL", orderId);
  }
}

async function deleteLines(tx: LocalTransaction, lineIds: string[]): Promise<void> {
  // The children go first, so that none is left pointing at a deleted line.
  for (const table of LINE_CHILD_TABLES) await deleteWhereIn(tx, table, "order_line_id", lineIds);
  await deleteWhereIn(tx, "order_lines", "id", lineIds);
}

async function rewriteChildren(
  tx: LocalTransaction,
  table: string,
  lines: RestoredLine[],
  list: "modifiers" | "comboParts",
  localIds: string[],
): Promise<void> {
  // A null list means that the line came without one, so its stored choices stay. A list with no
  // rows clears them: the delete runs and nothing is inserted.
  const carriers = lines.filter((line) => line[list] !== null).map((line) => line.row);
  const children = lines.flatMap((line) => line[list]?.rows ?? []);
  const storedCarrierIds = idsOf(carriers).filter((id) => localIds.includes(id));
  await deleteWhereIn(tx, table, "order_line_id", storedCarrierIds);
  await insertRows(tx, table, children, "replace");
}

async function deleteWhereIn(tx: LocalTransaction, table: string, column: string, ids: string[]) {
  if (ids.length === 0) return;
  await tx.runAsync(`DELETE FROM ${table} WHERE ${column} ${IN_LIST}`, [sqlList(ids)]);
}

function idsOf(rows: SyncPayload[]): string[] {
  return rows.map((row) => readText(row.id));
}
