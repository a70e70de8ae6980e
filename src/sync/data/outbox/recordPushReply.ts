import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import {
  isOperationalAggregateType,
  type OperationalAggregateType,
  PUSHED_TABLES,
} from "#src/store/rules/aggregateTypes.ts";
import { outboxIds, type SyncOutboxEvent } from "../../rules/outboxEvents.ts";
import { NOT_ACKNOWLEDGED, REGISTER_ALREADY_OPEN, splitByReceipt } from "../../rules/pushReceipts.ts";
import { aggregateKey, isKeyOf } from "../../rules/syncEvents.ts";
import type { SyncEvent, SyncPushReply } from "../../rules/wire.ts";
import { collectPendingOperationSyncEvents } from "./collectEvents.ts";
import {
  discardSupersededEvents,
  loadEventHistories,
  markSyncOutboxEventsRejected,
  markSyncOutboxEventsSynced,
  pruneSyncedOutboxEvents,
} from "./outboxTable.ts";
import { SYNC_SOURCES } from "./syncSources.ts";

const SHIFTS_OF_A_WORKING_DAY = 3;

/** Marks the events and their rows in one transaction. Tells how many events were acknowledged. */
export function recordPushReply(
  db: LocalDatabase,
  batch: SyncOutboxEvent[],
  reply: SyncPushReply,
  acknowledgedAt: string,
): Promise<number> {
  const { acknowledged, registerConflicts, unacknowledged } = splitByReceipt(batch, reply);
  return withLocalTransaction(db, async (tx) => {
    await markSyncOutboxEventsSynced(tx, outboxIds(acknowledged), acknowledgedAt);
    await pruneSyncedOutboxEvents(tx, acknowledgedAt).catch(() => {});
    await markOperationalSyncRowsSynced(tx, acknowledged);
    await markCashShiftSyncConflicts(tx, registerConflicts, REGISTER_ALREADY_OPEN);
    await markSyncOutboxEventsRejected(tx, outboxIds(unacknowledged), "receipt", NOT_ACKNOWLEDGED);
    await discardSupersededEvents(tx);
    return acknowledged.length;
  });
}

/** A row is settled only by its newest event, and only if it has not changed since that event was built. */
async function markOperationalSyncRowsSynced(
  tx: LocalTransaction,
  acknowledged: SyncOutboxEvent[],
): Promise<void> {
  const onlyAggregates = aggregateIdsByType(acknowledged);
  if (onlyAggregates.size === 0) return;
  const histories = await loadEventHistories(tx, acknowledged);
  const currentStates = await collectPendingOperationSyncEvents(tx, {
    includeWorkspaceSnapshot: false,
    onlyAggregates,
  });
  const acknowledgedIds = new Set(outboxIds(acknowledged));
  const settled = currentStates.filter((current) => {
    const newest = histories.get(aggregateKey(current))?.at(-1);
    return newest && acknowledgedIds.has(newest.id) && isKeyOf(newest.idempotencyKey, current);
  });
  await markRowsSynced(tx, settled);
}

export async function markRowsSynced(tx: LocalTransaction, events: SyncEvent[]): Promise<void> {
  for (const [type, ids] of aggregateIdsByType(events)) {
    const rows = `${SYNC_SOURCES[type].key} ${IN_LIST}`;
    await tx.runAsync(`UPDATE ${PUSHED_TABLES[type]} SET sync_status = 'synced' WHERE ${rows}`, sqlList(ids));
  }
}

/** An open shift in `error` blocks its register until somebody closes it, or the server takes it after all. */
async function markCashShiftSyncConflicts(
  tx: LocalTransaction,
  rejected: SyncOutboxEvent[],
  message: string,
): Promise<void> {
  if (rejected.length === 0) return;
  await sendLastClosesAgain(
    tx,
    rejected.filter((event) => event.rejectedBy === null),
  );
  await markSyncOutboxEventsRejected(tx, outboxIds(rejected), "receipt", message);
  await tx.runAsync(
    `UPDATE cash_shifts SET sync_status = 'error' WHERE status = 'open' AND id ${IN_LIST}`,
    sqlList(rejected.map((event) => event.aggregateId)),
  );
}

/**
 * A server restored from a backup of a working day has yet to hear that the shifts of then were closed. Audit events are
 * never pulled, so they tell which ones this device closed: of the others it doesn't know how they were.
 */
async function sendLastClosesAgain(tx: LocalTransaction, newlyRejected: SyncOutboxEvent[]): Promise<void> {
  for (const { aggregateId } of newlyRejected) {
    await tx.runAsync(
      `UPDATE cash_shifts SET sync_status = 'pending' WHERE id IN (
         SELECT id FROM cash_shifts
         WHERE cash_register_id = (SELECT cash_register_id FROM cash_shifts WHERE id = ?) AND EXISTS (
           SELECT 1 FROM audit_events WHERE entity_type = 'cash_shift' AND entity_id = cash_shifts.id
             AND action IN ('cash.shift.closed', 'cash.shift.auto_closed')
         )
         ORDER BY opened_at DESC LIMIT ?
       )`,
      aggregateId,
      SHIFTS_OF_A_WORKING_DAY,
    );
  }
}

function aggregateIdsByType(events: SyncEvent[]): Map<OperationalAggregateType, string[]> {
  const idsByType = new Map<OperationalAggregateType, string[]>();
  for (const { aggregateType, aggregateId } of events) {
    if (!isOperationalAggregateType(aggregateType)) continue;
    idsByType.set(aggregateType, [...(idsByType.get(aggregateType) ?? []), aggregateId]);
  }
  return idsByType;
}
