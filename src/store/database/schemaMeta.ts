import type { SqlHandle } from "./localDatabase.ts";
import { insertRow, selectValue } from "./sql.ts";

/** The register of the drawer beside this device: the one into which its payments go while it is open. */
export const OWN_CASH_REGISTER_KEY = "own_cash_register";

/** Reads one of this device's small settings and marks; null when it was never stored. */
export function getSchemaMeta(db: SqlHandle, key: string): Promise<string | null> {
  return selectValue<string>(db, "SELECT value FROM schema_meta WHERE key = ?", key);
}

export async function setSchemaMeta(db: SqlHandle, key: string, value: string): Promise<void> {
  await insertRow(db, "schema_meta", { key, value }, "replace");
}

export async function deleteSchemaMeta(db: SqlHandle, key: string): Promise<void> {
  await db.runAsync("DELETE FROM schema_meta WHERE key = ?", key);
}
