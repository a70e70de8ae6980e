/*
 * Tests the workspace store on a test database: storing a snapshot, reading it back, replacing it,
 * refreshing the users alone and wiping everything. The cases write a snapshot, in places change
 * rows directly in the tables, then compare the mapped workspace or a raw dump of the tables. The
 * dump leaves out empty tables, which some expectations rely on. toMatchObject ignores extra
 * properties but compares array lengths, so an expected list also shows that no other row is
 * there.
 */
import { describe, expect, it } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { SEEDED_AT, seedRows } from "#dev/testing/seedRows.ts";
import { createTestDatabase, dumpDatabase } from "#dev/testing/testDatabase.ts";
import {
  buildWorkspace,
  createTestRestaurant,
  TEST_SCOPE,
  testArea,
  testBranch,
  testMenuItem,
  testPrinter,
  testTable,
  testUser,
} from "#dev/testing/testRestaurant.ts";
import { createLocalAuthCredential } from "#src/identity/rules/signIn/credentials.ts";
import { updateById } from "../database/sql.ts";
import { migrateLocalDatabase } from "../migration/migrate.ts";
import { isLocalDatabaseMigrated } from "../migration/migrationCache.ts";
import { resolveWorkspaceBranchId, type Workspace, type WorkspaceMenuItem } from "../rules/workspace.ts";
import { loadPrimaryAuthCredential, upsertLocalAuthCredentials } from "./credentialStore.ts";
import { loadOperatingBranchId } from "./deviceSettings.ts";
import { loadLocalWorkspace, loadLocalWorkspaceSummary } from "./loadWorkspace.ts";
import { loadStartupScreenPreference, saveStartupScreenPreference } from "./startupPreference.ts";
import { clearLocalRestaurantData, insertWorkspace, replaceWorkspace } from "./storeWorkspace.ts";
import { getTenantFeatureFlagsCache, upsertTenantFeatureFlagsCache } from "./tenantFlagsCache.ts";
import { upsertWorkspaceUsersAndAccess } from "./upsertUsers.ts";

const choice = { ...TEST_SCOPE, name: "Salsa", sortOrder: 1, active: true };
const group = { ...choice, minSelected: 0, maxSelected: 1 };
/**
 * Parts that a snapshot may leave out. Their ids are linked: the modifier green belongs to the
 * group sauces, the option beer to the group drinks. satisfies checks the shapes without widening
 * them.
 */
const OPTIONAL_PARTS = {
  modifierGroups: [{ ...group, id: "sauces", menuItemId: "item_tacos", categoryId: null }],
  modifiers: [{ ...choice, id: "green", modifierGroupId: "sauces", priceDelta: 500 }],
  menuComboGroups: [{ ...group, id: "drinks", comboMenuItemId: "item_tacos" }],
  menuComboOptions: [
    {
      ...choice,
      id: "beer",
      comboGroupId: "drinks",
      menuItemId: "item_beer",
      includedQuantity: 1,
      extraPrice: 900,
    },
  ],
  ticketSettings: [{ scopeType: "branch", scopeId: "branch_centro", settings: {} }],
  printLogo: { version: "1", rasters: {} },
  paymentTerminals: [
    {
      ...choice,
      id: "terminal",
      provider: "clip",
      integrationType: "integrated",
      providerLabel: "",
      terminalReference: "",
      notes: "",
      status: "active",
    },
  ],
} satisfies Partial<Workspace>;

/**
 * The creation time is fixed, so credentials made here tie on created_at and their order on
 * loading rests on rowid.
 */
function credential(userId: string, pinHash: string) {
  const { organizationId } = TEST_SCOPE;
  const secret = { pinHash, pinSalt: "salt" };
  return createLocalAuthCredential({
    organizationId,
    userId,
    email: "a@b.mx",
    createdAt: SEEDED_AT,
    ...secret,
  });
}

