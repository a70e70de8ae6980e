/*
 * Exercises the SQL helpers against a `shelves` table that each test creates for itself. Outcomes
 * are read from the returned counts, the stored rows and the database's log of statements.
 */
import { expect, it } from "vitest";
import { createBlankDatabase } from "#dev/testing/testDatabase.ts";
import {
  IN_LIST,
  insertRow,
  insertRows,
  selectValue,
  sqlList,
  updateById,
  updateByIds,
  upsertRows,
} from "./sql.ts";

async function openShelves() {
  const db = createBlankDatabase();
  await db.execAsync("CREATE TABLE shelves (id TEXT PRIMARY KEY, name TEXT, size INTEGER)");
  // Drops the CREATE TABLE from the log, so that a test counts only its own statements.
  db.statements.length = 0;
  return db;
}

it("writes and selects more rows than one statement has parameters for", async () => {
  const db = await openShelves();
  const ids = Array.from({ length: 12_000 }, (_, index) => `shelf_${index}`);
  const rows = ids.map((id, size) => ({ id, size }));
  expect(await insertRows(db, "shelves", rows)).toBe(12_000);
  // Two columns allow 10,000 / 2 = 5,000 rows a statement, so the rows go as 5,000, 5,000 and
  // 2,000.
  expect(db.statements).toHaveLength(3);

  const count = (list: string[]) =>
    selectValue(db, `SELECT count(*) FROM shelves WHERE id ${IN_LIST}`, sqlList(list));
  // Either list is bound as one JSON parameter, so its length never meets the parameter limit; the
  // empty one becomes `[]` and matches nothing.
  expect([await count(ids), await count([])]).toEqual([12_000, 0]);
});

it("changes only the columns that an upsert or an update names", async () => {
  const db = await openShelves();
  await insertRows(db, "shelves", [
    { id: "a", name: "Seco", size: 1 },
    { id: "b", name: "Frío" },
  ]);
  // `keep` holds back only updates: "a" retains its name and takes size 2, while the new "c" is
  // stored with its name and a NULL size.
  await upsertRows(
    db,
    "shelves",
    [
      { id: "a", name: "Otro", size: 2 },
      { id: "c", name: "Bar" },
    ],
    { keep: ["name"] },
  );
  // `null` is written, whereas `undefined` drops the column from the SET list.
  expect(await updateById(db, "shelves", "c", { name: null, size: undefined })).toBe(true);
  expect(await updateById(db, "shelves", "missing", { size: 9 })).toBe(false);
  expect(await updateByIds(db, "shelves", ["b", "c"], { name: undefined, size: 5 })).toBe(2);

  expect(await db.getAllAsync("SELECT * FROM shelves")).toEqual([
    { id: "a", name: "Seco", size: 2 },
    { id: "b", name: "Frío", size: 5 },
    { id: "c", name: null, size: 5 },
  ]);
});

it("refuses SQL in a column name", async () => {
  const db = await openShelves();
  await expect(insertRow(db, "shelves", { "id) SELECT 1 --": "a" })).rejects.toThrow("invalido");
  await expect(updateById(db, "shelves", "a", { "size = 0, name": "x" })).rejects.toThrow("invalido");
});
