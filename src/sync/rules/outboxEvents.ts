import type { SyncEvent } from "./wire.ts";

export type SyncOutboxEvent = SyncEvent & {
  id: string;
  status: "pending" | "syncing" | "synced" | "error" | "discarded";
  attempts: number;
  lastError: string | null;
  rejectedBy: Rejection | null;
  syncedAt: string | null;
  createdAt: string;
};

/** How the server turned an event down: with its own receipt, or by refusing any request that holds it. */
export type Rejection = "receipt" | "request";

export function outboxIds(events: SyncOutboxEvent[]): string[] {
  return events.map((event) => event.id);
}

/** A failed event, as the operator sees it. */
export type SyncIssueEvent = Pick<
  SyncOutboxEvent,
  "id" | "aggregateType" | "aggregateId" | "eventType" | "attempts" | "lastError" | "createdAt"
>;
