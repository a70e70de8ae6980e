import type { SqlArguments } from "#src/bridge/records.ts";
import type { SqlHandle, SqlValue } from "./localDatabase.ts";

/** Column name to value. */
export type SqlRow = Readonly<Record<string, SqlValue>>;

/** The bridge refuses a statement with more parameters than this. */
const MAX_PARAMS = 10_000;
const IDENTIFIER = /^[a-z_][a-z0-9_]*$/;
const INSERT_VERBS = { fail: "INSERT", ignore: "INSERT OR IGNORE", replace: "INSERT OR REPLACE" };

export type OnConflict = keyof typeof INSERT_VERBS;

/**
 * Membership in a list of any length, the empty one included, as one parameter:
 * ``db.getAllAsync(`SELECT * FROM orders WHERE id ${IN_LIST}`, sqlList(ids))``.
 * The statement's text never varies, so the host prepares it once.
 */
export const IN_LIST = "IN (SELECT value FROM json_each(?))";

/** The parameter that goes with `IN_LIST`. */
export function sqlList(values: Iterable<string | number>): string {
  return JSON.stringify([...values]);
}

/** The first column of the first row; null when there is no row. */
export async function selectValue<T>(db: SqlHandle, sql: string, ...params: SqlArguments): Promise<T | null> {
  const row = await db.getFirstAsync<Record<string, T>>(sql, ...params);
  return row ? (Object.values(row)[0] ?? null) : null;
}

export function insertRow(
  db: SqlHandle,
  table: string,
  row: SqlRow,
  onConflict: OnConflict = "fail",
): Promise<number> {
  return insertRows(db, table, [row], onConflict);
}

/**
 * Inserts the rows in order with as few statements as possible and tells how many were written.
 * A column that only some rows name is NULL in the others.
 */
export function insertRows(
  db: SqlHandle,
  table: string,
  rows: readonly SqlRow[],
  onConflict: OnConflict = "fail",
): Promise<number> {
  return writeRows(db, `${INSERT_VERBS[onConflict]} INTO ${identifier(table)}`, rows, "");
}

/**
 * Inserts the rows, or updates in place those whose `key` (default `id`) is stored. Unlike a replace,
 * an update leaves alone the columns that the rows don't name and those listed in `keep`.
 */
export function upsertRows(
  db: SqlHandle,
  table: string,
  rows: readonly SqlRow[],
  { key = ["id"], keep = [] }: { key?: readonly string[]; keep?: readonly string[] } = {},
): Promise<number> {
  const assignments = columnsOf(rows)
    .filter((column) => !key.includes(column) && !keep.includes(column))
    .map((column) => `${column} = excluded.${column}`);
  const action = assignments.length > 0 ? `UPDATE SET ${assignments.join(", ")}` : "NOTHING";
  const onConflict = ` ON CONFLICT (${key.map(identifier).join(", ")}) DO ${action}`;
  return writeRows(db, `INSERT INTO ${identifier(table)}`, rows, onConflict);
}

/** Sets the given columns of one row; `undefined` leaves a column as it is. False when no row changed. */
export async function updateById(
  db: SqlHandle,
  table: string,
  id: string,
  changes: SqlRow,
): Promise<boolean> {
  return (await updateRows(db, table, changes, "id = ?", id)) > 0;
}

/** As `updateById`, with the same values for every listed row. Tells how many rows changed. */
export function updateByIds(
  db: SqlHandle,
  table: string,
  ids: Iterable<string>,
  changes: SqlRow,
): Promise<number> {
  return updateRows(db, table, changes, `id ${IN_LIST}`, sqlList(ids));
}

async function updateRows(db: SqlHandle, table: string, changes: SqlRow, where: string, param: string) {
  const entries = Object.entries(changes).filter(([, value]) => value !== undefined);
  if (entries.length === 0) return 0;
  const assignments = entries.map(([column]) => `${identifier(column)} = ?`).join(", ");
  const values = entries.map(([, value]) => value);
  const sql = `UPDATE ${identifier(table)} SET ${assignments} WHERE ${where}`;
  return (await db.runAsync(sql, [...values, param])).changes;
}

async function writeRows(db: SqlHandle, insertInto: string, rows: readonly SqlRow[], suffix: string) {
  const columns = columnsOf(rows);
  const tuple = `(${columns.map(() => "?").join(", ")})`;
  const rowsPerStatement = Math.floor(MAX_PARAMS / columns.length);
  let written = 0;
  for (let start = 0; start < rows.length; start += rowsPerStatement) {
    const batch = rows.slice(start, start + rowsPerStatement);
    const sql = `${insertInto} (${columns.join(", ")}) VALUES ${batch.map(() => tuple).join(", ")}${suffix}`;
    const values = batch.flatMap((row) => columns.map((column) => row[column] ?? null));
    written += (await db.runAsync(sql, values)).changes;
  }
  return written;
}

function columnsOf(rows: readonly SqlRow[]): string[] {
  return [...new Set(rows.flatMap((row) => Object.keys(row)))].map(identifier);
}

/** Names cannot be bound, so a row built from outside data must not be able to smuggle SQL in a key. */
function identifier(name: string): string {
  if (!IDENTIFIER.test(name)) throw new Error(`Nombre de tabla o columna invalido: ${name}`);
  return name;
}
