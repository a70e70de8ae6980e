import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";

export type PullScope = "operational" | "kds";

/** Idle, only `since` is set; inside an unfinished sequence of pages the other two are as well. */
export type PullCursor = {
  since: string | null;
  continue_after: string | null;
  sequence_read_at: string | null;
};

export type CursorSlot = { scope: PullScope; types_key: string };

const NO_CURSOR: PullCursor = { since: null, continue_after: null, sequence_read_at: null };

/** The cursor is only a cache: one that is lost, unreadable or made for other types counts as none. */
export async function loadPullCursor(db: SqlHandle, slot: CursorSlot): Promise<PullCursor> {
  const cursor = await db
    .getFirstAsync<PullCursor>(
      "SELECT since, continue_after, sequence_read_at FROM sync_pull_cursors WHERE scope = ? AND types_key = ?",
      [slot.scope, slot.types_key],
    )
    .catch(() => null);
  return cursor ?? NO_CURSOR;
}

/** A transaction, so that no reset of the cursors can come between the question and the write. */
export function savePullCursor(
  db: LocalDatabase,
  row: CursorSlot & PullCursor & { updated_at: string },
  isObsolete: () => boolean,
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    if (!isObsolete()) await insertRow(tx, "sync_pull_cursors", row, "replace");
  });
}
