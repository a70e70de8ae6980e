/*
 * Assembles the workspace that a device receives from the organization's current lists. Most lists
 * are passed on as they are, by reference, so a caller must not change the result. Users, the
 * device and registers are converted first, and inactive rooms are left out. The user and device
 * conversions also feed `publishEdits`, which keeps the sync records in agreement with this
 * workspace.
 */
import type { Workspace } from "#src/store/rules/workspace.ts";
import { listRecords } from "../sync/records.ts";
import type { Device, Employee, Organization, Row } from "./organization.ts";

/** What a device stores of the organization. Every optional list is carried, so none goes stale there. */
export function buildWorkspace(organization: Organization, device: Device): Required<Workspace> {
  return {
    organization: { id: organization.id, ...organization.profile },
    branches: organization.branches,
    device: workspaceDevice(organization, device),
    users: organization.users.map(workspaceUser),
    rooms: organization.rooms.filter((room) => room.active),
    tables: organization.tables,
    preparationAreas: organization.preparationAreas,
    menuCategories: organization.menuCategories,
    menuItems: organization.menuItems,
    modifierGroups: organization.modifierGroups,
    modifiers: organization.modifiers,
    menuComboGroups: organization.menuComboGroups,
    menuComboOptions: organization.menuComboOptions,
    cashRegisters: registersWithStatus(organization),
    printers: organization.printers,
    paymentTerminals: organization.paymentTerminals,
    ticketSettings: organization.ticketSettings,
    printLogo: organization.printLogo,
  };
}

export function workspaceUser(employee: Employee): Row<"users"> {
  // Takes out the fields that exist only on the server's `Employee`. The PIN hash therefore stays
  // out of user rows; `publishEdits` publishes it in a `user_credential` record of its own.
  const { email: _email, credential: _credential, createdAt: _createdAt, ...user } = employee;
  return user;
}

export function workspaceDevice(
  organization: Organization,
  device: Device,
): NonNullable<Workspace["device"]> {
  // Devices know only two states here, so "lost" and "revoked" are reported as "disabled" too.
  return {
    id: device.id,
    organizationId: organization.id,
    branchId: device.branchId,
    name: device.name,
    type: "terminal",
    platform: device.platform,
    status: device.status === "active" ? "active" : "disabled",
    blockedAt: null,
    blockedReason: "",
  };
}

/**
 * Whether a register is open follows from the `cash_shift` records, not from its stored status. A
 * register stored as "closed" comes out as "open" while one of its shifts is open. Only "disabled"
 * is kept as stored, even if a shift is still open.
 */
function registersWithStatus(organization: Organization): Row<"cashRegisters">[] {
  const openShifts = listRecords(organization, "cash_shift").filter(
    ({ payload }) => payload.status === "open",
  );
  const openIds = new Set(openShifts.map(({ payload }) => payload.cashRegisterId));
  return organization.cashRegisters.map((register) =>
    register.status === "disabled"
      ? register
      : { ...register, status: openIds.has(register.id) ? "open" : "closed" },
  );
}
