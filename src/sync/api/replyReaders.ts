/*
 * Turns the parsed JSON of sync replies, whose shape is unknown, into the types of `wire.ts`.
 * Small readers for single members are combined into readers for records, and these are used again
 * inside lists, pages and the push reply. The same conflict reader thus serves a single conflict,
 * a list of them and those that come with a push.
 */
import * as read from "#src/lib/readers.ts";
import { readNumber } from "../rules/payloadFields.ts";
import type {
  MaterializedRecordsPage,
  RemoteSyncStatus,
  SyncConflict,
  SyncPushReply,
  SyncWorkspaceSnapshot,
} from "../rules/wire.ts";

// Missing or odd members never fail a reply: each has a default.

const count = (value: unknown) => readNumber(value, 0);

export const readRemoteStatus: (body: unknown) => RemoteSyncStatus = read.lenientRecord({
  organizationId: read.textOrEmpty,
  openConflictCount: count,
  lastEventReceivedAt: read.textOrNull,
});

/**
 * A status other than the two listed reads as "open", so a conflict marked "odd" still shows as
 * unsettled.
 */
export const readConflict: (body: unknown) => SyncConflict = read.lenientRecord({
  id: read.textOrEmpty,
  organizationId: read.textOrEmpty,
  branchId: read.textOrNull,
  syncEventId: read.textOrNull,
  aggregateType: read.textOrEmpty,
  aggregateId: read.textOrEmpty,
  reason: read.textOrEmpty,
  status: read.oneOfOr(["resolved", "ignored"], "open"),
  payload: read.recordOrEmpty,
  createdAt: read.textOrEmpty,
  resolvedAt: read.textOrNull,
});

/** The list itself, or an object that holds it under `conflicts`. */
export function readConflicts(body: unknown): SyncConflict[] {
  const list = read.isRecord(body) ? body.conflicts : body;
  // Anything that is not an array, such as an object without `conflicts`, gives an empty list.
  return Array.isArray(list) ? list.map(readConflict) : [];
}

const workspaceSnapshot = read.lenientRecord({
  id: read.textOrEmpty,
  organizationId: read.textOrEmpty,
  receivedAt: read.textOrEmpty,
  occurredAt: read.textOrEmpty,
  payload: read.recordOrEmpty,
});

export function readWorkspaceSnapshot(body: unknown): SyncWorkspaceSnapshot | null {
  // A body that is no record becomes an empty one, so that taking `snapshot` out of it can't
  // throw.
  const { snapshot } = read.recordOrEmpty(body);
  // No snapshot gives null, while an empty object gives a snapshot full of defaults.
  return snapshot ? workspaceSnapshot(snapshot) : null;
}

const materializedRecord = read.lenientRecord({
  organizationId: read.textOrEmpty,
  branchId: read.textOrNull,
  aggregateType: read.textOrEmpty,
  aggregateId: read.textOrEmpty,
  lastSyncEventId: read.textOrEmpty,
  eventType: read.textOrEmpty,
  // A missing version counts as 1, not as 0 like the counters.
  eventVersion: (value: unknown) => readNumber(value, 1),
  payload: read.recordOrEmpty,
  occurredAt: read.textOrEmpty,
  updatedAt: read.textOrEmpty,
  changedAt: read.textOr(undefined),
});

/**
 * `readAt` and `hasMore` stay undefined when the reply lacks them, so a caller can tell "not said"
 * from false.
 */
export const readRecordsPage: (body: unknown) => MaterializedRecordsPage = read.lenientRecord({
  records: read.list(materializedRecord),
  readAt: read.textOr(undefined),
  hasMore: read.booleanOr(undefined),
  nextAfter: read.textOrNull,
});

const receipt = read.lenientRecord({
  id: read.textOrEmpty,
  idempotencyKey: read.textOrEmpty,
  status: read.textOrEmpty,
});

/** The one exception: a reply without receipts says nothing of the batch, and must not pass for a rejection. */
export const pushReply: read.Reader<SyncPushReply> = read.record({
  events: read.requiredList(receipt),
  conflicts: read.list(readConflict),
  accepted: count,
  duplicates: count,
});
