import { findRecent } from "#src/orders/data/lines/recentMarks.ts";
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
import { isFresh, isLargerDraft, isNewerLine, isReplaced } from "../../rules/restore/newerState.ts";
import { type RestoredLine, readOrderLine } from "../../rules/restore/restoredLines.ts";
import type { SyncPayload } from "../../rules/wire.ts";
import { keepUnsentUnits } from "./unsentUnits.ts";

const ADJUSTMENT_COLUMNS: ColumnReaders = {
  id: requiredText,
  type: requiredText,
  reason: requiredTrimmed,
  order_line_id: optionalText,
  amount: int(0),
  created_at: orOccurredAt,
  sync_status: synced,
};

/** The audit trail never travels, so it tells which discounts were given on this device. */
const LOCAL_ADJUSTMENTS = `
  SELECT id, type, order_line_id, created_at, EXISTS (
    SELECT 1 FROM audit_events
    WHERE entity_type = iif(order_line_id IS NULL, 'order', 'order_line')
      AND entity_id = COALESCE(order_line_id, order_id) AND created_at >= order_adjustments.created_at
      AND action IN ('order.discount.applied', 'order.line.discount.applied')
  ) AS made_here
  FROM order_adjustments WHERE order_id = ? OR order_line_id ${IN_LIST}`;

const LINE_CHILD_TABLES = ["order_line_modifiers", "order_line_combo_components", "order_adjustments"];

export type OrderContext = { orderId: string; link: ParentLink };

type LocalLine = RowValues & { id: string; order_id: string; revision: number; sync_status: string };

/** What a record lists, beside what this device holds of it. A list that the record leaves out is null. */
type OrderContents = {
  lines: RestoredLine[] | null;
  adjustments: RowValues[] | null;
  /** The order's lines, and those listed for it that a merge has yet to take from another order. */
  localLines: LocalLine[];
  /** Of the order and of those lines. */
  localAdjustments: RowValues[];
  /** The record's sender had yet to hear what this device deleted: discounts, and drafts or some of their units. */
  listsDeleted: boolean;
  /** False when an element could not be read. */
  isComplete: boolean;
};

export async function loadOrderContents(
  tx: LocalTransaction,
  payload: SyncPayload,
  { orderId, link }: OrderContext,
): Promise<OrderContents> {
  const listed = readObjects(payload.lines);
  const listedIds = sqlList(idsOf(listed));
  const localLines = await tx.getAllAsync<LocalLine>(
    `SELECT id, order_id, status, quantity, revision, created_at, ready_at, served_at, sync_status,
       (SELECT source FROM orders WHERE id = order_id) AS source
     FROM order_lines WHERE order_id = ? OR id ${IN_LIST}`,
    [orderId, listedIds],
  );
  const localAdjustments = await tx.getAllAsync<RowValues>(LOCAL_ADJUSTMENTS, [orderId, listedIds]);
  const unitsHere = (lineId: unknown) => Number(localLines.find(({ id }) => id === lineId)?.quantity ?? 0);
  const largerDrafts = listed.filter(
    ({ id, status, quantity }) => status === "draft" && Number(quantity) > unitsHere(id),
  );
  const listedAdjustments = readObjects(payload.adjustments);
  // What a bill was closed with stays, though it was taken off here meanwhile.
  const openAdjustments = payload.status === "paid" ? [] : listedAdjustments;
  const deletedIds = await findRecent(tx, "deleted", idsOf([...largerDrafts, ...openAdjustments]));

  const lines = listed
    .map((line) =>
      deletedIds.includes(readText(line.id)) ? { ...line, quantity: unitsHere(line.id) } : line,
    )
    .filter(({ quantity }) => quantity !== 0)
    .map((element) => readOrderLine(element, { order: link, localLines }));
  const adjustments = readChildRows(ADJUSTMENT_COLUMNS, listedAdjustments, link);
  const isDeleted = ({ id, order_line_id }: RowValues) =>
    deletedIds.includes(readText(id)) ||
    (deletedIds.includes(readText(order_line_id)) && unitsHere(order_line_id) === 0);
  return {
    lines: Array.isArray(payload.lines) ? lines.filter((line) => line !== null) : null,
    adjustments: Array.isArray(payload.adjustments)
      ? adjustments.rows.filter((row) => !isDeleted(row))
      : null,
    localLines,
    localAdjustments,
    listsDeleted: deletedIds.length > 0,
    isComplete: adjustments.isComplete && lines.every((line) => line?.isComplete),
  };
}

/**
 * Writes the lines and adjustments as sets, in a fixed number of statements. Only a draft or a discount can be
 * deleted on another device, unless its sender had missed it; the rest stays whatever is listed. Tells whether
 * anything newer was kept.
 */
