import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { giveWayToOtherOperations, isAnotherOperationWaiting } from "#src/store/database/queue.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { announceAccessNews } from "#src/store/session/accessNews.ts";
import { earliestInstant } from "../../rules/pullCursor.ts";
import type { MaterializedRecord } from "../../rules/wire.ts";
import { dropAppliedRecords, isMarkableRecord, writeAppliedRecordMarkers } from "./appliedMarkers.ts";
import { confirmUnchangedCredentials } from "./credentials.ts";
import { applyMaterializedRecord, restoreTypePriority } from "./recordAppliers.ts";
import type { RestoreOutcome } from "./restoreRow.ts";

/** The most records that one transaction takes. */
const RESTORE_BATCH_SIZE = 100;

const ACCESS_TYPES = ["user", "user_credential", "device"];

/** `changed` leaves out the credentials that were only confirmed. */
type BatchResult = { taken: number; skipped: MaterializedRecord[]; changed: MaterializedRecord[] };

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
  // The bill that received another's dishes comes before that one, which no longer lists them.
  const rankOf = ({ aggregateType, payload }: MaterializedRecord) =>
    restoreTypePriority(aggregateType) + (payload.mergedIntoOrderId ? 0.5 : 0);
  const byPriority = unapplied.toSorted((left, right) => rankOf(left) - rankOf(right));
  let minSkippedChangedAt: string | null = null;
  for (let done = 0; done < byPriority.length && !isObsolete(); ) {
    await giveWayToOtherOperations();
    const batch = byPriority.slice(done, done + RESTORE_BATCH_SIZE);
    const { taken, skipped, changed } = await withLocalTransaction(db, async (tx) =>
      isObsolete() ? { taken: 0, skipped: [], changed: [] } : restoreBatch(tx, batch),
    );
    done += taken;
    const ofAccess = changed.filter(({ aggregateType }) => ACCESS_TYPES.includes(aggregateType));
    if (ofAccess.length > 0) announceAccessNews({ kind: "records", records: ofAccess });
    for (const record of skipped.filter(isMarkableRecord)) {
      minSkippedChangedAt = earliestInstant(minSkippedChangedAt, record.changedAt);
    }
  }
  return { minSkippedChangedAt };
}

/** Stops early, after a whole record, as soon as a screen waits for the database. */
async function restoreBatch(tx: LocalTransaction, batch: MaterializedRecord[]): Promise<BatchResult> {
  const byOutcome: Record<RestoreOutcome, MaterializedRecord[]> = { applied: [], skipped: [] };
  const confirmed = new Set(await confirmUnchangedCredentials(tx, batch).catch(() => []));
  for (const record of batch) {
    if (confirmed.has(record)) {
      byOutcome.applied.push(record);
      continue;
    }
    byOutcome[await restoreWholeOrNothing(tx, record)].push(record);
    if (isAnotherOperationWaiting()) break;
  }
  const { applied, skipped } = byOutcome;
  const taken = applied.length + skipped.length;
  const changed = applied.filter((record) => !confirmed.has(record));
  try {
    await writeAppliedRecordMarkers(tx, applied.filter(isMarkableRecord));
    return { taken, skipped, changed };
  } catch {
    return { taken, skipped: [...skipped, ...applied], changed };
  }
}

/**
 * Half an order could be charged short and pushed back truncated, so a failing record leaves nothing.
 * Most records of a replay write nothing and so need no savepoint; the commit releases those that were set.
 */
async function restoreWholeOrNothing(
  tx: LocalTransaction,
  record: MaterializedRecord,
): Promise<RestoreOutcome> {
  let hasSavepoint = false;
  const runAsync: LocalTransaction["runAsync"] = async (sql, ...params) => {
    if (!hasSavepoint) await tx.runAsync("SAVEPOINT restored_record");
    hasSavepoint = true;
    return tx.runAsync(sql, ...params);
  };
  try {
    return await applyMaterializedRecord({ ...tx, runAsync }, record);
  } catch {
    if (hasSavepoint) await tx.runAsync("ROLLBACK TO restored_record");
    return "skipped";
  }
}
