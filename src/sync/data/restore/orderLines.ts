import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { IN_LIST, insertRows, sqlList } from "#src/store/database/sql.ts";
import { readObjects, readText } from "../../rules/payloadFields.ts";
import { type ParentLink, readChildRows } from "../../rules/restore/childRows.ts";
import {
  type ColumnReaders,
  int,
  optionalText,
  orOccurredAt,
  requiredText,
  requiredTrimmed,
  synced,
} from "../../rules/restore/columnReaders.ts";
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

const LINE_CHILD_TABLES = ["order_line_modifiers", "order_line_combo_components", "order_adjustments"];

export type OrderContext = { orderId: string; link: ParentLink };

type LocalLine = { id: string; status: string; revision: number; isUnsynced: 0 | 1 };

/** The order's lines, and those listed for it that a merge has yet to take from another order. */
export function loadLocalLines(tx: LocalTransaction, orderId: string, list: unknown): Promise<LocalLine[]> {
  return tx.getAllAsync<LocalLine>(
    `SELECT id, status, revision,
            EXISTS (SELECT 1 FROM orders WHERE id = line.order_id AND sync_status <> 'synced') AS isUnsynced
     FROM order_lines AS line WHERE order_id = ? OR id ${IN_LIST}`,
    [orderId, sqlList(idsOf(readObjects(list)))],
  );
}

/** Writes an order's lines as sets, in a fixed number of statements. False when anything was left out. */
export async function restoreOrderLines(
  tx: LocalTransaction,
  list: unknown,
  order: OrderContext,
  localLines: LocalLine[],
): Promise<boolean> {
  if (!Array.isArray(list)) return true;
  const elements = readObjects(list);
  const listedIds = idsOf(elements);
  const context = {
    order: order.link,
    localRevisions: new Map(localLines.map((line) => [line.id, line.revision])),
  };
  const lines = elements.map((element) => readOrderLine(element, context));

  // Only a draft can be deleted on another device; a line that reached the kitchen stays whatever is listed.
  const deletedDrafts = localLines.filter((line) => line.status === "draft" && !listedIds.includes(line.id));
  await deleteLines(tx, idsOf(deletedDrafts));
  await writeLines(
    tx,
    lines.filter((line) => line !== null),
    idsOf(localLines),
  );
  return lines.every((line) => line?.isComplete);
}

/** False when an adjustment was left out. */
export async function restoreOrderAdjustments(
  tx: LocalTransaction,
  list: unknown,
  order: OrderContext,
): Promise<boolean> {
  if (!Array.isArray(list)) return true;
  const elements = readObjects(list);
  // A new discount replaces the old one, which would otherwise count twice here.
  await tx.runAsync(
    `DELETE FROM order_adjustments WHERE order_id = ? AND type = 'discount' AND id NOT ${IN_LIST}`,
    [order.orderId, sqlList(idsOf(elements))],
  );
  const adjustments = readChildRows(ADJUSTMENT_COLUMNS, elements, order.link);
  await insertRows(tx, "order_adjustments", adjustments.rows, "replace");
  return adjustments.isComplete;
}

async function deleteLines(tx: LocalTransaction, lineIds: string[]): Promise<void> {
  for (const table of LINE_CHILD_TABLES) await deleteWhereIn(tx, table, "order_line_id", lineIds);
  await deleteWhereIn(tx, "order_lines", "id", lineIds);
}

async function writeLines(tx: LocalTransaction, lines: RestoredLine[], localIds: string[]): Promise<void> {
  const rows = lines.map((line) => line.row);
  await insertRows(tx, "order_lines", rows, "replace");
  await rewriteChildren(tx, "order_line_modifiers", lines, "modifiers", localIds);
  await rewriteChildren(tx, "order_line_combo_components", lines, "comboParts", localIds);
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
