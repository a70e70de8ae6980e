/*
 * Builds the rows to insert for the records of a workspace snapshot; it runs no SQL itself. The
 * row functions share helpers for the scope, access, blocking and choice columns, and those with
 * time columns take the stamp from the caller, so that one write can stamp its rows alike. Where a
 * missing area or branch list needs a default, the whole workspace is passed in to find it.
 */
import type { SqlValue } from "../database/localDatabase.ts";
import type { SqlRow } from "../database/sql.ts";
import { BAR_PREP_MINUTES, DEFAULT_PREP_MINUTES } from "../rules/orderVocabulary.ts";
import { DEFAULT_PRINTER_COLUMNS, DEFAULT_PRINTER_PAPER_WIDTH_MM } from "../rules/paperProfiles.ts";
import { STANDBY_DEVICE } from "../rules/standbyDevice.ts";
import type * as Records from "../rules/workspace.ts";
import type * as Rows from "./workspaceRows.ts";

// The records of a snapshot as table rows. Many come from the server unchecked, which is why even
// required fields have defaults here; a field with none becomes NULL, and the schema refuses the row.

/** Whatever is read back must be written, so a column that is missing here fails to compile. */
type Written<Row, Joined extends keyof Row = never> = SqlRow & Record<Exclude<keyof Row, Joined>, SqlValue>;

/**
 * This returns a plain SqlRow, so Written does not check its columns: a new organization column
 * has to be added here by hand.
 */
export function organizationRow(organization: Records.WorkspaceOrganization, at: string): SqlRow {
  const { id, name, country, currency, timezone } = organization;
  return {
    id,
    name,
    country,
    currency,
    timezone,
    business_day_cutoff_hour: organization.businessDayCutoffHour,
    cash_auto_close_enabled: organization.cashAutoCloseEnabled,
    created_at: at,
  };
}

/**
 * Branches stamped with the same time are read back in rowid order, that is, in the order of their
 * insertion.
 */
export function branchRow(branch: Records.WorkspaceBranch, at: string): Written<Rows.BranchRow> {
  const { id, name, address, timezone } = branch;
  return { id, organization_id: branch.organizationId, name, address, timezone, created_at: at };
}

/** Always the same row, whatever the server calls the device. */
export function deviceRow(device: Records.WorkspaceDevice, at: string): Written<Rows.DeviceRow> {
  // The server's id goes to device_id, from which mapDeviceRow takes it back; updated_at is what
  // loadLocalDeviceSettings sorts by.
  return {
    id: STANDBY_DEVICE.id,
    organization_id: device.organizationId,
    device_id: device.id,
    branch_id: device.branchId,
    name: device.name,
    type: device.type,
    platform: device.platform,
    ...blockingColumns(device),
    updated_at: at,
  };
}

export function userRow(user: Records.WorkspaceUser, at: string): Written<Rows.UserRow> {
  return {
    id: user.id,
    organization_id: user.organizationId,
    display_name: user.displayName,
    role: user.role,
    pin_enabled: Boolean(user.pinEnabled),
    ...blockingColumns(user),
    created_at: at,
  };
}

/** A user who lists no branch works in all of them. */
export function branchIdsOf(user: Records.WorkspaceUser, workspace: Records.Workspace): string[] {
  return user.branchIds.length > 0 ? user.branchIds : workspace.branches.map((branch) => branch.id);
}

export function branchAccessRows(user: Records.WorkspaceUser, branchIds: string[], at: string): SqlRow[] {
  return branchIds.map((branchId) => ({ ...accessColumns(user, at), branch_id: branchId }));
}

/**
 * A missing list gives no rows, and mapUser then reads it as an empty one; unlike branches, areas
 * have no default.
 */
export function areaAccessRows(user: Records.WorkspaceUser, at: string): SqlRow[] {
  const areaIds = user.preparationAreaIds ?? [];
  return areaIds.map((areaId) => ({ ...accessColumns(user, at), preparation_area_id: areaId }));
}

/** A room, a category, and the start of every other record with a name and a place in a list. */
export function sortedRow(
  record: Records.BranchRecord & { name: string; sortOrder: number },
): Written<Rows.SortedRow> {
  return { ...scopeColumns(record), name: record.name, sort_order: record.sortOrder };
}

export function tableRow(table: Records.WorkspaceTable): Written<Rows.TableRow> {
  return {
    ...scopeColumns(table),
    room_id: table.roomId,
    number: table.number,
    seats: table.seats,
    status: table.status,
    layout_x: table.layoutX,
    layout_y: table.layoutY,
    shape: table.shape,
  };
}

export function areaRow(area: Records.WorkspacePreparationArea): Written<Rows.AreaRow> {
  // A missing active counts as false here, unlike in choiceColumns, where only an explicit false
  // does.
  return { ...sortedRow(area), station: area.station, active: Boolean(area.active) };
}

/**
 * preparation_area_name is excluded from the check because it is a joined column of the row as
 * read, not one to write.
 */
