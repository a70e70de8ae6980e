import { errorMessage } from "#src/lib/errorMessage.ts";
import type { SqlHandle } from "../database/localDatabase.ts";
import { IN_LIST, sqlList } from "../database/sql.ts";

/** Column name to declaration. Both go into SQL as they are, so they must be fixed texts. */
export type ColumnDeclarations = Readonly<Record<string, string>>;

/**
 * Brings the columns to those of the tables that exist, reading all of them in one statement.
 * Only the name counts: an existing column keeps its own type, default and checks.
 */
export async function addMissingColumns(
  db: SqlHandle,
  columnsByTable: Readonly<Record<string, ColumnDeclarations>>,
): Promise<void> {
  const tables = await db.getAllAsync<{ name: string; columnsJson: string }>(
    `SELECT name, (SELECT json_group_array(c.name) FROM pragma_table_info(t.name) c) AS columnsJson
     FROM sqlite_master t WHERE type = 'table' AND name ${IN_LIST}`,
    sqlList(Object.keys(columnsByTable)),
  );
  for (const { name: table, columnsJson } of tables) {
    const existing: string[] = JSON.parse(columnsJson);
    for (const [column, declaration] of Object.entries(columnsByTable[table] ?? {})) {
      if (!existing.includes(column)) await addColumnIfMissing(db, table, column, declaration);
    }
  }
}

async function addColumnIfMissing(
  db: SqlHandle,
  table: string,
  column: string,
  declaration: string,
): Promise<void> {
  try {
    await db.execAsync(`ALTER TABLE ${table} ADD COLUMN ${column} ${declaration};`);
  } catch (error) {
    const appearedMeanwhile = /duplicate column name/i.test(errorMessage(error, ""));
    if (!appearedMeanwhile) throw error;
  }
}
