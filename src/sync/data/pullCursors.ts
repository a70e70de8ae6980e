import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { NO_CURSOR, type PullCursor, type PullScope, toTypesKey } from "../rules/pullCursor.ts";

/** Which pull a cursor belongs to: there is one for each scope and set of types. */
export type PullSlot = { scope: PullScope; aggregateTypes: readonly string[] };

type CursorRow = PullCursor & { scope: PullScope; types_key: string; updated_at: string };

/** A cursor is only a cache: one that is lost, unreadable or made for other types counts as none. */
export async function loadPullCursors(db: SqlHandle): Promise<(slot: PullSlot) => PullCursor> {
  const rows = await db.getAllAsync<CursorRow>("SELECT * FROM sync_pull_cursors").catch(() => []);
  return ({ scope, aggregateTypes }) =>
    rows.find((row) => row.scope === scope && row.types_key === toTypesKey(aggregateTypes)) ?? NO_CURSOR;
}

/** A transaction, so that no reset of the cursors can come between the question and the write. */
export function savePullCursor(db: LocalDatabase, row: CursorRow, isObsolete: () => boolean): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    if (!isObsolete()) await insertRow(tx, "sync_pull_cursors", row, "replace");
  });
}

/** The scope's next pull starts over. */
export async function forgetPullCursor(db: SqlHandle, scope: PullScope): Promise<void> {
  await db.runAsync("DELETE FROM sync_pull_cursors WHERE scope = ?", scope);
}
