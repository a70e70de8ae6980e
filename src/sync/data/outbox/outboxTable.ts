import { DAY_MS, nowIso } from "#src/lib/dates.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { IN_LIST, insertRows, selectValue, sqlList, updateByIds } from "#src/store/database/sql.ts";
import type { Rejection, SyncOutboxEvent } from "../../rules/outboxEvents.ts";
import { parseObject, toPayload } from "../../rules/payloadFields.ts";
import { aggregateKey } from "../../rules/syncEvents.ts";
import type { SyncEvent, SyncPayload } from "../../rules/wire.ts";

// `rowid` is the order in which events were stored, and so the order of an aggregate's states.

const DEFAULT_BATCH_SIZE = 50;
const SYNCED_OUTBOX_RETENTION_DAYS = 3;

export const IS_WAITING = "status IN ('pending', 'error')";

/** Holds for an event that the server turned down. */
export const WAS_REJECTED = "(status = 'error' AND rejected_by NOTNULL)";

/** Such an event spoils the batch, or is an order that a colleague may have changed since. */
const TRAVELS_ALONE = "(rejected_by IS 'request' OR (rejected_by NOTNULL AND aggregate_type = 'order'))";
/** An order's newest state alone, and only when all changes since it was opened are here. */
const MAY_LEAVE = `(aggregate_type <> 'order' OR (
  EXISTS (SELECT 1 FROM orders WHERE id = aggregate_id AND +opened_at >= ?) AND NOT EXISTS (
    SELECT 1 FROM sync_outbox AS newer
    WHERE newer.aggregate_type = 'order' AND newer.aggregate_id = sync_outbox.aggregate_id
      AND newer.rowid > sync_outbox.rowid AND newer.status <> 'discarded'
  )
))`;
const IS_SNAPSHOT = "(aggregate_type = 'workspace_snapshot')";

export type StoredEvent = Pick<
  SyncOutboxEvent,
  "id" | "aggregateType" | "aggregateId" | "idempotencyKey" | "status"
>;

/** An event whose key is already stored, in whatever status, is skipped. */
export async function enqueueSyncOutboxEvents(
  db: SqlHandle,
  events: SyncEvent[],
  createdAt = nowIso(),
): Promise<void> {
  const rows = events.map((event) => ({
    id: `outbox:${event.idempotencyKey}`,
    organization_id: event.organizationId,
    branch_id: event.branchId,
    aggregate_type: event.aggregateType,
    aggregate_id: event.aggregateId,
    event_type: event.eventType,
    event_version: event.eventVersion,
    payload_json: JSON.stringify(event.payload),
    occurred_at: event.occurredAt,
    idempotency_key: event.idempotencyKey,
    status: "pending",
    attempts: 0,
    created_at: createdAt,
  }));
  await insertRows(db, "sync_outbox", rows, "ignore");
}

/**
 * The next batch, oldest first. Rejected events take only the places that the others leave free:
 * a batch full of them would keep everything newer from ever leaving. After a pull the newest go first: what
 * was just built on it, which the next pull may outdate.
 */
export function loadPendingSyncOutboxEvents(
  db: SqlHandle,
  limit = DEFAULT_BATCH_SIZE,
  { newestFirst = false } = {},
): Promise<SyncOutboxEvent[]> {
  const order = `${WAS_REJECTED}, created_at ${newestFirst ? "DESC" : "ASC"}, rowid`;
  return loadEvents(
    db,
    `${IS_WAITING} AND NOT ${IS_SNAPSHOT} AND NOT ${TRAVELS_ALONE} ORDER BY ${order} LIMIT ?`,
    limit,
  );
}

/** Of the events that may travel only alone, the least tried, so that each gets its turn. */
export async function loadRefusedEvent(
  db: SqlHandle,
  readSince: string,
): Promise<SyncOutboxEvent | undefined> {
  const refused = `${IS_WAITING} AND NOT ${IS_SNAPSHOT} AND ${TRAVELS_ALONE} AND ${MAY_LEAVE}`;
  return (await loadEvents(db, `${refused} ORDER BY attempts, rowid LIMIT 1`, readSince))[0];
}

/** The newest waiting snapshot; none while a sale has yet to be tried. */
export async function loadSnapshotToSend(db: SqlHandle): Promise<SyncOutboxEvent | undefined> {
  const salesWait = `EXISTS (SELECT 1 FROM sync_outbox WHERE status = 'pending' AND NOT ${IS_SNAPSHOT})`;
  return (
    await loadEvents(db, `${IS_WAITING} AND ${IS_SNAPSHOT} AND NOT ${salesWait} ORDER BY rowid DESC LIMIT 1`)
  )[0];
}

async function loadEvents(db: SqlHandle, selection: string, ...params: (number | string)[]) {
  const rows = await db.getAllAsync<Record<string, unknown>>(
    `SELECT * FROM sync_outbox WHERE rowid IN (SELECT rowid FROM sync_outbox WHERE ${selection})
     ORDER BY created_at, rowid`,
    params,
  );
  return rows.map(
    ({ payload_json, ...row }) =>
      ({ ...toPayload(row), payload: parseObject(payload_json) }) as SyncOutboxEvent,
  );
}

