/*
 * Turns rows that wait to be pushed into sync events, and adds the workspace snapshot last. A run
 * first finds the types to visit, then chooses rows for each through a `RowFilter`: the named
 * aggregates, or a limited number of the oldest. `collect` runs that filter with the type's entry
 * in `SYNC_SOURCES`, shapes the payloads and wraps them as events. Types are visited in the order
 * of `OPERATIONAL_AGGREGATE_TYPES`, whatever order the caller's map has.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";
import {
  OPERATIONAL_AGGREGATE_TYPES,
  type OperationalAggregateType,
  PUSHED_TABLES,
} from "#src/store/rules/aggregateTypes.ts";
import { toPayload } from "../../rules/payloadFields.ts";
import { createLocalSyncEvent } from "../../rules/syncEvents.ts";
import type { SyncEvent, SyncPayload } from "../../rules/wire.ts";
import { WAS_REJECTED } from "./outboxTable.ts";
import { ROW_IS_WAITING, SYNC_SOURCES } from "./syncSources.ts";
import { buildWorkspaceSnapshotEvent } from "./workspaceSnapshot.ts";

const MAX_ROWS_PER_TABLE = 50;

const TYPES_WITH_WAITING_ROWS = OPERATIONAL_AGGREGATE_TYPES.map(
  (type) =>
    `SELECT '${type}' AS type WHERE EXISTS (SELECT 1 FROM ${PUSHED_TABLES[type]} WHERE ${ROW_IS_WAITING})`,
).join(" UNION ALL ");

/** Since the first instant, and since none at all. */
export const ALL_READ = "";
/**
 * Sorts after every digit, so no ISO time is at or after it.
 */
export const NOTHING_READ = "~";

type CollectOptions = {
  includeWorkspaceSnapshot?: boolean;
  /** Since when the changes of others are here. An older order stays if they may have changed it. */
  readSince?: string;
  /** Collects only these aggregates, however many they are. */
  onlyAggregates?: ReadonlyMap<OperationalAggregateType, string[]>;
};

type RowFilter = { where: string; params: string[] };

/**
 * The `event_` aliases keep the envelope's values apart from payload columns of the same name;
 * `collect` strips them before it builds the payload.
 */
type SourceRow = SyncPayload & {
  event_organization: string;
  event_branch: string | null;
  event_aggregate: string;
  event_time: string;
};

/** Builds one event for each row that waits to be pushed, and stores nothing. */
export async function collectPendingOperationSyncEvents(
  db: SqlHandle,
  { includeWorkspaceSnapshot = true, onlyAggregates, readSince = ALL_READ }: CollectOptions = {},
): Promise<SyncEvent[]> {
  const types = onlyAggregates ?? (await loadTypesWithWaitingRows(db));
  const events: SyncEvent[] = [];
  for (const type of OPERATIONAL_AGGREGATE_TYPES.filter((candidate) => types.has(candidate))) {
    // An empty id array is truthy too, so it does not fall back to the oldest rows. For named
    // aggregates neither the row limit nor `readSince` applies.
    const ids = onlyAggregates?.get(type);
    events.push(...(await collect(db, type, ids ? waitingAmong(type, ids) : oldestWaiting(type, readSince))));
  }
  const snapshot = includeWorkspaceSnapshot ? await buildWorkspaceSnapshotEvent(db) : null;
  return snapshot ? [...events, snapshot] : events;
}

/** One statement spares an idle run a query for each table. */
async function loadTypesWithWaitingRows(db: SqlHandle): Promise<Set<string>> {
  const rows = await db.getAllAsync<{ type: string }>(TYPES_WITH_WAITING_ROWS);
  return new Set(rows.map((row) => row.type));
}

function waitingAmong(type: OperationalAggregateType, ids: string[]): RowFilter {
  return { where: `${SYNC_SOURCES[type].key} ${IN_LIST} AND ${ROW_IS_WAITING}`, params: [sqlList(ids)] };
}

/** Rows that the server keeps rejecting come last, or enough of them would hide every newer row for good. */
function oldestWaiting(type: OperationalAggregateType, readSince: string): RowFilter {
  const { key, orderBy, heldBack = "FALSE" } = SYNC_SOURCES[type];
  // The key needs `root.`, since a bare `id` would mean the outbox row's own. The result is 0 or 1
  // and sorts first: of 60 rows that may go, 55 of them rejected, the limit of 50 takes the 5
  // others and 45 rejected ones.
  const isRejected = `EXISTS (
    SELECT 1 FROM sync_outbox WHERE aggregate_type = '${type}' AND aggregate_id = root.${key} AND ${WAS_REJECTED}
  )`;
  // `reach` binds `readSince` exactly once, so the single parameter fits whether or not `heldBack`
  // reads `since`.
  return {
    where: `rowid IN (
      WITH reach (since) AS (VALUES (?)) SELECT rowid FROM ${PUSHED_TABLES[type]} AS root WHERE ${ROW_IS_WAITING} AND NOT ${heldBack}
      ORDER BY ${isRejected}, ${orderBy}, rowid LIMIT ${MAX_ROWS_PER_TABLE}
    )`,
    params: [readSince],
  };
}

async function collect(
  db: SqlHandle,
  type: OperationalAggregateType,
  filter: RowFilter,
): Promise<SyncEvent[]> {
  const source = SYNC_SOURCES[type];
  const rows = await db.getAllAsync<SourceRow>(
    `SELECT organization_id AS event_organization, ${source.branch} AS event_branch,
            ${source.key} AS event_aggregate, ${source.occurredAt} AS event_time, ${source.columns}
     FROM ${PUSHED_TABLES[type]} WHERE ${filter.where} ORDER BY ${source.orderBy}, rowid`,
    filter.params,
  );
  const selected = rows.map(({ event_organization, event_branch, event_aggregate, event_time, ...columns }) =>
    toPayload(columns),
  );
  // `finish` must keep the number and order of the payloads, because they are matched to their
  // rows by index below.
  const payloads = (await source.finish?.(selected, db)) ?? selected;
  return rows.map((row, index) =>
    createLocalSyncEvent({
      organizationId: row.event_organization,
      branchId: row.event_branch,
      aggregateType: type,
      aggregateId: row.event_aggregate,
      eventType: `${type}.snapshot`,
      eventVersion: 1,
      payload: payloads[index] ?? {},
      occurredAt: source.toEventTime?.(row.event_time) ?? row.event_time,
    }),
  );
}
