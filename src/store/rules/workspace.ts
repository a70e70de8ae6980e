import type { KitchenCourse } from "./kitchenCourses.ts";
import type { PrintLogo } from "./printLogo.ts";
import type { UserRole } from "./roles.ts";
import type { TicketSettingsRecord } from "./ticketSettings.ts";

/**
 * A restaurant's working data; money is in cents. An optional list that is absent leaves the stored
 * rows alone, while a list, even an empty one, replaces them. Reading the store gives none of them.
 */
export interface Workspace {
  organization: WorkspaceOrganization;
  branches: WorkspaceBranch[];
  device?: WorkspaceDevice | null;
  users: WorkspaceUser[];
  rooms: WorkspaceRoom[];
  tables: WorkspaceTable[];
  preparationAreas: WorkspacePreparationArea[];
  menuCategories: WorkspaceMenuCategory[];
  menuItems: WorkspaceMenuItem[];
  cashRegisters: WorkspaceCashRegister[];
  printers: WorkspacePrinter[];
  modifierGroups?: WorkspaceModifierGroup[];
  modifiers?: WorkspaceModifier[];
  menuComboGroups?: WorkspaceComboGroup[];
  menuComboOptions?: WorkspaceComboOption[];
  ticketSettings?: TicketSettingsRecord[];
  /** Null says that the organization has no logo. */
  printLogo?: PrintLogo | null;
  /** Merged into the stored terminals, never replacing them. */
  paymentTerminals?: WorkspacePaymentTerminal[];
}

export type WorkspaceWithoutMenu = Omit<Workspace, "menuCategories" | "menuItems">;

export interface WorkspaceOrganization {
  id: string;
  name: string;
  country: string;
  currency: string;
  timezone: string;
  /** Stored, like the next field, but not read back: an order's folio and the automatic corte ask the table. */
  businessDayCutoffHour?: number | null;
  cashAutoCloseEnabled?: boolean | null;
}

export interface WorkspaceBranch {
  id: string;
  organizationId: string;
  name: string;
  address: string;
  timezone: string;
}

export type AccessStatus = "active" | "disabled";

/** An absent `status` means active. */
export interface Blockable {
  status?: AccessStatus;
  blockedAt?: string | null;
  blockedReason?: string;
}

export interface WorkspaceDevice extends Blockable {
  id: string;
  organizationId: string;
  branchId: string | null;
  name: string;
  type: "terminal";
  platform: string;
}

/** This device as stored. */
export type LocalDeviceSettings = Required<WorkspaceDevice>;

export interface WorkspaceUser extends Blockable {
  id: string;
  organizationId: string;
  displayName: string;
  role: UserRole;
  pinEnabled: boolean;
  /** Given to the store, an empty list means every branch. */
  branchIds: string[];
  preparationAreaIds?: string[];
}

export interface BranchRecord {
  id: string;
  organizationId: string;
  branchId: string;
}

export interface WorkspaceRoom extends BranchRecord {
  name: string;
  sortOrder: number;
}

export type TableStatus = "free" | "occupied" | "bill" | "reserved" | "disabled";

export type TableShape = "square" | "rect" | "round";

export interface WorkspaceTable extends BranchRecord {
  roomId: string;
  number: string;
  seats: number;
  status: TableStatus;
  layoutX?: number | null;
  layoutY?: number | null;
  shape?: TableShape | null;
}

export interface WorkspacePreparationArea extends BranchRecord {
  name: string;
  station: "kitchen" | "bar";
  sortOrder: number;
  active: boolean;
}

export interface WorkspaceMenuCategory extends BranchRecord {
  name: string;
  sortOrder: number;
}

export interface WorkspaceMenuItem extends BranchRecord {
  categoryId: string;
  name: string;
  kitchenName: string;
  customerName: string;
  publicName: string;
  price: number;
  station: string;
  showOnSalesTicket: boolean;
  requiresPreparation: boolean;
  /** Null when the item needs no preparation; empty when its branch has no active area. */
  preparationAreaId: string | null;
  preparationAreaName: string | null;
  defaultCourse: KitchenCourse;
  prepTimeMinutes: number;
  sortOrder: number;
  active: boolean;
}

export interface WorkspaceCashRegister extends BranchRecord {
  name: string;
  status: "open" | "closed" | "disabled";
}

export interface WorkspacePrinter extends BranchRecord {
  name: string;
  station: "kitchen" | "bar" | "cashier";
  preparationAreaId: string | null;
  connection: "lan" | "bluetooth" | "windows";
  address: string;
  paperWidthMm?: number;
  charsPerLine?: number;
}

export interface ChoiceGroup extends BranchRecord {
  name: string;
  minSelected: number;
  maxSelected: number;
  sortOrder: number;
  active: boolean;
}

export interface WorkspaceModifierGroup extends ChoiceGroup {
  menuItemId: string;
  categoryId: string | null;
}

export interface WorkspaceModifier extends BranchRecord {
  modifierGroupId: string;
  name: string;
  priceDelta: number;
  sortOrder: number;
  active: boolean;
}

export interface WorkspaceComboGroup extends ChoiceGroup {
  comboMenuItemId: string;
}

export interface WorkspaceComboOption extends BranchRecord {
  comboGroupId: string;
  menuItemId: string;
  includedQuantity: number;
  extraPrice: number;
  active: boolean;
  sortOrder: number;
}

export interface WorkspacePaymentTerminal extends BranchRecord {
  name: string;
  provider: string;
  integrationType: string;
  providerLabel: string;
  terminalReference: string;
  notes: string;
  status: AccessStatus;
}

/** The branch that this device works for: its own, else the first. */
export function findWorkspaceBranch({ branches, device }: WorkspaceWithoutMenu): WorkspaceBranch | undefined {
  return branches.find(({ id }) => id === device?.branchId) ?? branches[0];
}

export function resolveWorkspaceBranchId(workspace: WorkspaceWithoutMenu): string | null {
  return findWorkspaceBranch(workspace)?.id ?? null;
}

export type WorkspaceSummary = Record<"branches" | "users" | "tables" | "menuItems" | "printers", number>;

export function summarizeWorkspace(workspace: Workspace): WorkspaceSummary {
  return {
    branches: workspace.branches.length,
    users: workspace.users.length,
    tables: workspace.tables.length,
    menuItems: workspace.menuItems.length,
    printers: workspace.printers.length,
  };
}

/** The name of the preparation area that a branch gets when it has none. */
export const DEFAULT_AREA_NAME = "Cocina";