export async function restoreOrderContents(
  tx: LocalTransaction,
  orderId: string,
  { lines, adjustments, localLines, localAdjustments, listsDeleted }: OrderContents,
  missedIds: string[],
): Promise<boolean> {
  const listedRow = (id: string) => lines?.find(({ row }) => row.id === id)?.row;
  const unlisted = lines ? localLines.filter(({ id }) => !listedRow(id)) : [];
  const isNewer = (line: LocalLine, listed: RowValues = line) =>
    isNewerLine(line, listed) || (missedIds.includes(line.id) && isLargerDraft(line, listed));
  const newerIds = idsOf(localLines.filter((line) => isNewer(line, listedRow(line.id))));
  const isDeleted = ({ id, status }: LocalLine) => status === "draft" && !missedIds.includes(id);
  const keptIds = idsOf(unlisted.filter((line) => !isDeleted(line)));

  await deleteLines(tx, idsOf(unlisted.filter(isDeleted)));
  await takeLines(
    tx,
    orderId,
    localLines.filter((line) => line.order_id !== orderId),
  );
  const keepsUnits = await writeLines(
    tx,
    lines?.filter(({ row }) => !newerIds.includes(readText(row.id))) ?? [],
    localLines,
  );
  const keepsAdjustment =
    adjustments !== null &&
    (await replaceAdjustments(tx, adjustments, localAdjustments, [...keptIds, ...missedIds]));
  return listsDeleted || keepsUnits || keepsAdjustment || newerIds.length + keptIds.length > 0;
}

/** Takes from a record that is behind only what its sender did to sent lines. Each stays in its order. */
export async function restoreNewerLines(
  tx: LocalTransaction,
  { lines, adjustments, localLines }: OrderContents,
): Promise<void> {
  const newer = (lines ?? []).flatMap((line) => {
    const local = localLines.find(({ id }) => id === line.row.id);
    if (!local) return line.row.status === "draft" && !isFresh(line.row) ? [] : [line];
    return isNewerLine(line.row, local) ? [{ ...line, row: { ...line.row, order_id: local.order_id } }] : [];
  });
  await writeLines(tx, newer, localLines);
  await insertRows(
    tx,
    "order_adjustments",
    adjustments?.filter(({ type }) => type === "cancel") ?? [],
    "ignore",
  );
  await markChangedOrders(
    tx,
    newer.map(({ row }) => row),
  );
}

/** The order that gives them away may hold an edit, and so hear of the merge only after its ticket is printed. */
async function takeLines(tx: LocalTransaction, orderId: string, lines: LocalLine[]): Promise<void> {
  if (lines.length === 0) return;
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
  await markChangedOrders(tx, lines);
}

async function markChangedOrders(tx: LocalTransaction, lines: RowValues[]): Promise<void> {
  const orderIds = new Set(lines.map((line) => readText(line.order_id)));
  for (const orderId of orderIds) {
    await markOrderPending(tx, orderId);
    await tx.runAsync("UPDATE orders SET unreconciled = 1 WHERE id = ? AND source IS NULL", orderId);
  }
}

/** Tells whether the order holds adjustments besides the listed ones. Those of `keptIds`, or on them, stay. */
async function replaceAdjustments(
  tx: LocalTransaction,
  listed: RowValues[],
  localAdjustments: RowValues[],
  keptIds: string[],
): Promise<boolean> {
  const unlisted = localAdjustments.filter((local) => !listed.some(({ id }) => id === local.id));
  const isKept = ({ id, order_line_id }: RowValues) =>
    keptIds.includes(readText(id)) || keptIds.includes(readText(order_line_id));
  // A new discount replaces the old one, which would otherwise count twice here.
  const replaced = unlisted.filter(
    (local) => local.type === "discount" && (isReplaced(local, listed) || !isKept(local)),
  );
  await deleteWhereIn(tx, "order_adjustments", "id", idsOf(replaced));
  await insertRows(tx, "order_adjustments", listed, "replace");
  return unlisted.length > replaced.length;
}

async function deleteLines(tx: LocalTransaction, lineIds: string[]): Promise<void> {
  for (const table of LINE_CHILD_TABLES) await deleteWhereIn(tx, table, "order_line_id", lineIds);
  await deleteWhereIn(tx, "order_lines", "id", lineIds);
}

/** Tells whether units were kept that a line's sender had not heard of. */
async function writeLines(
  tx: LocalTransaction,
  lines: RestoredLine[],
  localLines: LocalLine[],
): Promise<boolean> {
  const rows = lines.map((line) => line.row);
  const localIds = idsOf(localLines);
  const keepsUnits = await keepUnsentUnits(tx, rows, localLines);
  await insertRows(tx, "order_lines", rows, "replace");
  await rewriteChildren(tx, "order_line_modifiers", lines, "modifiers", localIds);
  await rewriteChildren(tx, "order_line_combo_components", lines, "comboParts", localIds);
  return keepsUnits;
}

async function rewriteChildren(
  tx: LocalTransaction,
  table: string,
  lines: RestoredLine[],
  list: "modifiers" | "comboParts",
  localIds: string[],
): Promise<void> {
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
