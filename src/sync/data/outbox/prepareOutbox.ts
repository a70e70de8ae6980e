import { MINUTE_MS, nowIso } from "#src/lib/dates.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { aggregateKey, asRepeatedEvent, isKeyOf } from "../../rules/syncEvents.ts";
import type { SyncEvent } from "../../rules/wire.ts";
import { loadAppliedRecordMarkers } from "../restore/appliedMarkers.ts";
import { collectPendingOperationSyncEvents } from "./collectEvents.ts";
import {
  enqueueSyncOutboxEvents,
  IS_WAITING,
  loadEventHistories,
  type StoredEvent,
  WAS_REJECTED,
} from "./outboxTable.ts";
import { markRowsSynced } from "./recordPushReply.ts";
import { buildWorkspaceSnapshotEvent } from "./workspaceSnapshot.ts";

const WORKSPACE_SNAPSHOT_MIN_INTERVAL_MS = 5 * MINUTE_MS;
/** Ample, because each old state in another device's backlog may call for the same repair again. */
const MAX_PUSHES_OF_ONE_STATE = 20;
const UTC_INSTANT_GLOB = "[0-9][0-9][0-9][0-9]-[0-9][0-9]-[0-9][0-9]T[0-9][0-9]:[0-9][0-9]:[0-9][0-9]*Z";

const lastSnapshotAt = new WeakMap<LocalDatabase, number>();

/** Stores an event for every waiting row whose state is not on its way yet. Returns the events it built. */
export async function preparePendingOperationSyncEvents(
  db: LocalDatabase,
  now = nowIso(),
  {
    forceWorkspaceSnapshot = false,
    readSince,
  }: { forceWorkspaceSnapshot?: boolean; readSince?: string } = {},
): Promise<SyncEvent[]> {
  const events = await withLocalTransaction(db, async (tx) => {
    await discardMistimedDeliveryEvents(tx);
    await dropOutdatedOrders(tx);
    const collected = await collectPendingOperationSyncEvents(tx, {
      includeWorkspaceSnapshot: false,
      readSince,
    });
    if (collected.length > 0) await queueNewStates(tx, collected, now);
    return collected;
  });
  if (!forceWorkspaceSnapshot && !isSnapshotDue(db, now)) return events;

  const snapshot = await buildWorkspaceSnapshotEvent(db);
  if (!snapshot) return events;
  await withLocalTransaction(db, (tx) => queueSnapshot(tx, snapshot, now));
  lastSnapshotAt.set(db, Date.parse(now));
  return [...events, snapshot];
}

/**
 * An order's event is outdated once the next pull may bring changes to it. That pull is followed by a new one. So is one
 * that was refused, once a colleague's copy holds all that it says. It stays in the history, since the server may hold it.
 */
async function dropOutdatedOrders(tx: LocalTransaction): Promise<void> {
  await tx.runAsync(
    `UPDATE sync_outbox SET status = 'discarded'
     WHERE ${IS_WAITING} AND +aggregate_type = 'order' AND IIF(${WAS_REJECTED}, EXISTS (
       SELECT 1 FROM orders WHERE id = aggregate_id AND sync_status = 'synced'
     ), attempts > 0 OR EXISTS (
       SELECT 1 FROM sync_applied_records applied
       WHERE applied.aggregate_type = 'order' AND applied.aggregate_id = sync_outbox.aggregate_id
     ))`,
  );
}

/** The server refuses such an event for good; the collection that follows builds it with a valid time. */
async function discardMistimedDeliveryEvents(tx: LocalTransaction): Promise<void> {
  await tx.runAsync(
    `UPDATE sync_outbox
     SET status = 'discarded', last_error = 'occurredAt invalido: reemplazado por un snapshot corregido.'
     WHERE ${IS_WAITING} AND aggregate_type = 'delivery_detail' AND occurred_at NOT GLOB ?`,
    UTC_INSTANT_GLOB,
  );
}

async function queueNewStates(tx: LocalTransaction, collected: SyncEvent[], now: string): Promise<void> {
  const histories = await loadEventHistories(tx, collected);
  const pulled = await loadAppliedRecordMarkers(tx, collected);
  const historyOf = (event: SyncEvent) => histories.get(aggregateKey(event)) ?? [];
  const overruled = collected.filter((event) => isOverruled(event, historyOf(event)));
  await markRowsSynced(tx, overruled);
  const toQueue = collected.flatMap((event) => {
    if (overruled.includes(event)) return [];
    const history = historyOf(event);
    const newest = history.at(-1);
    const isWaiting = newest && newest.status !== "synced" && newest.status !== "discarded";
    if (isWaiting && isKeyOf(newest.idempotencyKey, event)) return [];
    const wasStored = history.some((stored) => isKeyOf(stored.idempotencyKey, event));
    // A row that came from the server may be returning to a state for which another device used the key.
    return [wasStored || pulled.has(aggregateKey(event)) ? asRepeatedEvent(event) : event];
  });
  await enqueueSyncOutboxEvents(tx, toQueue, await notBeforeWaitingEvents(tx, now));
}

/** A server may overrule this device by a rule of its own. After so many pushes of one state, the server's stands. */
function isOverruled(event: SyncEvent, history: StoredEvent[]): boolean {
  const repeats = history
    .slice(-MAX_PUSHES_OF_ONE_STATE)
    .filter(({ status, idempotencyKey }) => status === "synced" && isKeyOf(idempotencyKey, event));
  return repeats.length === MAX_PUSHES_OF_ONE_STATE;
}

/** The server keeps only the latest snapshot, so those of a long outage, megabytes each, need not wait. */
async function queueSnapshot(tx: LocalTransaction, snapshot: SyncEvent, now: string): Promise<void> {
  const newest = (await loadEventHistories(tx, [snapshot])).get(aggregateKey(snapshot))?.at(-1);
  if (newest && isKeyOf(newest.idempotencyKey, snapshot)) return;
  await tx.runAsync(`DELETE FROM sync_outbox WHERE ${IS_WAITING} AND aggregate_type = ?`, [
    snapshot.aggregateType,
  ]);
  // Without a history it may be what was sent days ago, and is not to replace what others have sent since.
  const event = newest ? asRepeatedEvent(snapshot) : snapshot;
  await enqueueSyncOutboxEvents(tx, [event], await notBeforeWaitingEvents(tx, now));
}

/** Batches go by creation time, so a clock set back must not put a newer state ahead of an older one. */
async function notBeforeWaitingEvents(db: SqlHandle, now: string): Promise<string> {
  const latest = await selectValue<string>(db, `SELECT MAX(created_at) FROM sync_outbox WHERE ${IS_WAITING}`);
  return latest !== null && latest > now ? latest : now;
}

/** After a while the workspace is sent again; at once if nobody knows when it last was, or the clock was set back. */
function isSnapshotDue(db: LocalDatabase, now: string): boolean {
  const age = Date.parse(now) - (lastSnapshotAt.get(db) ?? Number.NaN);
  return !(age >= 0 && age < WORKSPACE_SNAPSHOT_MIN_INTERVAL_MS);
}
