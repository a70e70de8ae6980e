import type { SyncAggregateType } from "#src/store/rules/aggregateTypes.ts";

export type SyncPayload = Record<string, unknown>;

/** One change on its way to the server: the whole current state of one aggregate, never a difference. */
export type SyncEvent = {
  organizationId: string;
  branchId: string | null;
  aggregateType: SyncAggregateType;
  aggregateId: string;
  eventType: string;
  eventVersion: number;
  payload: SyncPayload;
  occurredAt: string;
  idempotencyKey: string;
};

/** The server takes the organization from the session. */
export type SyncPushEvent = Omit<SyncEvent, "organizationId">;

export type SyncPushRequest = { events: SyncPushEvent[] };

type SyncReceipt = {
  /** The server's id of the event. */
  id: string;
  idempotencyKey: string;
  /** `applied` and `received` acknowledge the event; `conflict` and anything else do not. */
  status: string;
};

export type SyncConflictResolution = "resolved" | "ignored";

export type SyncConflict = {
  id: string;
  organizationId: string;
  branchId: string | null;
  /** The id of the receipt that raised it. */
  syncEventId: string | null;
  aggregateType: string;
  aggregateId: string;
  reason: string;
  status: "open" | SyncConflictResolution;
  payload: SyncPayload;
  createdAt: string;
  resolvedAt: string | null;
};

export type SyncPushReply = {
  events: SyncReceipt[];
  conflicts: SyncConflict[];
  accepted: number;
  duplicates: number;
};

export type RemoteSyncStatus = {
  organizationId: string;
  openConflictCount: number;
  lastEventReceivedAt: string | null;
};

export type SyncWorkspaceSnapshot = {
  id: string;
  organizationId: string;
  receivedAt: string;
  occurredAt: string;
  payload: SyncPayload;
};

/** The server's latest state of one aggregate. */
export type MaterializedRecord = {
  organizationId: string;
  branchId: string | null;
  aggregateType: string;
  aggregateId: string;
  lastSyncEventId: string;
  eventType: string;
  eventVersion: number;
  payload: SyncPayload;
  occurredAt: string;
  updatedAt: string;
  /** When the server stored the change; what a pull's `since` is compared with. */
  changedAt?: string;
  /** How long before the answer that was, in milliseconds: for this device to tell, and not on the wire. */
  age?: number;
};

export type MaterializedRecordsPage = {
  records: MaterializedRecord[];
  readAt?: string;
  hasMore?: boolean;
  nextAfter: string | null;
};

export type TableLayoutUpdate = {
  tableId: string;
  layoutX: number;
  layoutY: number;
  shape: "rect" | "round" | null;
};

export type BackendSyncOverview =
  | { status: "skipped"; reason: "missing_session" }
  | {
      status: "ready";
      remoteStatus: RemoteSyncStatus;
      conflicts: SyncConflict[];
      snapshot: SyncWorkspaceSnapshot | null;
      materializedRecords: MaterializedRecord[];
    };
