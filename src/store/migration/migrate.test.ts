/*
 * Runs the migration against databases built in the tests: one made by the schema script, one with
 * old tables, one from stored table definitions, and restaurants stored through the current code.
 * Results are judged by structure, by dumped rows, or by db.statements, the log of SQL that a
 * handle has run. The log is emptied where only later statements should count. The cache behind
 * migrateLocalDatabase is module state shared by the tests, so they work on new handles, which no
 * earlier run has marked as migrated.
 */
import { readFileSync } from "node:fs";
import { describe, expect, it, vi } from "vitest";
import { SEEDED_AT, seedRows } from "#dev/testing/seedRows.ts";
import {
  createBlankDatabase,
  createTestDatabase,
  dumpDatabase,
  INJECTED_FAILURE,
  type TestDatabase,
} from "#dev/testing/testDatabase.ts";
import {
  buildWorkspace,
  createTestRestaurant,
  testArea,
  testBranch,
  testMenuItem,
  testPrinter,
} from "#dev/testing/testRestaurant.ts";
import type { SqlHandle } from "../database/localDatabase.ts";
import { createLocalSchemaSql } from "../schema/localSchema.ts";
import { LOCAL_SCHEMA_TABLES } from "../schema/tableNames.ts";
import { insertWorkspace } from "../workspace/storeWorkspace.ts";
import { migrateLocalDatabase } from "./migrate.ts";
import { invalidateLocalMigrationCache, isLocalDatabaseMigrated } from "./migrationCache.ts";
import { runLocalMigrations } from "./steps.ts";

async function names(db: SqlHandle, where: string): Promise<string[]> {
  // The condition is spliced in as text, so callers must pass fixed SQL.
  const rows = await db.getAllAsync<{ name: string }>(`SELECT name FROM sqlite_master WHERE ${where}`);
  // SQLite promises no order without ORDER BY. This sort uses the same default order as the
  // toSorted() that the table list is compared with.
  return rows.map((row) => row.name).sort();
}

/** Columns by name, and the names of the indexes: what two databases must share whatever their history. */
async function structure(db: SqlHandle) {
  // Sorting by table and column name hides the position of a column, which differs by history:
  // ALTER TABLE appends it, while the script may declare it in the middle. Defaults and checks are
  // not read, so a difference there goes unnoticed. The quotes around notnull are needed because
  // NOTNULL is an SQLite operator.
  const columns = await db.getAllAsync<{ owner: string; name: string }>(
    `SELECT t.name AS owner, c.name, c.type, c."notnull" FROM sqlite_master t, pragma_table_info(t.name) c
     WHERE t.type = 'table' ORDER BY 1, 2`,
  );
  // The prefix leaves out the automatic indexes that SQLite makes for primary keys. Only names are
  // compared, not definitions.
  return { columns, indexes: await names(db, "name LIKE 'idx_%'") };
}

