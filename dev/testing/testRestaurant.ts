/*
 * Builds the restaurant that the tests run against, both as a workspace record and as a database
 * that holds it. `buildWorkspace` assembles the record from small builders that fill in defaults
 * and let overrides win, and `createTestRestaurant` stores it and migrates the database. Ids are
 * derived from roles and table numbers, so a test can write `user_cashier` or `table_1` without
 * looking them up. `signInAs` uses the same user builder, so the session's ids agree with the
 * stored employee's unless the users were overridden.
 */
import { migrateLocalDatabase } from "#src/store/migration/migrate.ts";
import { ROLES, type UserRole } from "#src/store/rules/roles.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import type {
  Workspace,
  WorkspaceBranch,
  WorkspaceMenuItem,
  WorkspacePreparationArea,
  WorkspacePrinter,
  WorkspaceTable,
  WorkspaceUser,
} from "#src/store/rules/workspace.ts";
import { setCurrentLocalSession } from "#src/store/session/localSession.ts";
import { insertWorkspace, type WorkspaceStoreOptions } from "#src/store/workspace/storeWorkspace.ts";
import { createTestDatabase, type TestDatabase } from "./testDatabase.ts";

/** Spread into any record that belongs to the test restaurant's branch. */
export const TEST_SCOPE = { organizationId: "org_test", branchId: "branch_centro" };

/**
 * Needed apart from the scope because branches and users don't take the pair: both have an
 * `organizationId`, but a branch is itself the branch and a user has a list of them.
 */
const { organizationId, branchId } = TEST_SCOPE;
const TIMEZONE = "America/Mexico_City";

/** A migrated database that holds `buildWorkspace(overrides)`, as a paired device's would. */
export async function createTestRestaurant(
  overrides: Partial<Workspace> = {},
  options?: WorkspaceStoreOptions,
): Promise<TestDatabase> {
  const db = await createTestDatabase();
  // The workspace is stored before the migration, so the migration runs with the restaurant's rows
  // already in place.
  await insertWorkspace(db, buildWorkspace(overrides), options);
  await migrateLocalDatabase(db);
  // Empties the array in place, dropping what it gathered during setup, so a test that inspects it
  // starts from zero.
  db.statements.length = 0;
  return db;
}

/** One branch with an employee of every role (`user_<role>`), four tables, two areas and three products. */
export function buildWorkspace(overrides: Partial<Workspace> = {}): Workspace {
  // Overrides replace whole sections and are not merged into them: passing `tables` with one table
  // leaves one table, not five.
  return {
    organization: {
      id: organizationId,
      name: "La Prueba",
      country: "MX",
      currency: "MXN",
      timezone: TIMEZONE,
    },
    branches: [testBranch(branchId, { name: "Centro" })],
    device: { id: "device_test", ...TEST_SCOPE, name: "Caja 1", type: "terminal", platform: "windows" },
    users: ROLES.map((role) => testUser(role)),
    rooms: [{ id: "room_salon", ...TEST_SCOPE, name: "Salón", sortOrder: 1 }],
    tables: ["1", "2", "3", "4"].map((number) => testTable(number)),
    preparationAreas: [
      testArea("area_kitchen", { name: "Cocina" }),
      testArea("area_bar", { name: "Barra", station: "bar", sortOrder: 2 }),
    ],
    menuCategories: [{ id: "category_menu", ...TEST_SCOPE, name: "Menú", sortOrder: 1 }],
    menuItems: [
      testMenuItem("item_tacos", { name: "Tacos", price: 10000 }),
      testMenuItem("item_beer", {
        name: "Cerveza",
        price: 5000,
        station: "bar",
        preparationAreaId: "area_bar",
        preparationAreaName: "Barra",
        defaultCourse: "beverage",
        prepTimeMinutes: 5,
      }),
      testMenuItem("item_water", {
        name: "Agua",
        price: 2500,
        requiresPreparation: false,
        preparationAreaId: null,
        preparationAreaName: null,
      }),
    ],
    cashRegisters: [{ id: "register_main", ...TEST_SCOPE, name: "Caja principal", status: "closed" }],
    printers: [
      testPrinter("printer_kitchen", {
        name: "Cocina",
        station: "kitchen",
        preparationAreaId: "area_kitchen",
      }),
      testPrinter("printer_cashier", { name: "Caja" }),
    ],
    ...overrides,
  };
}

/** Signs in the test restaurant's employee of that role. */
export function signInAs(role: UserRole): LocalSession {
  // Takes the default user of the role. Overrides given to the stored employee, such as another
  // display name, don't reach this session.
  const { id, displayName } = testUser(role);
  const session = { ...TEST_SCOPE, userId: id, displayName, role };
  // The current session is shared state outside the database. It lasts until it is replaced or
  // cleared, as `installTestPage` does when a test ends.
  setCurrentLocalSession(session);
  return session;
}

/**
 * The id doubles as the name unless a name is given.
 */
export function testBranch(id: string, overrides: Partial<WorkspaceBranch> = {}): WorkspaceBranch {
  return { id, organizationId, name: id, address: "Av. Juárez 10", timezone: TIMEZONE, ...overrides };
}

/**
 * The role serves as the display name too. An override of `branchIds` replaces the list, so a user
 * of two branches must name both.
 */
export function testUser(role: UserRole, overrides: Partial<WorkspaceUser> = {}): WorkspaceUser {
  const id = `user_${role}`;
  return {
    id,
    organizationId,
    displayName: role,
    role,
    pinEnabled: true,
    branchIds: [branchId],
    ...overrides,
  };
}

/**
 * The number is text, and the id is built from the argument: "7" gives `table_7`. A `number` in
 * the overrides would change what the table shows but leave that id.
 */
export function testTable(number: string, overrides: Partial<WorkspaceTable> = {}): WorkspaceTable {
  const id = `table_${number}`;
  return { id, ...TEST_SCOPE, roomId: "room_salon", number, seats: 4, status: "free", ...overrides };
}

/**
 * Defaults to an active kitchen area, first in order, named after its id.
 */
export function testArea(
  id: string,
  overrides: Partial<WorkspacePreparationArea> = {},
): WorkspacePreparationArea {
  return { id, ...TEST_SCOPE, name: id, station: "kitchen", sortOrder: 1, active: true, ...overrides };
}

/**
 * A main course made in the kitchen, at 10000 and 12 minutes. Station, area id and area name are
 * independent values, so a product made elsewhere has to override the three together, as the beer
 * does. The water also turns off `requiresPreparation` and sets both area fields to null.
 */
export function testMenuItem(id: string, overrides: Partial<WorkspaceMenuItem> = {}): WorkspaceMenuItem {
  return {
    id,
    ...TEST_SCOPE,
    categoryId: "category_menu",
    name: id,
    kitchenName: "",
    customerName: "",
    publicName: "",
    price: 10000,
    station: "kitchen",
    showOnSalesTicket: true,
    requiresPreparation: true,
    preparationAreaId: "area_kitchen",
    preparationAreaName: "Cocina",
    defaultCourse: "main",
    prepTimeMinutes: 12,
    sortOrder: 0,
    active: true,
    ...overrides,
  };
}

/** Its address is a closed local port, so that a stray print fails at once and reaches nobody. */
export function testPrinter(id: string, overrides: Partial<WorkspacePrinter> = {}): WorkspacePrinter {
  // By default it is a cashier's printer with no area. One for the kitchen has to state both its
  // station and its area.
  return {
    id,
    ...TEST_SCOPE,
    name: id,
    station: "cashier",
    preparationAreaId: null,
    connection: "lan",
    address: "127.0.0.1:9",
    ...overrides,
  };
}
