import { errorMessage } from "#src/lib/errorMessage.ts";
import type { SqlHandle } from "../database/localDatabase.ts";

/** Column name to declaration. Both go into SQL as they are, so they must be fixed texts. */
export type ColumnDeclarations = Readonly<Record<string, string>>;

export async function tableExists(db: SqlHandle, table: string): Promise<boolean> {
  const row = await db.getFirstAsync(
    "SELECT name FROM sqlite_master WHERE type = ? AND name = ?",
    "table",
    table,
  );
  return row !== null;
}

export function addColumnIfMissing(db: SqlHandle, table: string, column: string, declaration: string) {
  return addMissingColumns(db, table, { [column]: declaration });
}

/** Only the name counts: an existing column keeps its own type, default and checks. */
export async function addMissingColumns(db: SqlHandle, table: string, columns: ColumnDeclarations) {
  const existing = await db.getAllAsync<{ name: string }>(`PRAGMA table_info(${table})`);
  for (const [column, declaration] of Object.entries(columns)) {
    if (existing.some(({ name }) => name === column)) continue;
    try {
      await db.execAsync(`ALTER TABLE ${table} ADD COLUMN ${column} ${declaration};`);
    } catch (error) {
      const appearedMeanwhile = /duplicate column name/i.test(errorMessage(error, ""));
      if (!appearedMeanwhile) throw error;
    }
  }
}