/** Tables as an early version made them, holding a restaurant with two branches and one sale. */
async function createOldDatabase(): Promise<TestDatabase> {
  const db = createBlankDatabase();
  // The leading columns shared by the tables whose rows belong to a branch.
  const scope = "id TEXT PRIMARY KEY NOT NULL, organization_id TEXT NOT NULL, branch_id TEXT NOT NULL";
  // Some current tables, such as preparation_areas, are missing here and others lack newer
  // columns, such as the folio of orders. One run therefore has to both create tables and extend
  // existing ones.
  await db.execAsync(`
    CREATE TABLE organizations (id TEXT PRIMARY KEY NOT NULL, name TEXT NOT NULL, country TEXT NOT NULL,
      currency TEXT NOT NULL, timezone TEXT NOT NULL, created_at TEXT NOT NULL);
    CREATE TABLE branches (id TEXT PRIMARY KEY NOT NULL, organization_id TEXT NOT NULL, name TEXT NOT NULL,
      address TEXT NOT NULL, timezone TEXT NOT NULL, created_at TEXT NOT NULL);
    CREATE TABLE users (id TEXT PRIMARY KEY NOT NULL, organization_id TEXT NOT NULL,
      display_name TEXT NOT NULL, role TEXT NOT NULL, pin_enabled INTEGER NOT NULL, created_at TEXT NOT NULL);
    CREATE TABLE local_auth_credentials (id TEXT PRIMARY KEY NOT NULL, organization_id TEXT NOT NULL,
      user_id TEXT NOT NULL, email TEXT NOT NULL, pin_hash TEXT NOT NULL, pin_salt TEXT NOT NULL,
      created_at TEXT NOT NULL);
    CREATE TABLE menu_items (${scope}, category_id TEXT NOT NULL, name TEXT NOT NULL, price INTEGER NOT NULL,
      station TEXT NOT NULL, active INTEGER NOT NULL);
    CREATE TABLE orders (${scope}, table_id TEXT, service_type TEXT NOT NULL, status TEXT NOT NULL,
      guest_count INTEGER NOT NULL, note TEXT, opened_at TEXT NOT NULL, sent_at TEXT, closed_at TEXT,
      subtotal INTEGER NOT NULL, tip INTEGER NOT NULL, total INTEGER NOT NULL);
    CREATE TABLE order_lines (${scope}, order_id TEXT NOT NULL, menu_item_id TEXT NOT NULL, name TEXT NOT NULL,
      quantity INTEGER NOT NULL, unit_price INTEGER NOT NULL, station TEXT NOT NULL, status TEXT NOT NULL,
      notes TEXT, created_at TEXT NOT NULL, sent_at TEXT);
    CREATE TABLE payments (${scope}, order_id TEXT NOT NULL, method TEXT NOT NULL, amount INTEGER NOT NULL,
      created_at TEXT NOT NULL);
    CREATE TABLE kitchen_tickets (${scope}, order_id TEXT NOT NULL, station TEXT NOT NULL,
      status TEXT NOT NULL, created_at TEXT NOT NULL);`);
  await seedRows(db, "organizations", { id: "org_test" });
  // The second id repeats its prefix on purpose of the area ids expected below: branch_centro
  // gives prep_centro_cocina and branch_branch_alameda gives prep_branch_alameda_cocina, so only
  // the first prefix is dropped.
  await seedRows(db, "branches", { id: "branch_centro" }, { id: "branch_branch_alameda" });
  // The two roles fare differently in the backfill: the owner is expected to get access to both
  // branches, the server only to branch_centro.
  await seedRows(db, "users", { id: "owner", role: "owner" }, { id: "waiter", role: "server" });
  await seedRows(db, "local_auth_credentials", { id: "pin", user_id: "owner" });
  await seedRows(db, "menu_items", { id: "tacos" });
  await seedRows(db, "orders", { id: "order", total: 9000 });
  await seedRows(db, "order_lines", { id: "line", order_id: "order", name: "Tacos" });
  await seedRows(db, "payments", { id: "payment", order_id: "order", amount: 9000 });
  await seedRows(db, "kitchen_tickets", { id: "ticket", order_id: "order" });
  // Drops the setup from the log, so that its first entry is the migration's first statement. The
  // cut test derives its positions from that.
  db.statements.length = 0;
  return db;
}

describe("the schema", () => {
  it("has the listed tables and 92 indexes, and the migration adds one table more", async () => {
    const db = createBlankDatabase();
    await db.execAsync(createLocalSchemaSql());
    // toSorted() sorts a copy and leaves the shared constant in its own order.
    expect(await names(db, "type = 'table'")).toEqual(LOCAL_SCHEMA_TABLES.toSorted());
    expect(await names(db, "name LIKE 'idx_%'")).toHaveLength(92);

    await migrateLocalDatabase(db);
    // The table beyond the listed ones is tenant_feature_flags_cache, which steps.ts creates after
    // the script.
    expect(await names(db, "type = 'table'")).toHaveLength(71);
    // The match is exact, so the backfills must add no row while there is no organization or
    // branch. A new schema version has to be entered here too.
    expect(await dumpDatabase(db)).toEqual({ schema_meta: [{ key: "schema_version", value: "48" }] });
  });
});

