import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { putTableLayouts } from "../api/syncApi.ts";
import {
  buildTableLayoutPushUpdates,
  TABLE_LAYOUT_PUSH_BATCH_LIMIT,
  type TableLayoutRow,
} from "../rules/tableLayout.ts";
import { loadSyncSession } from "./syncSession.ts";

/** Sends the floor-plan positions that the server lacks. Never fails: marks left set go with the next run. */
export function pushPendingDiningTableLayouts(db: LocalDatabase): Promise<void> {
  return pushLayouts(db).catch(() => {});
}

async function pushLayouts(db: LocalDatabase): Promise<void> {
  const rows = await db.getAllAsync<TableLayoutRow>(
    "SELECT id, layout_x, layout_y, shape FROM dining_tables WHERE layout_sync_pending = 1 LIMIT ?",
    TABLE_LAYOUT_PUSH_BATCH_LIMIT,
  );
  if (rows.length === 0) return;
  const session = await loadSyncSession();
  if (!session) return;
  await putTableLayouts(session, buildTableLayoutPushUpdates(rows));
  await clearMarks(db, rows);
}

/** A table that was moved again during the request keeps its mark. */
function clearMarks(db: LocalDatabase, sent: TableLayoutRow[]): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    for (const { id, layout_x, layout_y, shape } of sent) {
      await tx.runAsync(
        `UPDATE dining_tables SET layout_sync_pending = 0
         WHERE id = ? AND layout_x IS ? AND layout_y IS ? AND shape IS ?`,
        [id, layout_x, layout_y, shape],
      );
    }
  });
}
