/*
 * Reads from the local database how far sync has got, without changing anything. One statement
 * gathers outbox counts, waiting rows and the last synced time, which become a status together
 * with the stall flag; a second query lists the events behind the failed count.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { PUSHED_TABLES } from "#src/store/rules/aggregateTypes.ts";
import type { SyncIssueEvent } from "../../rules/outboxEvents.ts";
import {
  type LocalSyncCounts,
  type LocalSyncStatus,
  summarizeLocalSyncStatus,
} from "../../rules/status/localSyncStatus.ts";
import { isSyncStalled } from "../syncStall.ts";
import { ROW_IS_WAITING } from "./syncSources.ts";

const countEvents = (status: string) => `(SELECT COUNT(*) FROM sync_outbox WHERE status = '${status}')`;
/**
 * Rows in 'error' count as waiting too: two pending orders and one shift in error add 3.
 */
const countWaitingRows = (table: string) => `(SELECT COUNT(*) FROM ${table} WHERE ${ROW_IS_WAITING})`;

/** Every count is answered by an index, so the read does not grow with the restaurant's history. */
const COUNTS_QUERY = `
  SELECT ${countEvents("pending")} AS pendingEvents,
         ${countEvents("error")} AS failedEvents,
         ${countEvents("syncing")} AS syncingEvents,
         ${Object.values(PUSHED_TABLES).map(countWaitingRows).join(" + ")} AS pendingSourceRows,
         (SELECT MAX(synced_at) FROM sync_outbox WHERE status = 'synced') AS lastSyncedAt`;

export async function loadLocalSyncStatus(db: SqlHandle): Promise<LocalSyncStatus> {
  const counts = await db.getFirstAsync<LocalSyncCounts>(COUNTS_QUERY);
  // A SELECT without FROM yields one row even over empty tables, with zero counts and a null time,
  // so this fallback mainly satisfies the nullable result type.
  const none = {
    pendingEvents: 0,
    failedEvents: 0,
    syncingEvents: 0,
    pendingSourceRows: 0,
    lastSyncedAt: null,
  };
  return summarizeLocalSyncStatus(counts ?? none, isSyncStalled());
}

/** The failed events, newest first. */
export function loadSyncIssueEvents(db: SqlHandle, limit = 50): Promise<SyncIssueEvent[]> {
  // Events queued together can share a created_at, so rowid settles their order.
  return db.getAllAsync<SyncIssueEvent>(
    `SELECT id, aggregate_type AS aggregateType, aggregate_id AS aggregateId, event_type AS eventType,
            attempts, last_error AS lastError, created_at AS createdAt
     FROM sync_outbox WHERE status = 'error' ORDER BY created_at DESC, rowid DESC LIMIT ?`,
    limit,
  );
}
