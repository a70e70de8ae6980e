/*
 * Maps local_auth_credentials rows to credential records and back. Reading takes one row, the
 * oldest. The writers all end in writeAuthCredentials, which needs a transaction:
 * upsertLocalAuthCredentials opens one, while the other two work inside their caller's.
 */
import type { LocalDatabase, LocalTransaction, SqlHandle } from "../database/localDatabase.ts";
import { insertRows } from "../database/sql.ts";
import { withLocalTransaction } from "../database/transactions.ts";
import type { LocalAuthCredential } from "../rules/credentialRecord.ts";

export interface AuthCredentialRow {
  id: string;
  organization_id: string;
  user_id: string;
  email: string;
  pin_hash: string;
  pin_salt: string;
  created_at: string;
  synced_at: string | null;
  must_change: number | null;
}

/**
 * A null synced_at becomes an empty string, and must_change is true only for 1, so null reads as
 * false.
 */
export function mapAuthCredentialRow(row: AuthCredentialRow): LocalAuthCredential {
  return {
    id: row.id,
    organizationId: row.organization_id,
    userId: row.user_id,
    email: row.email,
    pinHash: row.pin_hash,
    pinSalt: row.pin_salt,
    createdAt: row.created_at,
    syncedAt: row.synced_at ?? "",
    mustChange: row.must_change === 1,
  };
}

/** The oldest stored credential. */
export async function loadPrimaryAuthCredential(db: SqlHandle): Promise<LocalAuthCredential | null> {
  // rowid settles the order of credentials with the same created_at.
  const row = await db.getFirstAsync<AuthCredentialRow>(
    "SELECT * FROM local_auth_credentials ORDER BY created_at, rowid LIMIT 1",
  );
  return row && mapAuthCredentialRow(row);
}

export function upsertLocalAuthCredentials(db: LocalDatabase, credentials: readonly LocalAuthCredential[]) {
  return withLocalTransaction(db, (tx) => writeAuthCredentials(tx, credentials));
}

export function writeAuthCredential(tx: LocalTransaction, credential: LocalAuthCredential): Promise<void> {
  return writeAuthCredentials(tx, [credential]);
}

export async function writeAuthCredentials(
  tx: LocalTransaction,
  credentials: readonly LocalAuthCredential[],
) {
  // The || for synced_at also replaces the empty string that mapAuthCredentialRow gives for null,
  // so a credential that is loaded and written back gets its creation time there.
  const rows = credentials.map((credential) => ({
    id: credential.id,
    organization_id: credential.organizationId,
    user_id: credential.userId,
    email: credential.email,
    pin_hash: credential.pinHash,
    pin_salt: credential.pinSalt,
    created_at: credential.createdAt,
    // A credential made on the device counts as confirmed at its creation.
    synced_at: credential.syncedAt || credential.createdAt,
    must_change: Boolean(credential.mustChange),
  }));
  await insertRows(tx, "local_auth_credentials", rows, "replace");
}
