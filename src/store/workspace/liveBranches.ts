import type { SqlHandle } from "../database/localDatabase.ts";

/** The branches that have not been deleted, oldest first. */
export function listLiveBranches(db: SqlHandle): Promise<{ id: string; name: string }[]> {
  return db.getAllAsync("SELECT id, name FROM branches WHERE deleted_at IS NULL ORDER BY created_at, rowid");
}