describe("a stored workspace", () => {
  it("reads back as given", async () => {
    // No value is one that the store would have filled in by itself.
    const bar = { station: "bar", preparationAreaId: "area_bar" } as const;
    // The preparationAreaName of flan is not a written column; it comes back through the area's
    // own row. The item gum covers the other path of mapPreparation, where both area fields are
    // null.
    const given = buildWorkspace({
      tables: [testTable("01", { seats: 7, status: "reserved", layoutX: 0.25, layoutY: 3, shape: "round" })],
      users: [
        testUser("kitchen", {
          pinEnabled: false,
          status: "disabled",
          blockedAt: SEEDED_AT,
          blockedReason: "Baja",
          preparationAreaIds: ["area_bar"],
        }),
      ],
      preparationAreas: [testArea("area_bar", { station: "bar" }), testArea("closed", { active: false })],
      menuItems: [
        testMenuItem("flan", {
          ...bar,
          kitchenName: "Flan chico",
          customerName: "Flan de la casa",
          publicName: "Flan napolitano",
          preparationAreaName: "area_bar",
          showOnSalesTicket: false,
          defaultCourse: "dessert",
          prepTimeMinutes: 7,
          sortOrder: 3,
        }),
        testMenuItem("gum", {
          requiresPreparation: false,
          preparationAreaId: null,
          preparationAreaName: null,
          sortOrder: 4,
          active: false,
        }),
      ],
      printers: [testPrinter("barra", { ...bar, connection: "windows", paperWidthMm: 58, charsPerLine: 32 })],
    });
    const db = await createTestRestaurant(given);
    expect(await loadLocalWorkspace(db)).toMatchObject(given);
    expect(await loadLocalWorkspaceSummary(db)).toEqual({
      branches: 1,
      users: 1,
      tables: 1,
      menuItems: 2,
      printers: 1,
    });
  });

  it("fills every column, but for what only a record brings or the device adds", async () => {
    const db = await createTestDatabase();
    const rows = {
      menuItems: [testMenuItem("flan")],
      tables: [testTable("01")],
      printers: [testPrinter("bar")],
    };
    await insertWorkspace(db, buildWorkspace(rows));

    const leftOut: string[] = [];
    // Takes the table and the column list of each logged INSERT and collects the table's columns
    // that are not in that list.
    for (const [, table, columns = ""] of db.statements.join("\n").matchAll(/INTO (\w+) \(([^)]+)\)/g)) {
      const all = await db.getAllAsync<{ name: string }>(`PRAGMA table_info(${table})`);
      const missing = all.filter(({ name }) => !columns.split(", ").includes(name));
      leftOut.push(...missing.map(({ name }) => `${table}.${name}`));
    }
    // A new column in these tables that is neither written nor added to this list fails the test.
    expect(leftOut).toEqual([
      "branches.deleted_at",
      "dining_tables.layout_sync_pending",
      "menu_items.variant_group_id",
      "menu_items.variant_label",
      "menu_items.variant_sort_order",
    ]);
  });

  it("gets defaults for what the server leaves out", async () => {
    // The cast lets the record lack fields that the type requires, as an unchecked one from the
    // server may.
    const sparse = (id: string, station: string) =>
      ({ id, ...TEST_SCOPE, categoryId: "category_menu", name: id, price: 1, station }) as WorkspaceMenuItem;
    // The inactive area comes first, so getting grill shows that defaultAreaId prefers an active
    // one. water says outright that it needs no preparation, so it gets no area although grill is
    // available.
    const db = await createTestRestaurant({
      preparationAreas: [testArea("closed", { active: false }), testArea("grill")],
      menuItems: [
        sparse("beer", "bar"),
        sparse("tacos", "kitchen"),
        testMenuItem("water", { requiresPreparation: false }),
      ],
      printers: [testPrinter("cashier"), testPrinter("kitchen", { station: "kitchen" })],
    });
    // beer becomes a beverage of 5 minutes because its station is the bar; tacos falls back to
    // main and 12. The cashier printer stays without an area.
    expect(await dumpDatabase(db)).toMatchObject({
      menu_items: [
        {
          default_course: "beverage",
          prep_time_minutes: 5,
          preparation_area_id: "grill",
          show_on_sales_ticket: 1,
        },
        { default_course: "main", prep_time_minutes: 12, requires_preparation: 1, kitchen_name: "" },
        { preparation_area_id: null },
      ],
      printers: [{ preparation_area_id: null }, { preparation_area_id: "grill" }],
    });
  });

  it("stands in for a missing device, area and access with the first live branch in snapshot order", async () => {
    const db = await createTestDatabase();
    const branches = ["branch_gone", "branch_centro", "branch_alameda"].map((id) => testBranch(id));
    const workspace = buildWorkspace({
      branches,
      device: null,
      users: [testUser("admin"), testUser("cashier")],
      preparationAreas: [testArea("closed", { active: false })],
      menuItems: [testMenuItem("tacos"), testMenuItem("hidden", { branchId: "branch_gone" })],
    });
    await insertWorkspace(db, workspace);
    await updateById(db, "branches", "branch_gone", { deleted_at: SEEDED_AT });
    // Writing fills such gaps itself, so they are made afterwards, to reach the defaults applied
    // on reading. mapPreparation skips the inactive area, hence the empty id and the default name
    // below.
    await db.execAsync("DELETE FROM user_branch_access; UPDATE menu_items SET preparation_area_id = NULL");

    expect(await loadOperatingBranchId(db)).toBe("branch_centro");
    // The admin gets both live branches, the cashier only the first, and the item of the deleted
    // branch is gone.
    expect(await loadLocalWorkspace(db)).toMatchObject({
      device: { id: "local_device", branchId: "branch_centro", name: "Tolmar" },
      users: [{ branchIds: ["branch_centro", "branch_alameda"] }, { branchIds: ["branch_centro"] }],
      menuItems: [{ id: "tacos", preparationAreaId: "", preparationAreaName: "Cocina" }],
    });
  });

  it("works for the device's branch; once that is deleted, it shows the first one's tables and menu", async () => {
    const workspace = buildWorkspace({ branches: [testBranch("branch_roma"), testBranch("branch_centro")] });
    const db = await createTestDatabase();
    await insertWorkspace(db, workspace);
    const operatingBranches = async () => [
      await loadOperatingBranchId(db),
      resolveWorkspaceBranchId((await loadLocalWorkspace(db)) ?? workspace),
    ];
    expect(await operatingBranches()).toEqual(["branch_centro", "branch_centro"]);
    await updateById(db, "branches", "branch_centro", { deleted_at: SEEDED_AT });
    // loadOperatingBranchId reads the device row, which still names the deleted branch; the loaded
    // workspace no longer lists that branch, so the second answer moves to branch_roma.
    expect(await operatingBranches()).toEqual(["branch_centro", "branch_roma"]);
  });

  it("keeps the owner's credential first, with its last values, and stamps the snapshot with it", async () => {
    // The list names the server's credential first, and the owner's comes twice, with "new" last.
    // As created_at is equal, the owner's row must have the lower rowid to load as the primary
    // one.
    const authCredentials = [credential("user_server", "other"), credential("user_owner", "new")];
    const db = await createTestRestaurant(
      {},
      { ownerCredential: credential("user_owner", "old"), authCredentials },
    );
    expect(await loadPrimaryAuthCredential(db)).toEqual(credential("user_owner", "new"));

    // The empty syncedAt is stored as the creation time, here SEEDED_AT, and mustChange as 1.
    await upsertLocalAuthCredentials(db, [
      { ...credential("user_server", "reset"), syncedAt: "", mustChange: true },
    ]);
    expect(await dumpDatabase(db)).toMatchObject({
      organizations: [{ created_at: SEEDED_AT }],
      local_auth_credentials: [{}, { pin_hash: "reset", synced_at: SEEDED_AT, must_change: 1 }],
    });
  });

  it("is written whole or not at all", async () => {
    const db = await createTestDatabase();
    await expectAllOrNothing(db, () => insertWorkspace(db, buildWorkspace(OPTIONAL_PARTS)));
    // insertWorkspace expects an empty store: a second insert collides with the rows already
    // there.
    await expect(insertWorkspace(db, buildWorkspace())).rejects.toThrow(/UNIQUE/);
  });
});

