/*
 * Turns the rows read from the workspace tables into the records that the app works with, and
 * supplies a value where a column is null or a reference is absent. mapWorkspaceRows builds on
 * mapRowsWithoutMenu and adds the menu, so the two agree on all the rest. Lists keep the order of
 * their rows and several fallbacks take the first match, so the order in which the rows were read
 * matters.
 */
import { normalizeKitchenCourse } from "../rules/kitchenCourses.ts";
import { DEFAULT_PREP_MINUTES } from "../rules/orderVocabulary.ts";
import { isAdminRole } from "../rules/roles.ts";
import { STANDBY_DEVICE } from "../rules/standbyDevice.ts";
import {
  type BranchRecord,
  DEFAULT_AREA_NAME,
  type LocalDeviceSettings,
  type Workspace,
  type WorkspaceMenuItem,
  type WorkspacePreparationArea,
  type WorkspacePrinter,
  type WorkspaceTable,
  type WorkspaceUser,
  type WorkspaceWithoutMenu,
} from "../rules/workspace.ts";
import type {
  AreaRow,
  BlockingColumns,
  BranchScopedRow,
  DeviceRow,
  MenuItemRow,
  PrinterRow,
  RowsWithoutMenu,
  SortedRow,
  TableRow,
  UserRow,
  WorkspaceRows,
} from "./workspaceRows.ts";

/** Null when the rows hold no organization. */
export function mapWorkspaceRows(rows: WorkspaceRows): Workspace | null {
  const workspace = mapRowsWithoutMenu(rows);
  if (!workspace) return null;
  return {
    ...workspace,
    menuCategories: rows.menuCategories.map(mapSorted),
    menuItems: rows.menuItems.map((item) => mapMenuItem(item, rows.preparationAreas)),
  };
}

export function mapRowsWithoutMenu(rows: RowsWithoutMenu): WorkspaceWithoutMenu | null {
  const [organization] = rows.organizations;
  if (!organization) return null;
  return {
    organization,
    branches: rows.branches.map(({ id, organization_id, name, address, timezone }) => ({
      id,
      organizationId: organization_id,
      name,
      address,
      timezone,
    })),
    device: mapDevice(rows),
    users: rows.users.map((user) => mapUser(user, rows)),
    rooms: rows.rooms.map(mapSorted),
    tables: rows.tables.map(mapTable),
    preparationAreas: rows.preparationAreas.map(mapArea),
    cashRegisters: rows.cashRegisters.map((row) => ({
      ...mapScope(row),
      name: row.name,
      status: row.status,
    })),
    printers: rows.printers.map(mapPrinter),
  };
}

/**
 * deviceRow stores one fixed id and puts the server's in device_id, so device_id comes first here;
 * row.id serves only when it is null.
 */
export function mapDeviceRow(row: DeviceRow): LocalDeviceSettings {
  return {
    id: row.device_id ?? row.id,
    organizationId: row.organization_id,
    branchId: row.branch_id,
    name: row.name,
    type: row.type,
    platform: row.platform,
    ...mapBlocking(row),
  };
}

/**
 * Without a stored device the standby one takes its place, assigned to the first branch of the
 * rows; with no branch either, the result is null.
 */
function mapDevice({ deviceSettings: [device], branches: [branch] }: RowsWithoutMenu) {
  if (device) return mapDeviceRow(device);
  return branch ? { ...STANDBY_DEVICE, organizationId: branch.organization_id, branchId: branch.id } : null;
}

