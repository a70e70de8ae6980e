/*
 * Reads the stored workspace out of SQLite as plain rows, one named list per query, before
 * anything turns them into workspace objects. The interfaces describe the columns, and two query
 * maps, one for the menu and one for the rest, are keyed by the same names as the result types.
 * Both readers hand their queries to one helper, which returns the lists under those names. A
 * shared condition on live branches keeps rows of deleted branches out.
 */
import type { SqlHandle } from "../database/localDatabase.ts";
import { readTogether } from "../database/queue.ts";
import type { UserRole } from "../rules/roles.ts";
import type {
  AccessStatus,
  TableShape,
  TableStatus,
  WorkspaceBranch,
  WorkspaceCashRegister,
  WorkspaceOrganization,
  WorkspacePrinter,
} from "../rules/workspace.ts";

export interface BranchScopedRow {
  id: string;
  organization_id: string;
  branch_id: string;
}

export interface BlockingColumns {
  status: AccessStatus | null;
  blocked_at: string | null;
  blocked_reason: string | null;
}

export interface DeviceRow extends BlockingColumns {
  id: string;
  organization_id: string;
  device_id: string | null;
  /**
   * Null passes the device query through its own IS NULL test; the live branch condition alone
   * would drop such a row.
   */
  branch_id: string | null;
  name: string;
  type: "terminal";
  platform: string;
}

export interface UserRow extends BlockingColumns {
  id: string;
  organization_id: string;
  display_name: string;
  role: UserRole;
  /**
   * SQLite has no boolean type, so yes/no columns such as this one and `active` arrive as numbers.
   */
  pin_enabled: number;
}

export interface SortedRow extends BranchScopedRow {
  name: string;
  sort_order: number;
}

export interface TableRow extends BranchScopedRow {
  room_id: string;
  number: string;
  seats: number;
  status: TableStatus;
  layout_x: number | null;
  layout_y: number | null;
  shape: TableShape | null;
}

export interface AreaRow extends SortedRow {
  station: string;
  active: number;
}

export interface MenuItemRow extends BranchScopedRow {
  category_id: string;
  name: string;
  kitchen_name: string | null;
  customer_name: string | null;
  public_name: string | null;
  price: number;
  station: string;
  show_on_sales_ticket: number | null;
  requires_preparation: number | null;
  preparation_area_id: string | null;
  /**
   * Not taken from the item's own row: the menu query joins it in from the preparation area, and
   * it is null when no area matches.
   */
  preparation_area_name: string | null;
  default_course: string | null;
  prep_time_minutes: number | null;
  sort_order: number | null;
  active: number;
}

export interface PrinterRow
  extends BranchScopedRow,
    Pick<WorkspacePrinter, "name" | "station" | "connection" | "address"> {
  preparation_area_id: string | null;
  paper_width_mm: number | null;
  chars_per_line: number | null;
}

/**
 * A branch has no branch_id, since its own id plays that part. Only the organization key is in
 * snake case here; the other fields keep their WorkspaceBranch names.
 */
export type BranchRow = Omit<BranchScopedRow, "branch_id"> & Omit<WorkspaceBranch, "id" | "organizationId">;
export type CashRegisterRow = BranchScopedRow & Pick<WorkspaceCashRegister, "name" | "status">;

interface MenuRows {
  menuCategories: SortedRow[];
  menuItems: MenuItemRow[];
}

/**
 * Each key names both a list and its query, so a list added here doesn't compile until it has a
 * query too. `organizations` and `deviceSettings` hold at most one row, because their queries end
 * in LIMIT 1.
 */
export interface RowsWithoutMenu {
  organizations: WorkspaceOrganization[];
  branches: BranchRow[];
  deviceSettings: DeviceRow[];
  users: UserRow[];
  userBranchAccess: { user_id: string; branch_id: string }[];
  userPreparationAreaAccess: { user_id: string; preparation_area_id: string }[];
  rooms: SortedRow[];
  tables: TableRow[];
  preparationAreas: AreaRow[];
  /**
   * Disabled registers are left out by the query, whereas disabled dining tables stay in `tables`.
   */
  cashRegisters: CashRegisterRow[];
  printers: PrinterRow[];
}