describe("replacing the workspace", () => {
  it("shows the new menu while open orders, open registers and unsent table positions survive", async () => {
    const db = await createTestRestaurant();
    // The order line refers to item_tacos, which the new menu lacks, so the line must outlive its
    // menu item.
    await seedRows(db, "orders", { id: "order", table_id: "table_1", opened_by_user_id: "user_server" });
    await seedRows(db, "order_lines", { id: "line", order_id: "order", menu_item_id: "item_tacos" });
    // Neither register is in the snapshot: made_here survives through its open shift b, while
    // unused has only a closed shift and goes.
    await seedRows(db, "cash_registers", { id: "made_here", name: "Terraza" }, { id: "unused" });
    await seedRows(
      db,
      "cash_shifts",
      { id: "a", cash_register_id: "register_main", status: "open" },
      { id: "b", cash_register_id: "made_here", status: "open" },
      { id: "c", cash_register_id: "unused", status: "closed" },
    );
    // The workspace cursor goes with the old workspace; the operational one must stay, as the
    // orders and shifts do.
    await seedRows(db, "sync_pull_cursors", { scope: "operational" }, { scope: "workspace" });
    // While layout_sync_pending is 1 the local position wins over the snapshot's: table_1 keeps 7
    // and 8, whereas table_2 takes 1. table_4 is not in the snapshot and goes in spite of its
    // flag.
    const unsent = { layout_x: 7, layout_y: 8, shape: "rect", layout_sync_pending: 1 };
    for (const id of ["table_1", "table_4"]) await updateById(db, "dining_tables", id, unsent);
    const { orders, order_lines, cash_shifts } = await dumpDatabase(db);

    const tables = ["1", "2"].map((number) => testTable(number, { layoutX: 1, layoutY: 1 }));
    await replaceWorkspace(db, buildWorkspace({ menuItems: [testMenuItem("item_mole")], tables }));

    const after = await dumpDatabase(db);
    expect(after).toMatchObject({
      orders,
      order_lines,
      cash_shifts,
      menu_items: [{ id: "item_mole" }],
      dining_tables: [unsent, { layout_x: 1, layout_sync_pending: 0 }],
      cash_registers: [
        { id: "register_main", status: "open" },
        { id: "made_here", name: "Terraza", status: "open" },
      ],
    });
    expect(after.sync_pull_cursors).toMatchObject([{ scope: "operational" }]);
    // Replacing drops the mark that the database is migrated; a refused replacement keeps it, as
    // the test of the bad row shows.
    expect(isLocalDatabaseMigrated(db)).toBe(false);
  });

  // The left value goes into the new snapshot, the right one names the tables that lose all their
  // rows. An absent part leaves the stored one alone, and a given empty one clears it together
  // with its partner table: empty modifierGroups also clear the modifiers, empty menuComboOptions
  // also the groups. An empty list of payment terminals clears nothing.
  it.each<[Partial<Workspace>, string[]]>([
    [{}, []],
    [{ paymentTerminals: [] }, []],
    [{ modifierGroups: [] }, ["modifier_groups", "modifiers"]],
    [{ menuComboOptions: [] }, ["menu_combo_groups", "menu_combo_options"]],
    [{ ticketSettings: [] }, ["ticket_settings"]],
    [{ printLogo: null }, ["print_logo"]],
  ])("with %j empties %j", async (carried, emptied) => {
    const db = await createTestRestaurant(OPTIONAL_PARTS);
    const before = await dumpDatabase(db);
    await replaceWorkspace(db, buildWorkspace(carried));
    const after = await dumpDatabase(db);
    expect(Object.keys(before).filter((table) => !after[table])).toEqual(emptied);
  });

  it("refuses a snapshot with one bad row and keeps the stored one", async () => {
    const db = await createTestRestaurant(OPTIONAL_PARTS);
    const before = await dumpDatabase(db);
    // Zero gets no default, as ?? acts only on null and undefined, so it reaches the schema's
    // CHECK. The good item beside it and the emptied modifiers are changes that must not remain
    // either.
    const menuItems = [testMenuItem("fine"), testMenuItem("bad", { prepTimeMinutes: 0 })];
    await expect(replaceWorkspace(db, buildWorkspace({ menuItems, modifiers: [] }))).rejects.toThrow(/CHECK/);
    expect(await dumpDatabase(db)).toEqual(before);
    expect(isLocalDatabaseMigrated(db)).toBe(true);
  });
});

