import { nowIso } from "#src/lib/dates.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { IN_LIST, insertRow, sqlList, updateByIds } from "#src/store/database/sql.ts";
import { readText } from "../../rules/payloadFields.ts";
import {
  type ColumnReaders,
  orOccurredAt,
  type RowValues,
  readColumns,
  required,
  requiredText,
} from "../../rules/restore/columnReaders.ts";
import type { MaterializedRecord } from "../../rules/wire.ts";
import { identifiedPayload, ORGANIZATION_ROW_COLUMNS, type RestoreOutcome } from "./restoreRow.ts";

const CREDENTIAL_COLUMNS: ColumnReaders = {
  ...ORGANIZATION_ROW_COLUMNS,
  user_id: requiredText,
  email: requiredText,
  pin_hash: requiredText,
  pin_salt: requiredText,
  created_at: required(orOccurredAt),
  must_change: (value) => Number(value === true),
};

/** A user holds at most one credential afterwards; a malformed record leaves the present one in place. */
export async function restoreUserCredentialRecord(
  tx: LocalTransaction,
  record: MaterializedRecord,
): Promise<RestoreOutcome> {
  const { organizationId, userId } = holderOf(record);
  const credential = readCredential(record);
  if (!userId || !organizationId || (!credential && !isRevocation(record))) return "skipped";

  await tx.runAsync("DELETE FROM local_auth_credentials WHERE organization_id = ? AND user_id = ?", [
    organizationId,
    userId,
  ]);
  if (credential) await insertRow(tx, "local_auth_credentials", { ...credential, ...confirmed() }, "replace");
  return "applied";
}

/**
 * Every sync run pulls every credential, and hardly ever has one changed. This confirms, all at once, those
 * that are stored exactly as they came, and gives their records, which then need no restoring.
 */
export async function confirmUnchangedCredentials(
  tx: LocalTransaction,
  records: MaterializedRecord[],
): Promise<MaterializedRecord[]> {
  const credentials = records.filter(({ aggregateType }) => aggregateType === "user_credential");
  if (credentials.length === 0) return [];
  const recordsByUser = Map.groupBy(credentials, (record) => holderOf(record).userId);
  const rows = await tx.getAllAsync<RowValues>(
    `SELECT * FROM local_auth_credentials WHERE user_id ${IN_LIST}`,
    sqlList(recordsByUser.keys()),
  );
  const storedByUser = Map.groupBy(rows, (row) => readText(row.user_id));

  const unchanged = [...recordsByUser].flatMap(([userId, ofUser]) =>
    isStoredAlready(ofUser, storedByUser.get(userId) ?? []) ? ofUser : [],
  );
  const ids = unchanged.map((record) => readText(identifiedPayload(record).id));
  if (ids.length > 0) await updateByIds(tx, "local_auth_credentials", ids, confirmed());
  return unchanged;
}

/** Only for a user with one record and one row: among several, the order of restoring decides. */
function isStoredAlready([record, ...moreRecords]: MaterializedRecord[], [row, ...moreRows]: RowValues[]) {
  if (!record || !row || moreRecords.length > 0 || moreRows.length > 0) return false;
  const credential = readCredential(record);
  return credential !== null && Object.entries(credential).every(([column, value]) => row[column] === value);
}

/** Every pull confirms a credential anew, which is what keeps it usable offline. */
function confirmed() {
  return { synced_at: nowIso() };
}

/** Null for a revocation and for a malformed record. */
function readCredential(record: MaterializedRecord): RowValues | null {
  if (isRevocation(record)) return null;
  const { organizationId, userId } = holderOf(record);
  const email = readText(record.payload.email) || `op:${userId}`;
  const source = { ...identifiedPayload(record), organizationId, email };
  return readColumns(CREDENTIAL_COLUMNS, source, record)?.values ?? null;
}

function holderOf({ payload, organizationId }: MaterializedRecord) {
  return {
    organizationId: readText(payload.organizationId, organizationId),
    userId: readText(payload.userId),
  };
}

function isRevocation({ payload }: MaterializedRecord): boolean {
  return payload.revoked === true;
}
