/*
 * Saves the units of a draft that a colleague's sent line would overwrite, by copying the line and
 * its parts under new ids. It must run before the sent line is written, since it reads the raised
 * quantity from the tables.
 */
import { nowIso } from "#src/lib/dates.ts";
import { findRecent, restOfLineId } from "#src/orders/data/lines/recentMarks.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { IN_LIST, insertRows, sqlList } from "#src/store/database/sql.ts";
import type { RowValues } from "../../rules/restore/columnReaders.ts";

const LINE_PARTS = ["order_line_modifiers", "order_line_combo_components"];

/**
 * A draft was raised here while a colleague sent it with fewer units. Before the sent line replaces it, the rest goes
 * to a draft of its own. Tells whether there was any.
 */
export async function keepUnsentUnits(
  tx: LocalTransaction,
  written: RowValues[],
  localLines: RowValues[],
): Promise<boolean> {
  const sentUnits = new Map(
    written.filter(({ status }) => status !== "draft").map(({ id, quantity }) => [id, Number(quantity)]),
  );
  // Without a sent line of the same id the limit is infinity, which no quantity exceeds. A local
  // draft of 3 passes against 2 sent, but not against 2 or more drafts.
  const larger = localLines.filter(
    ({ id, status, quantity }) =>
      status === "draft" && Number(quantity) > (sentUnits.get(id) ?? Number.POSITIVE_INFINITY),
  );
  const raisedIds = await findRecent(
    tx,
    "raised",
    larger.map(({ id }) => String(id)),
  );
  if (raisedIds.length === 0) return false;

  const raised = await selectWhereIn(tx, "order_lines", "id", raisedIds);
  // With 3 here and 2 sent, the new draft holds 1. Its parts below pass their line id through the
  // same restOfLineId, which is what ties them to it.
  const rests = raised.map((line) => ({
    ...line,
    id: restOfLineId(String(line.id)),
    quantity: Number(line.quantity) - Number(sentUnits.get(line.id)),
    created_at: nowIso(),
    sync_status: "pending",
  }));
  await insertRows(tx, "order_lines", rests, "replace");
  for (const table of LINE_PARTS) {
    const parts = await selectWhereIn(tx, table, "order_line_id", raisedIds);
    const copies = parts.map((part) => ({
      ...part,
      id: restOfLineId(String(part.id)),
      order_line_id: restOfLineId(String(part.order_line_id)),
    }));
    await insertRows(tx, table, copies, "replace");
  }
  return true;
}

function selectWhereIn(tx: LocalTransaction, table: string, column: string, ids: string[]) {
  return tx.getAllAsync<RowValues>(`SELECT * FROM ${table} WHERE ${column} ${IN_LIST}`, [sqlList(ids)]);
}