export function menuItemRow(
  item: Records.WorkspaceMenuItem,
  workspace: Records.Workspace,
): Written<Rows.MenuItemRow, "preparation_area_name"> {
  // Only an explicit false counts, so an item that leaves the field out needs preparation;
  // mapPreparation reads null the same way.
  const requiresPreparation = item.requiresPreparation !== false;
  // The area is looked up for an item without one but stored only if the item needs preparation.
  // With a closed area and an active grill, such an item gets grill, and with requiresPreparation
  // false it gets null.
  const areaId = item.preparationAreaId ?? defaultAreaId(workspace, item.branchId);
  // The station picks the defaults: a bar item without course or time becomes a beverage with
  // BAR_PREP_MINUTES, any other a main with DEFAULT_PREP_MINUTES. A prepTimeMinutes of 0 is not
  // missing, so it goes through to the schema.
  const isDrink = item.station === "bar";
  return {
    ...scopeColumns(item),
    category_id: item.categoryId,
    name: item.name,
    kitchen_name: item.kitchenName ?? "",
    customer_name: item.customerName ?? "",
    public_name: item.publicName ?? "",
    price: item.price,
    station: item.station,
    show_on_sales_ticket: item.showOnSalesTicket !== false,
    requires_preparation: requiresPreparation,
    preparation_area_id: requiresPreparation ? areaId : null,
    default_course: item.defaultCourse ?? (isDrink ? "beverage" : "main"),
    prep_time_minutes: item.prepTimeMinutes ?? (isDrink ? BAR_PREP_MINUTES : DEFAULT_PREP_MINUTES),
    sort_order: item.sortOrder ?? 0,
    active: Boolean(item.active),
  };
}

export function comboGroupRow(group: Records.WorkspaceComboGroup, at: string): SqlRow {
  return { ...choiceGroupColumns(group, at), combo_menu_item_id: group.comboMenuItemId };
}

export function comboOptionRow(option: Records.WorkspaceComboOption, at: string): SqlRow {
  return {
    ...choiceColumns(option, at),
    combo_group_id: option.comboGroupId,
    menu_item_id: option.menuItemId,
    included_quantity: option.includedQuantity,
    extra_price: option.extraPrice,
  };
}

export function modifierGroupRow(group: Records.WorkspaceModifierGroup, at: string): SqlRow {
  return { ...choiceGroupColumns(group, at), menu_item_id: group.menuItemId, category_id: group.categoryId };
}

export function modifierRow(modifier: Records.WorkspaceModifier, at: string): SqlRow {
  return {
    ...choiceColumns(modifier, at),
    modifier_group_id: modifier.modifierGroupId,
    name: modifier.name,
    price_delta: modifier.priceDelta,
  };
}

export function cashRegisterRow(register: Records.WorkspaceCashRegister): Written<Rows.CashRegisterRow> {
  return { ...scopeColumns(register), name: register.name, status: register.status };
}

export function printerRow(
  printer: Records.WorkspacePrinter,
  workspace: Records.Workspace,
): Written<Rows.PrinterRow> {
  // A cashier printer gets no area by default, though one that is given is kept; other printers
  // take the default of their branch.
  const fallbackAreaId = printer.station === "cashier" ? null : defaultAreaId(workspace, printer.branchId);
  return {
    ...scopeColumns(printer),
    name: printer.name,
    station: printer.station,
    preparation_area_id: printer.preparationAreaId ?? fallbackAreaId,
    connection: printer.connection,
    address: printer.address,
    paper_width_mm: printer.paperWidthMm ?? DEFAULT_PRINTER_PAPER_WIDTH_MM,
    chars_per_line: printer.charsPerLine ?? DEFAULT_PRINTER_COLUMNS,
  };
}

export function paymentTerminalRow(terminal: Records.WorkspacePaymentTerminal, at: string): SqlRow {
  return {
    ...scopeColumns(terminal),
    name: terminal.name,
    provider: terminal.provider,
    integration_type: terminal.integrationType,
    provider_label: terminal.providerLabel,
    terminal_reference: terminal.terminalReference,
    notes: terminal.notes,
    status: terminal.status,
    created_at: at,
    updated_at: at,
  };
}

function defaultAreaId(workspace: Records.Workspace, branchId: string): string | null {
  // An active area wins; failing that, the first of the branch is taken even if inactive, and null
  // is left for a branch without areas. A closed area followed by an active grill gives grill; the
  // closed one alone gives itself.
  const areas = workspace.preparationAreas.filter((area) => area.branchId === branchId);
  return (areas.find((area) => area.active) ?? areas[0])?.id ?? null;
}

function choiceGroupColumns(group: Records.ChoiceGroup, at: string): SqlRow {
  return {
    ...choiceColumns(group, at),
    name: group.name,
    min_selected: group.minSelected,
    max_selected: group.maxSelected,
  };
}

/**
 * A missing active counts as true. Both time columns get the same stamp.
 */
function choiceColumns(choice: Records.BranchRecord & { sortOrder: number; active: boolean }, at: string) {
  return {
    ...scopeColumns(choice),
    sort_order: choice.sortOrder,
    active: choice.active !== false,
    created_at: at,
    updated_at: at,
  };
}

function scopeColumns(record: Records.BranchRecord) {
  return { id: record.id, organization_id: record.organizationId, branch_id: record.branchId };
}

function accessColumns(user: Records.WorkspaceUser, at: string): SqlRow {
  return { organization_id: user.organizationId, user_id: user.id, created_at: at };
}

/**
 * A record without blocking fields is stored as active with an empty reason; blocked_at alone has
 * no default.
 */
function blockingColumns(record: Records.Blockable) {
  return {
    status: record.status ?? "active",
    blocked_at: record.blockedAt,
    blocked_reason: record.blockedReason ?? "",
  };
}
