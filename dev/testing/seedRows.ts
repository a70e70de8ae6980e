import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow, type SqlRow } from "#src/store/database/sql.ts";
import { TEST_SCOPE } from "./testRestaurant.ts";

interface Column {
  name: string;
  type: string;
  notnull: number;
  dflt_value: string | null;
}

export const SEEDED_AT = "2026-03-10T18:00:00.000Z";

const USUAL_VALUES: SqlRow = {
  organization_id: TEST_SCOPE.organizationId,
  branch_id: TEST_SCOPE.branchId,
  sync_status: "synced",
};

/**
 * Inserts rows of the test restaurant into any table. A test names only the columns it cares about:
 * the other required ones get the restaurant's ids, "synced", a fixed instant, 0 or empty text.
 * Foreign keys and checks still hold.
 */
export async function seedRows(db: SqlHandle, table: string, ...rows: SqlRow[]): Promise<void> {
  const columns = await db.getAllAsync<Column>(`PRAGMA table_info(${table})`);
  const required = columns.filter((column) => column.notnull && column.dflt_value === null);
  const filler = Object.fromEntries(required.map((column) => [column.name, fillerFor(column)]));
  for (const row of rows) await insertRow(db, table, { ...filler, ...row });
}

function fillerFor({ name, type }: Column) {
  if (name in USUAL_VALUES) return USUAL_VALUES[name];
  if (name.endsWith("_at")) return SEEDED_AT;
  return type === "TEXT" ? "" : 0;
}
