/*
 * Takes the events that one device pushed and answers each with a receipt, in the order they came.
 * A well-formed event is first matched against the keys already receipted, then checked for a
 * shift conflict, and only then stored, as a snapshot or through `materialize`. These steps share
 * one reply, which they fill as they go. Accepted keys stay in `receiptIds`, which is how a retry
 * is recognised.
 */
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { isOperationalAggregateType } from "#src/store/rules/aggregateTypes.ts";
import type { SyncPushEvent, SyncPushReply } from "#src/sync/rules/wire.ts";
import { isJsonObject } from "../http/input.ts";
import { materialize, type Push } from "./materialize.ts";
import { findShiftConflict, settleShiftConflict } from "./shiftConflicts.ts";
import { receiveSnapshot } from "./snapshot.ts";

/** A bad event gets its own receipt. Refusing the batch would stop that device's sync for good. */
export function pushEvents(push: Push, events: unknown[]): SyncPushReply {
  const reply: SyncPushReply = { events: [], conflicts: [], accepted: 0, duplicates: 0 };
  for (const event of events) {
    if (isPushEvent(event)) receiveEvent(push, event, reply);
    else
      reply.events.push({
        id: createLocalId("event"),
        idempotencyKey: claimedKey(event),
        status: "rejected",
      });
  }
  if (events.length > 0) push.organization.sync.lastEventReceivedAt = nowIso();
  return reply;
}

function receiveEvent(push: Push, event: SyncPushEvent, reply: SyncPushReply): void {
  const { organization, deviceId } = push;
  const { idempotencyKey } = event;
  const isSnapshot = event.aggregateType === "workspace_snapshot";
  const status = isSnapshot ? "received" : "applied";

  const firstReceiptId = organization.sync.receiptIds[idempotencyKey];
  if (firstReceiptId) {
    reply.events.push({ id: firstReceiptId, idempotencyKey, status });
    reply.duplicates += 1;
    return;
  }

  const id = createLocalId("event");
  const conflict = findShiftConflict(organization, event, id);
  if (conflict) {
    // No key is kept for a conflict, so pushing the event again checks it afresh.
    reply.events.push({ id, idempotencyKey, status: "conflict" });
    // A copy, because a later event of this batch may settle the stored conflict.
    reply.conflicts.push({ ...conflict });
    return;
  }

  if (isSnapshot) receiveSnapshot(organization, deviceId, event, id);
  else materialize(push, event);
  settleShiftConflict(organization, event);
  // Kept only after the event is stored: had that thrown, a retry would still be taken as new.
  organization.sync.receiptIds[idempotencyKey] = id;
  reply.events.push({ id, idempotencyKey, status });
  reply.accepted += 1;
}

/** Only what devices write is taken: nobody pushes an employee, a PIN or a price. */
function isPushEvent(event: unknown): event is SyncPushEvent {
  if (!isJsonObject(event)) return false;
  const { aggregateType: type, aggregateId, idempotencyKey, occurredAt, branchId, payload } = event;
  // `branchId` may be null but not absent, while the other ids and the date must be strings with
  // something in them.
  return (
    typeof type === "string" &&
    (type === "workspace_snapshot" || isOperationalAggregateType(type)) &&
    [aggregateId, idempotencyKey, occurredAt].every((value) => typeof value === "string" && value !== "") &&
    (branchId === null || typeof branchId === "string") &&
    isJsonObject(payload)
  );
}

function claimedKey(event: unknown): string {
  return isJsonObject(event) && typeof event.idempotencyKey === "string" ? event.idempotencyKey : "";
}
