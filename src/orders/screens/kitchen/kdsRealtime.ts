import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { pullMaterializedRecords } from "#src/sync/data/materializedPull.ts";
import { loadSyncSession } from "#src/sync/data/syncSession.ts";

type KdsRealtimeStatus =
  | { status: "online"; restoredRecords: number }
  | { status: "offline"; reason: "missing_session" | "backend_error"; restoredRecords: 0 };

/** Payments tell a dish that was paid for in advance from one that was handed over. */
export const KITCHEN_PULL = { scope: "kds", aggregateTypes: ["order", "kitchen_ticket", "payment"] } as const;

/** Brings in what other devices have changed. Never rejects. */
export async function refreshKdsRealtimeFromBackend(db: LocalDatabase): Promise<KdsRealtimeStatus> {
  const session = await loadSyncSession();
  if (!session) return { status: "offline", reason: "missing_session", restoredRecords: 0 };
  try {
    const restoredRecords = await pullMaterializedRecords(db, session, KITCHEN_PULL);
    return { status: "online", restoredRecords };
  } catch {
    return { status: "offline", reason: "backend_error", restoredRecords: 0 };
  }
}
