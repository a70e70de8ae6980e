import { nowIso } from "#src/lib/dates.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type { LocalAuthCredential } from "#src/store/rules/credentialRecord.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { mapAuthCredentialRow, writeAuthCredential } from "#src/store/workspace/credentialStore.ts";
import { createLocalAuthCredential } from "../rules/signIn/credentials.ts";
import { createPinSecret } from "../rules/signIn/pinHash.ts";

type CredentialRow = Parameters<typeof mapAuthCredentialRow>[0];
type Employee = Pick<LocalSession, "organizationId" | "userId">;

/** Oldest first: the order decides who signs in when two employees share a PIN. */
export async function loadEnabledAuthCredentials(db: SqlHandle): Promise<LocalAuthCredential[]> {
  const rows = await db.getAllAsync<CredentialRow>(
    `SELECT credential.* FROM local_auth_credentials credential
     JOIN users ON users.id = credential.user_id
     WHERE users.pin_enabled = 1 AND COALESCE(users.status, 'active') = 'active'
     ORDER BY credential.created_at`,
  );
  return rows.map(mapAuthCredentialRow);
}

export async function loadAllAuthCredentials(db: SqlHandle): Promise<LocalAuthCredential[]> {
  const rows = await db.getAllAsync<CredentialRow>(
    "SELECT * FROM local_auth_credentials ORDER BY created_at",
  );
  return rows.map(mapAuthCredentialRow);
}

/** A pulled credential carries the server's id, so writing by id alone would leave the old PIN working. */
export async function replaceUserCredential(tx: LocalTransaction, credential: LocalAuthCredential) {
  await tx.runAsync("DELETE FROM local_auth_credentials WHERE user_id = ?", [credential.userId]);
  await writeAuthCredential(tx, credential);
}

/** Makes a PIN that the server has just accepted the employee's only one on this device. */
export async function storeChangedPin(db: LocalDatabase, employee: Employee, pin: string): Promise<void> {
  const credential = createLocalAuthCredential({
    organizationId: employee.organizationId,
    userId: employee.userId,
    email: `op:${employee.userId}`,
    ...createPinSecret(pin),
    createdAt: nowIso(),
  });
  await withLocalTransaction(db, (tx) => replaceUserCredential(tx, credential));
}

export async function markCredentialsConfirmed(db: SqlHandle, employee: Employee): Promise<void> {
  await db.runAsync(
    "UPDATE local_auth_credentials SET synced_at = ? WHERE organization_id = ? AND user_id = ?",
    [nowIso(), employee.organizationId, employee.userId],
  );
}
