import { MINUTE_MS } from "#src/lib/dates.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { setSchemaMeta } from "#src/store/database/schemaMeta.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";

/** Until every device has heard of a deletion, one of them may still push the line. */
const REMEMBERED_MS = MINUTE_MS;

const PREFIX = "deleted_draft:";

export async function rememberDeletedDraft(tx: LocalTransaction, lineId: string): Promise<void> {
  const now = Date.now();
  await tx.runAsync("DELETE FROM schema_meta WHERE key GLOB ? AND value < ?", [
    `${PREFIX}*`,
    new Date(now - REMEMBERED_MS).toISOString(),
  ]);
  await setSchemaMeta(tx, PREFIX + lineId, new Date(now).toISOString());
}

/** Which of the lines were deleted on this device just now. */
export async function findDeletedDrafts(tx: LocalTransaction, lineIds: string[]): Promise<string[]> {
  if (lineIds.length === 0) return [];
  const marks = await tx.getAllAsync<{ key: string }>(
    `SELECT key FROM schema_meta WHERE key ${IN_LIST} AND value > ?`,
    [sqlList(lineIds.map((id) => PREFIX + id)), new Date(Date.now() - REMEMBERED_MS).toISOString()],
  );
  return marks.map(({ key }) => key.slice(PREFIX.length));
}
