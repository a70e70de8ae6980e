import { chunk } from "#src/lib/chunk.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { earliestInstant } from "../../rules/pullCursor.ts";
import type { MaterializedRecord } from "../../rules/wire.ts";
import { dropAppliedRecords, isMarkableRecord, writeAppliedRecordMarker } from "./appliedMarkers.ts";
import { applyMaterializedRecord, restoreTypePriority } from "./recordAppliers.ts";
import type { RestoreOutcome } from "./restoreRow.ts";

/** Bounds how long one transaction keeps every screen from the database. */
const RESTORE_BATCH_SIZE = 100;

type RestoreResult = {
  /** The earliest change that was not taken over in full; the pull asks for it again. */
  minSkippedChangedAt: string | null;
};

/**
 * Writes the server's records into the local tables. A record that fails holds up no other.
 * `isObsolete` is asked inside every transaction; once it holds, nothing more is written.
 */
export async function restoreOperationalRecordsFromBackendMaterializedRecords(
  db: LocalDatabase,
  records: MaterializedRecord[] = [],
  isObsolete: () => boolean = () => false,
): Promise<RestoreResult> {
  const unapplied = await dropAppliedRecords(db, records);
  const byPriority = unapplied.toSorted(
    (left, right) => restoreTypePriority(left.aggregateType) - restoreTypePriority(right.aggregateType),
  );
  let minSkippedChangedAt: string | null = null;
  for (const batch of chunk(byPriority, RESTORE_BATCH_SIZE)) {
    await withLocalTransaction(db, async (tx) => {
      if (isObsolete()) return;
      for (const record of batch) {
        const outcome = await restoreWholeOrNothing(tx, record);
        if (outcome === "skipped" && isMarkableRecord(record)) {
          minSkippedChangedAt = earliestInstant(minSkippedChangedAt, record.changedAt);
        }
      }
    });
  }
  return { minSkippedChangedAt };
}

/** Half an order could be charged short and pushed back truncated, so a failing record leaves nothing. */
async function restoreWholeOrNothing(
  tx: LocalTransaction,
  record: MaterializedRecord,
): Promise<RestoreOutcome> {
  await tx.runAsync("SAVEPOINT restored_record");
  try {
    const outcome = await applyMaterializedRecord(tx, record);
    if (outcome === "applied" && isMarkableRecord(record)) await writeAppliedRecordMarker(tx, record);
    return outcome;
  } catch {
    await tx.runAsync("ROLLBACK TO restored_record");
    return "skipped";
  } finally {
    await tx.runAsync("RELEASE restored_record");
  }
}