describe("refreshing the users alone", () => {
  // The snapshots in this group know both branches, while the store holds only branch_centro.
  const branches = ["branch_centro", "branch_norte"].map((id) => testBranch(id));

  it("updates the listed users for the branches stored here, and leaves the others alone", async () => {
    const db = await createTestRestaurant({ users: [testUser("owner"), testUser("server")] });
    // user_owner is not listed and must stay. The cashier's empty list means all branches,
    // narrowed here to the one that is stored.
    const users = [
      testUser("server", { role: "manager", status: "disabled" }),
      testUser("cashier", { branchIds: [] }),
    ];
    await expectAllOrNothing(db, () =>
      upsertWorkspaceUsersAndAccess(db, buildWorkspace({ branches, users })),
    );
    expect(await loadLocalWorkspace(db)).toMatchObject({
      branches: [{ id: "branch_centro" }],
      users: [
        { id: "user_owner" },
        { id: "user_server", role: "manager", status: "disabled" },
        { id: "user_cashier", branchIds: ["branch_centro"] },
      ],
    });
  });

  it("never lets an employee of a new branch into the default one", async () => {
    const db = await createTestDatabase();
    await insertWorkspace(db, buildWorkspace({ users: [testUser("server")] }));
    // Without an access row mapUser would give this user the first stored branch, so the access to
    // branch_norte must survive both the refresh and the migration after it.
    const users = [testUser("server", { branchIds: ["branch_norte"] })];
    await upsertWorkspaceUsersAndAccess(db, buildWorkspace({ branches, users }));
    await migrateLocalDatabase(db);
    expect(await loadLocalWorkspace(db)).toMatchObject({ users });
  });
});

it("wipes everything, the device's preference and cached flags included", async () => {
  const db = await createTestRestaurant(OPTIONAL_PARTS);
  const flags = {
    webAdminEnabled: true,
    moduleReadonly: {},
    moduleHidden: { cash: true },
    fetchedAt: SEEDED_AT,
  };
  await upsertTenantFeatureFlagsCache(db, "org_test", flags);
  // The payload is not valid JSON, so reading it must give null and not throw.
  await seedRows(db, "tenant_feature_flags_cache", { organization_id: "garbled", payload: "{" });
  await saveStartupScreenPreference(db, "accountHome");
  expect(await getTenantFeatureFlagsCache(db, "org_test")).toEqual(flags);
  expect(await getTenantFeatureFlagsCache(db, "garbled")).toBeNull();
  expect(await loadStartupScreenPreference(db)).toBe("accountHome");

  await clearLocalRestaurantData(db);
  expect(await dumpDatabase(db)).toEqual({});
  expect([await loadLocalWorkspace(db), await loadStartupScreenPreference(db)]).toEqual([null, "pin"]);
});
