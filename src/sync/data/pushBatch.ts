import { errorMessage } from "#src/lib/errorMessage.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { postSyncEvents, type SyncCaller } from "../api/syncApi.ts";
import { outboxIds, type SyncOutboxEvent } from "../rules/outboxEvents.ts";
import { PUSH_FAILED } from "../rules/pushReceipts.ts";
import {
  loadRefusedEvent,
  markSyncOutboxEventsError,
  markSyncOutboxEventsRejected,
  markSyncOutboxEventsSyncing,
} from "./outbox/outboxTable.ts";
import { recordPushReply } from "./outbox/recordPushReply.ts";
import { announceSyncChange } from "./syncStall.ts";

export type BatchResult =
  | { status: "synced"; syncedEvents: number; accepted: number; duplicates: number; conflicts: number }
  | { status: "error"; error: string };

/** With these the server objects to what a request holds, so the same request would fare no better later. */
const CONTENT_REFUSALS = [400, 413, 422];
const MAX_RETRIES_PER_PUSH = 50;

/** Settles every event of the batch, as sent or as failed, and then tells the screens that show their status. */
export function pushBatch(
  db: LocalDatabase,
  session: SyncCaller,
  batch: SyncOutboxEvent[],
  now = () => new Date(),
): Promise<BatchResult> {
  return sendInParts(db, session, batch, now).finally(announceSyncChange);
}

/**
 * A request refused for its content is sent again in halves, in order, until the events to blame stand
 * alone. Those are marked as rejected, and the rest go. When nothing goes, the server itself may be at fault.
 */
async function sendInParts(
  db: LocalDatabase,
  session: SyncCaller,
  batch: SyncOutboxEvent[],
  now: () => Date,
): Promise<BatchResult> {
  await markSyncOutboxEventsSyncing(db, outboxIds(batch));
  const totals = { syncedEvents: 0, accepted: 0, duplicates: 0, conflicts: 0 };
  const parts = batch.length > 0 ? [batch] : [];
  let wasAnswered = false;
  let refusal = "";
  for (let part = parts.shift(); part; part = parts.shift()) {
    try {
      const reply = await postSyncEvents(session, part);
      wasAnswered = true;
      totals.syncedEvents += await recordPushReply(db, part, reply, now().toISOString());
      totals.accepted += reply.accepted;
      totals.duplicates += reply.duplicates;
      totals.conflicts += reply.conflicts.length;
    } catch (failure) {
      const error = errorMessage(failure, "") || PUSH_FAILED;
      if (!(failure instanceof BackendApiError && CONTENT_REFUSALS.includes(failure.status))) {
        await markSyncOutboxEventsError(db, outboxIds([part, ...parts].flat()), error);
        return { status: "error", error };
      }
      refusal = error;
      const half = Math.floor(part.length / 2);
      if (half > 0) parts.unshift(part.slice(0, half), part.slice(half));
      else await markSyncOutboxEventsRejected(db, outboxIds(part), "request", error);
    }
  }
  return refusal && !wasAnswered ? { status: "error", error: refusal } : { status: "synced", ...totals };
}

/**
 * The fault may have been the server's, so refused events are offered again: each alone, where it can
 * spoil no batch, and only for as long as they are taken. Orders wait for a pull, or they would undo what it brings.
 */
export async function retryRefusedEvents(
  db: LocalDatabase,
  session: SyncCaller,
  now: () => Date,
  readSince: string,
) {
  for (let retries = 0; retries < MAX_RETRIES_PER_PUSH; retries += 1) {
    const event = await loadRefusedEvent(db, readSince);
    if (!event) return;
    const result = await pushBatch(db, session, [event], now);
    if (result.status === "error" || result.syncedEvents === 0) return;
  }
}