export type WorkspaceRows = RowsWithoutMenu & MenuRows;

/**
 * Starts with the bare column name so that a query with a join can put its alias in front:
 * `area.${IN_LIVE_BRANCH}` becomes `area.branch_id IN (...)`. Anything placed before branch_id
 * would break that.
 */
const IN_LIVE_BRANCH = "branch_id IN (SELECT id FROM branches WHERE deleted_at IS NULL)";

/**
 * Both arguments go into the SQL as they are, so they must be fixed names from the code. For
 * "rooms" and "sort_order" the query ends in `ORDER BY sort_order, rowid`, where rowid settles
 * equal positions.
 */
const ofLiveBranches = (table: string, order: string) =>
  `SELECT * FROM ${table} WHERE ${IN_LIVE_BRANCH} ORDER BY ${order}, rowid`;

// The rows of one snapshot share their created_at, so the rowid is what keeps the server's order.
const QUERIES_WITHOUT_MENU: Record<keyof RowsWithoutMenu, string> = {
  organizations: `
    SELECT id, name, country, currency, timezone FROM organizations ORDER BY created_at, rowid LIMIT 1`,
  branches: "SELECT * FROM branches WHERE deleted_at IS NULL ORDER BY created_at, rowid",
  deviceSettings: `
    SELECT * FROM device_settings WHERE branch_id IS NULL OR ${IN_LIVE_BRANCH}
    ORDER BY updated_at DESC LIMIT 1`,
  users: "SELECT * FROM users ORDER BY created_at, rowid",
  userBranchAccess: `
    SELECT access.user_id, access.branch_id
    FROM user_branch_access access JOIN branches branch ON branch.id = access.branch_id
    WHERE branch.deleted_at IS NULL
    ORDER BY access.user_id, branch.created_at, branch.rowid`,
  userPreparationAreaAccess: `
    SELECT access.user_id, access.preparation_area_id
    FROM user_preparation_area_access access JOIN preparation_areas area ON area.id = access.preparation_area_id
    WHERE area.${IN_LIVE_BRANCH}
    ORDER BY access.user_id, area.sort_order, area.name, area.rowid`,
  rooms: ofLiveBranches("rooms", "sort_order"),
  tables: ofLiveBranches("dining_tables", "number"),
  preparationAreas: ofLiveBranches("preparation_areas", "sort_order, name"),
  cashRegisters: `
    SELECT * FROM cash_registers WHERE ${IN_LIVE_BRANCH} AND status <> 'disabled' ORDER BY name, rowid`,
  printers: ofLiveBranches("printers", "name"),
};

/**
 * The LEFT JOIN keeps items that have no preparation area; an inner join would drop them from the
 * menu.
 */
const MENU_QUERIES: Record<keyof MenuRows, string> = {
  menuCategories: ofLiveBranches("menu_categories", "sort_order"),
  menuItems: `
    SELECT item.*, area.name AS preparation_area_name
    FROM menu_items item LEFT JOIN preparation_areas area ON area.id = item.preparation_area_id
    WHERE item.${IN_LIVE_BRANCH}
    ORDER BY item.sort_order, item.name, item.rowid`,
};

/** The stored workspace as rows, leaving out whatever belongs to a deleted or missing branch. */
export function readWorkspaceRows(db: SqlHandle): Promise<WorkspaceRows> {
  return readLists<WorkspaceRows>(db, { ...QUERIES_WITHOUT_MENU, ...MENU_QUERIES });
}

export function readRowsWithoutMenu(db: SqlHandle): Promise<RowsWithoutMenu> {
  return readLists<RowsWithoutMenu>(db, QUERIES_WITHOUT_MENU);
}

/**
 * Runs every query and puts each result under its query's name. One failing query rejects the
 * whole read, so a caller never gets a partial set of lists.
 */
function readLists<Lists>(db: SqlHandle, queries: Record<keyof Lists, string>): Promise<Lists> {
  // The inner `db` hides the outer one on purpose: the queries must use the handle that
  // readTogether passes in.
  return readTogether(db, async (db) => {
    const lists = Object.entries<string>(queries).map(async ([name, sql]) => [
      name,
      await db.getAllAsync(sql),
    ]);
    return Object.fromEntries(await Promise.all(lists));
  });
}