function mapUser(user: UserRow, rows: RowsWithoutMenu): WorkspaceUser {
  const isOwn = (access: { user_id: string }) => access.user_id === user.id;
  const branchIds = rows.userBranchAccess.filter(isOwn).map((access) => access.branch_id);
  // Used only for a user without access rows: an admin gets every branch in the rows, anyone else
  // just the first, and slice gives an empty list when there is none.
  const defaultBranches = isAdminRole(user.role) ? rows.branches : rows.branches.slice(0, 1);
  return {
    id: user.id,
    organizationId: user.organization_id,
    displayName: user.display_name,
    role: user.role,
    pinEnabled: user.pin_enabled === 1,
    ...mapBlocking(user),
    branchIds: branchIds.length > 0 ? branchIds : defaultBranches.map((branch) => branch.id),
    preparationAreaIds: rows.userPreparationAreaAccess.filter(isOwn).map((row) => row.preparation_area_id),
  };
}

function mapTable(row: TableRow): WorkspaceTable {
  return {
    ...mapScope(row),
    roomId: row.room_id,
    number: row.number,
    seats: row.seats,
    status: row.status,
    layoutX: row.layout_x,
    layoutY: row.layout_y,
    shape: row.shape,
  };
}

function mapArea(row: AreaRow): WorkspacePreparationArea {
  // Any station other than "bar" reads as the kitchen.
  return { ...mapSorted(row), station: row.station === "bar" ? "bar" : "kitchen", active: row.active === 1 };
}

function mapMenuItem(row: MenuItemRow, areas: readonly AreaRow[]): WorkspaceMenuItem {
  // A null show_on_sales_ticket counts as shown, while a null active counts as inactive. The
  // preparation time is in whole minutes and at least 1: 7.9 gives 7, and 0 gives 1.
  return {
    ...mapScope(row),
    categoryId: row.category_id,
    name: row.name,
    kitchenName: row.kitchen_name ?? "",
    customerName: row.customer_name ?? "",
    publicName: row.public_name ?? "",
    price: row.price,
    station: row.station,
    showOnSalesTicket: row.show_on_sales_ticket !== 0,
    ...mapPreparation(row, areas),
    defaultCourse: normalizeKitchenCourse(row.default_course),
    prepTimeMinutes: Math.max(1, Math.floor(row.prep_time_minutes ?? DEFAULT_PREP_MINUTES)),
    sortOrder: row.sort_order ?? 0,
    active: row.active === 1,
  };
}

function mapPreparation(item: MenuItemRow, areas: readonly AreaRow[]) {
  // Only an explicit 0 means no preparation; null goes on to the area lookup.
  if (item.requires_preparation === 0) {
    return { requiresPreparation: false, preparationAreaId: null, preparationAreaName: null };
  }
  // The item's own area comes first, then the first active area of its branch, then an empty id.
  // If the item has no area and the branch only an inactive one, the id is "", no area matches it,
  // and the name becomes DEFAULT_AREA_NAME.
  const areaId =
    item.preparation_area_id ??
    areas.find((area) => area.branch_id === item.branch_id && area.active === 1)?.id ??
    "";
  const areaName = item.preparation_area_name ?? areas.find((area) => area.id === areaId)?.name;
  return {
    requiresPreparation: true,
    preparationAreaId: areaId,
    preparationAreaName: areaName ?? DEFAULT_AREA_NAME,
  };
}

function mapPrinter(row: PrinterRow): WorkspacePrinter {
  // Spreading false adds nothing, so a null width leaves the key out instead of setting it to
  // null.
  return {
    ...mapScope(row),
    name: row.name,
    station: row.station,
    preparationAreaId: row.preparation_area_id,
    connection: row.connection,
    address: row.address,
    ...(row.paper_width_mm !== null && { paperWidthMm: row.paper_width_mm }),
    ...(row.chars_per_line !== null && { charsPerLine: row.chars_per_line }),
  };
}

function mapSorted(row: SortedRow) {
  return { ...mapScope(row), name: row.name, sortOrder: row.sort_order };
}

function mapScope(row: BranchScopedRow): BranchRecord {
  return { id: row.id, organizationId: row.organization_id, branchId: row.branch_id };
}

function mapBlocking(row: BlockingColumns) {
  return {
    status: row.status ?? "active",
    blockedAt: row.blocked_at,
    blockedReason: row.blocked_reason ?? "",
  };
}