/** The stored events of the given events' aggregates, oldest first, under their `aggregateKey`. */
export async function loadEventHistories(
  db: SqlHandle,
  events: SyncEvent[],
): Promise<Map<string, StoredEvent[]>> {
  const rows = await db.getAllAsync<StoredEvent>(
    `SELECT id, aggregate_type AS aggregateType, aggregate_id AS aggregateId,
            idempotency_key AS idempotencyKey, status
     FROM sync_outbox WHERE aggregate_type ${IN_LIST} AND aggregate_id ${IN_LIST} ORDER BY rowid`,
    [
      sqlList(new Set(events.map((event) => event.aggregateType))),
      sqlList(events.map((event) => event.aggregateId)),
    ],
  );
  return Map.groupBy(rows, aggregateKey);
}

/** The order as this device last sent it, unless the server had taken it before that instant. */
export async function loadLastPushedOrder(
  db: SqlHandle,
  orderId: string,
  since: string,
): Promise<SyncPayload | null> {
  const payload = await selectValue<string>(
    db,
    `SELECT IIF(status = 'synced' AND synced_at < ?, NULL, payload_json) FROM sync_outbox
     WHERE aggregate_type = 'order' AND aggregate_id = ? AND attempts > 0 ORDER BY rowid DESC LIMIT 1`,
    since,
    orderId,
  );
  return payload === null ? null : parseObject(payload);
}

/** The lines of an order that this device had not sent before that instant. */
export async function loadLinesFirstPushed(
  db: SqlHandle,
  orderId: string,
  since: string,
): Promise<unknown[]> {
  const rows = await db.getAllAsync<{ id: unknown }>(
    `SELECT line.value ->> 'id' AS id FROM sync_outbox, json_each(payload_json, '$.lines') AS line
     WHERE aggregate_type = 'order' AND aggregate_id = ? AND sync_outbox.status = 'synced'
     GROUP BY 1 HAVING MIN(synced_at) >= ?`,
    [orderId, since],
  );
  return rows.map(({ id }) => id);
}

/** The `aggregateKey` of every event that was sent and got no answer, so that the server may hold it. */
export async function loadUnansweredAggregates(db: SqlHandle): Promise<Set<string>> {
  const rows = await db.getAllAsync<Pick<StoredEvent, "aggregateType" | "aggregateId">>(
    `SELECT aggregate_type AS aggregateType, aggregate_id AS aggregateId FROM sync_outbox
     WHERE status IN ('pending', 'syncing', 'error') AND attempts > 0 AND NOT ${WAS_REJECTED}`,
  );
  return new Set(rows.map(aggregateKey));
}

/** Takes back the batch of a push that the page did not live to finish. */
export async function resetStuckSyncingOutboxEvents(db: SqlHandle): Promise<void> {
  await db.runAsync("UPDATE sync_outbox SET status = 'pending' WHERE status = 'syncing'");
}

export async function markSyncOutboxEventsSyncing(db: SqlHandle, ids: string[]): Promise<void> {
  if (ids.length === 0) return;
  await db.runAsync(
    `UPDATE sync_outbox SET status = 'syncing', attempts = attempts + 1 WHERE id ${IN_LIST}`,
    sqlList(ids),
  );
}

export async function markSyncOutboxEventsSynced(
  db: SqlHandle,
  ids: string[],
  syncedAt: string,
): Promise<void> {
  if (ids.length === 0) return;
  await updateByIds(db, "sync_outbox", ids, { status: "synced", synced_at: syncedAt, last_error: null });
}

export async function markSyncOutboxEventsError(
  db: SqlHandle,
  ids: string[],
  message: string,
): Promise<void> {
  if (ids.length === 0) return;
  await updateByIds(db, "sync_outbox", ids, { status: "error", last_error: message });
}

/** The mark outlasts later failures of the connection, which say nothing of the event. */
export async function markSyncOutboxEventsRejected(
  db: SqlHandle,
  ids: string[],
  rejectedBy: Rejection,
  message: string,
): Promise<void> {
  if (ids.length === 0) return;
  await updateByIds(db, "sync_outbox", ids, {
    status: "error",
    last_error: message,
    rejected_by: rejectedBy,
  });
}

/** The acknowledged snapshot alone is needed, to tell that an unchanged workspace has been sent. */
export async function deleteOlderSnapshots(db: SqlHandle, acknowledgedId: string): Promise<void> {
  await db.runAsync(
    `DELETE FROM sync_outbox WHERE ${IS_SNAPSHOT} AND id <> ? AND +status IN ('synced', 'discarded')`,
    acknowledgedId,
  );
}

/** Sent after a newer state was acknowledged, an old event would undo it: reopen a closed shift, say. */
export async function discardSupersededEvents(db: SqlHandle): Promise<void> {
  await db.runAsync(
    `UPDATE sync_outbox SET status = 'discarded'
     WHERE ${IS_WAITING} AND EXISTS (
       SELECT 1 FROM sync_outbox AS newer
       WHERE newer.aggregate_type = sync_outbox.aggregate_type AND newer.aggregate_id = sync_outbox.aggregate_id
         AND newer.rowid > sync_outbox.rowid AND newer.status = 'synced'
     )`,
  );
}

export async function pruneSyncedOutboxEvents(db: SqlHandle, now = nowIso()): Promise<void> {
  const cutoff = new Date(Date.parse(now) - SYNCED_OUTBOX_RETENTION_DAYS * DAY_MS).toISOString();
  await db.runAsync(
    `DELETE FROM sync_outbox
     WHERE (status = 'synced' AND synced_at < ?) OR (status = 'synced' AND synced_at IS NULL AND created_at < ?)`,
    [cutoff, cutoff],
  );
}
