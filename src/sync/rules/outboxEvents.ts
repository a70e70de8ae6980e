import type { SyncEvent } from "./wire.ts";

export type SyncOutboxEvent = SyncEvent & {
  id: string;
  status: "pending" | "syncing" | "synced" | "error" | "discarded";
  attempts: number;
  lastError: string | null;
  syncedAt: string | null;
  createdAt: string;
};

/** A failed event, as the operator sees it. */
export type SyncIssueEvent = Pick<
  SyncOutboxEvent,
  "id" | "aggregateType" | "aggregateId" | "eventType" | "attempts" | "lastError" | "createdAt"
>;
