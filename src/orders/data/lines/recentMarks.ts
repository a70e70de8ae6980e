import { MINUTE_MS } from "#src/lib/dates.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { setSchemaMeta } from "#src/store/database/schemaMeta.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";

/** Until every device has heard of an edit, one of them may still push its copy from before. */
const REMEMBERED_MS = MINUTE_MS;

const PREFIX = "recent:";

/** What was done on this device just now to an unsent line, a discount or a column of an order. */
type RecentMark = "deleted" | "edited" | "kept" | "raised";

export async function markRecent(tx: LocalTransaction, mark: RecentMark, ids: string[]): Promise<void> {
  if (ids.length === 0) return;
  const now = Date.now();
  await tx.runAsync(
    `DELETE FROM schema_meta WHERE key GLOB '${PREFIX}*' AND value < ?`,
    new Date(now - REMEMBERED_MS).toISOString(),
  );
  for (const id of ids) await setSchemaMeta(tx, `${PREFIX}${mark}:${id}`, new Date(now).toISOString());
}

export async function findRecent(tx: LocalTransaction, mark: RecentMark, ids: string[]): Promise<string[]> {
  if (ids.length === 0) return [];
  const prefix = `${PREFIX}${mark}:`;
  const marks = await tx.getAllAsync<{ key: string }>(
    `SELECT key FROM schema_meta WHERE key ${IN_LIST} AND value > ?`,
    [sqlList(ids.map((id) => prefix + id)), new Date(Date.now() - REMEMBERED_MS).toISOString()],
  );
  return marks.map(({ key }) => key.slice(prefix.length));
}

/** Names a column of one order, as the id of what was marked. */
export function columnOfOrder(orderId: unknown, column: string): string {
  return `${orderId}.${column}`;
}

/** The line that keeps the units of a draft which a colleague had not heard of when he sent it. */
export function restOfLineId(lineId: string): string {
  return `rest_${lineId}`;
}
