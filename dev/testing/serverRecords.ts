import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { restoreOperationalRecordsFromBackendMaterializedRecords } from "#src/sync/data/restore/restoreRecords.ts";
import type { MaterializedRecord, SyncPayload } from "#src/sync/rules/wire.ts";
import { TEST_SCOPE } from "./testRestaurant.ts";

export const OCCURRED_AT = "2026-03-11T19:00:00.000Z";
export const CHANGED_AT = "2026-03-11T19:05:00.000Z";

let changes = 0;

/** A record of the test restaurant, in a version that no device has applied yet. */
export function serverRecord(
  aggregateType: string,
  aggregateId: string,
  payload: SyncPayload,
  envelope: Partial<MaterializedRecord> = {},
): MaterializedRecord {
  changes += 1;
  return {
    ...TEST_SCOPE,
    aggregateType,
    aggregateId,
    payload,
    lastSyncEventId: `change_${changes}`,
    eventType: `${aggregateType}.snapshot`,
    eventVersion: 1,
    occurredAt: OCCURRED_AT,
    updatedAt: CHANGED_AT,
    changedAt: CHANGED_AT,
    ...envelope,
  };
}

/** "skipped" when any of the records was not taken over in full. */
export async function restore(db: LocalDatabase, ...records: MaterializedRecord[]) {
  const { minSkippedChangedAt } = await restoreOperationalRecordsFromBackendMaterializedRecords(db, records);
  return minSkippedChangedAt === null ? "applied" : "skipped";
}