describe("an old database", () => {
  it("gets the current structure, keeps its rows and has their gaps filled", async () => {
    const db = await createOldDatabase();
    await migrateLocalDatabase(db);

    expect(await structure(db)).toEqual(await structure(await createTestDatabase()));
    const inKitchen = { preparation_area_id: "prep_centro_cocina", preparation_area_name: "Cocina" };
    // toMatchObject ignores further columns and tables, but an array must have the same length. A
    // third area or a fourth access row would fail. The tax rate of 1600 and the approved status
    // come from the defaults of the added columns, whereas the names and areas come from
    // backfills.
    expect(await dumpDatabase(db)).toMatchObject({
      orders: [{ total: 9000, folio: null, sync_status: "pending" }],
      payments: [{ amount: 9000, status: "approved" }],
      order_lines: [{ kitchen_name: "Tacos", customer_name: "Tacos", tax_rate_bps: 1600, ...inKitchen }],
      kitchen_tickets: [inKitchen],
      menu_items: [{ preparation_area_id: "prep_centro_cocina" }],
      preparation_areas: [{ id: "prep_centro_cocina" }, { id: "prep_branch_alameda_cocina" }],
      device_settings: [{ id: "local_device", branch_id: "branch_centro", name: "Tolmar" }],
      local_auth_credentials: [{ synced_at: SEEDED_AT }],
      loyalty_programs: [{ id: "loyalty_org_test", spend_amount_per_point: 10, min_redeem_points: 50 }],
      user_branch_access: [
        { user_id: "owner", branch_id: "branch_centro" },
        { user_id: "owner", branch_id: "branch_branch_alameda" },
        { user_id: "waiter", branch_id: "branch_centro" },
      ],
    });
  });

  it("gets every column that has joined its tables since they were first stored", async () => {
    const db = createBlankDatabase();
    // Each table as restaurants have it. A new table joins the file; what is there never changes.
    const stored = readFileSync(new URL("storedTables.txt", import.meta.url), "utf8")
      .trim()
      .split("\n");
    // Each line of the file is what follows CREATE TABLE, so a definition can't span two lines.
    await db.execAsync(stored.map((table) => `CREATE TABLE ${table};`).join("\n"));
    // Taken before the run, to show at the end that the migration created no table. A table added
    // to the schema but not to the file fails there.
    const storedNames = await names(db, "type = 'table'");
    await migrateLocalDatabase(db);

    const columnNames = async (of: SqlHandle) =>
      (await structure(of)).columns.map(({ owner, name }) => `${owner}.${name}`);
    // Stored tables may keep columns that the schema no longer has, so only the current ones are
    // required. A column added to the script alone is missing here, because existing tables get
    // theirs from the column lists in steps.ts.
    expect(await columnNames(db)).toEqual(
      expect.arrayContaining(await columnNames(await createTestDatabase())),
    );
    expect(await names(db, "type = 'table'")).toEqual(storedNames);
  });

  it("ends the same when its migration is cut at any statement and run again", async ({ onTestFinished }) => {
    // Fixes the date, so that timestamps written by separate runs can't make their dumps differ.
    vi.setSystemTime(SEEDED_AT);
    // Registered before the work starts, so the real clock returns even when an assertion fails.
    onTestFinished(() => void vi.useRealTimers());
    const clean = await createOldDatabase();
    // Called directly, since only the statements of the steps matter here and not the cache.
    await runLocalMigrations(clean);
    // A cut at a read leaves the database as the cut at the next write does.
    const writes = clean.statements.flatMap((sql, index) =>
      /^(SELECT|PRAGMA table)/.test(sql) ? [] : index + 1,
    );
    const expected = [await structure(clean), await dumpDatabase(clean)];

    // Each cut is a position counted from 1. A log of SELECT, ALTER, UPDATE would give the cuts 2
    // and 3.
    for (const cut of writes) {
      const db = await createOldDatabase();
      db.failStatement(cut);
      await expect(migrateLocalDatabase(db)).rejects.toThrow(INJECTED_FAILURE);
      // The failed run left the handle unmarked and cleared the run in flight, so this call starts
      // again from the first step instead of returning at once.
      await migrateLocalDatabase(db);
      expect([await structure(db), await dumpDatabase(db)], `cut at ${cut}`).toEqual(expected);
      // There is one database per write statement, so each is closed before the next is opened.
      db.host.close();
    }
  });
});

describe("the backfills", () => {
  it("take the branch's first area even when inactive, and only for what needs one", async () => {
    const db = await createTestRestaurant({
      branches: [testBranch("branch_centro")],
      preparationAreas: [testArea("grill", { sortOrder: 2 }), testArea("closed", { active: false })],
      menuItems: [testMenuItem("tacos"), testMenuItem("water", { requiresPreparation: false })].map(
        (item) => ({
          ...item,
          preparationAreaId: null,
        }),
      ),
      printers: [testPrinter("cashier"), testPrinter("kitchen", { station: "kitchen" })],
    });
    // Clears the areas in the stored rows themselves, so the backfill has gaps to fill whatever
    // storing the workspace put there.
    await db.execAsync(
      "UPDATE menu_items SET preparation_area_id = NULL; UPDATE printers SET preparation_area_id = NULL",
    );
    await runLocalMigrations(db);

    // The inactive area wins over grill. The water needs no preparation and the cashier's printer
    // has no kitchen station, so both stay null. The two areas also show that no default one is
    // added where a branch has its own.
    expect(await dumpDatabase(db)).toMatchObject({
      preparation_areas: [{ id: "grill" }, { id: "closed" }],
      menu_items: [{ preparation_area_id: "closed" }, { preparation_area_id: null }],
      printers: [{ preparation_area_id: null }, { preparation_area_id: "closed" }],
    });
  });

  it("seed no points program beside the organization's own", async () => {
    const db = await createTestDatabase();
    await insertWorkspace(db, buildWorkspace());
    // This id differs from the loyalty_ form that the seeding uses, so a check for an equal id
    // alone would not notice the program.
    await seedRows(db, "loyalty_programs", { id: "program_from_server" });
    await migrateLocalDatabase(db);
    expect(await db.getAllAsync("SELECT id FROM loyalty_programs")).toEqual([{ id: "program_from_server" }]);
  });

  it("visit only the lines and tickets that still have a gap", async () => {
    const db = await createTestRestaurant();
    await runLocalMigrations(db);
    const updates = db.statements.filter((sql) => /^UPDATE (order_lines|kitchen_tickets)/.test(sql));
    // Also keeps the loop below from passing without having checked anything.
    expect(updates).toHaveLength(3);
    for (const sql of updates) {
      // The plan is read without binding values, so a literal stands in for every placeholder. The
      // update itself is not executed.
      const plan = await db.getAllAsync(`EXPLAIN QUERY PLAN ${sql.replaceAll("?", "'x'")}`);
      // The plan must name one of the two partial indexes or show a lookup by area. The question
      // mark is SQLite's own way of printing an equality in a plan, not a placeholder left over. A
      // scan of the whole table matches neither.
      expect(JSON.stringify(plan)).toMatch(/idx_order_lines_without_|preparation_area_id=\?/);
    }
  });
});

describe("the migration check", () => {
  // The schema script is one statement of the log and is sent once per run, so counting it counts
  // the runs.
  const schemaRuns = (db: TestDatabase) =>
    db.statements.filter((sql) => sql === createLocalSchemaSql()).length;

  it("runs once for callers that arrive together, and then costs no statement", async () => {
    const db = createBlankDatabase();
    // The first call sets the run in flight before it first waits, so the second finds it and
    // awaits the same promise.
    await Promise.all([migrateLocalDatabase(db), migrateLocalDatabase(db)]);
    expect(schemaRuns(db)).toBe(1);

    db.statements.length = 0;
    await migrateLocalDatabase(db);
    expect(db.statements).toEqual([]);
  });

  it("runs again when it was invalidated under way", async () => {
    const db = createBlankDatabase();
    // Not awaited: by the time the promise is returned, the call has noted the generation, and the
    // invalidation on the next line falls inside the run.
    const running = migrateLocalDatabase(db);
    invalidateLocalMigrationCache();
    await running;
    // The generation moved during the run, so its success did not mark the handle.
    expect(isLocalDatabaseMigrated(db)).toBe(false);

    await migrateLocalDatabase(db);
    expect(schemaRuns(db)).toBe(2);
  });
});
