/*
 * Holds the rules for employees: the roles they may have, the check on their form, the input made
 * from it, and the texts that describe them. The types build on one another: the form adds a
 * status to the input, and the employee adds an identity, a PIN state and dates to the form.
 * `toEmployeeInput` goes the other way and leaves the status behind, so a change of status doesn't
 * travel with it.
 */
import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";
import { formValidation } from "#src/lib/formValidation.ts";
import { isOneOf } from "#src/lib/isOneOf.ts";
import { isManagerRole, ROLE_LABELS } from "#src/store/rules/roles.ts";
import type { AccessStatus } from "#src/store/rules/workspace.ts";
import { DEVICE_NAME_MAX_LENGTH } from "./adminDeviceRules.ts";

/** The operative roles: the only ones that a device may give out. */
export const ADMIN_EMPLOYEE_ROLES = ["server", "cashier", "kitchen", "kitchen_manager"] as const;
export type AdminEmployeeRole = (typeof ADMIN_EMPLOYEE_ROLES)[number];

/**
 * Takes the names from `ROLE_LABELS`, so a role reads the same under both tables.
 * `Object.fromEntries` forgets which keys it was given; the cast restores them, and it holds
 * because each role of the list gets an entry.
 */
export const ADMIN_EMPLOYEE_ROLE_LABELS = Object.fromEntries(
  ADMIN_EMPLOYEE_ROLES.map((role) => [role, ROLE_LABELS[role]]),
) as Readonly<Record<AdminEmployeeRole, string>>;

export interface AdminEmployeeInput {
  displayName: string;
  role: AdminEmployeeRole;
  /** In the order in which they were chosen. */
  branchIds: string[];
  /** The stations that a cook sees; none means all of them. */
  preparationAreaIds: string[];
}

export interface AdminEmployeeForm extends AdminEmployeeInput {
  status: AccessStatus;
}

export interface AdminEmployee extends AdminEmployeeForm {
  id: string;
  organizationId: string;
  branchNames: string[];
  pinStatus: "active" | "reset_required" | "disabled";
  lastAccessAt: string | null;
  assignedDeviceCount: number;
  createdAt: string;
  updatedAt: string;
}

export const EMPLOYEE_STATUS_LABELS: Readonly<Record<AccessStatus, string>> = {
  active: "Activo",
  disabled: "Archivado",
};

export const canManageEmployees = isManagerRole;

const isAdminEmployeeRole = isOneOf(ADMIN_EMPLOYEE_ROLES);

/**
 * Tells whether stations mean anything for a role; `toEmployeeInput` empties them when they don't.
 */
export function worksAtStations(role: AdminEmployeeRole): boolean {
  return role === "kitchen" || role === "kitchen_manager";
}

/**
 * The role comes as a plain string, so that one outside the operative roles can be refused here.
 * The name is measured after trimming, so " A " is too short.
 */
export function validateAdminEmployeeForm(form: { displayName: string; role: string; branchIds: string[] }) {
  return formValidation({
    displayName: form.displayName.trim().length < 2 && "Captura el nombre del empleado.",
    role: !isAdminEmployeeRole(form.role) && "Selecciona un rol operativo.",
    branchIds: form.branchIds.length === 0 && "Selecciona al menos una sucursal.",
  });
}

/**
 * Clears the stations of a role that doesn't work at them, so a cook who becomes a cashier doesn't
 * carry the old ones along.
 */
export function toEmployeeInput(form: AdminEmployeeForm): AdminEmployeeInput {
  return {
    displayName: form.displayName.trim(),
    role: form.role,
    branchIds: form.branchIds,
    preparationAreaIds: worksAtStations(form.role) ? form.preparationAreaIds : [],
  };
}

/** An employee with no branch shows under every branch. */
export function employeesOfBranch(employees: readonly AdminEmployee[], branchId: string): AdminEmployee[] {
  // An empty `branchId` means no filter and lets everyone through.
  return employees.filter(
    ({ branchIds }) => !branchId || branchIds.length === 0 || branchIds.includes(branchId),
  );
}

export function describeEmployeeBranches(
  { branchNames, branchIds }: AdminEmployee,
  branches: readonly { id: string; name: string }[],
): string {
  // The names that came with the employee go first. Without them the ids are looked up, and an id
  // that isn't found is shown as it is, so the branch isn't lost from the text. An employee with
  // neither gives an empty string.
  const names =
    branchNames.length > 0 ? branchNames : branchIds.map((id) => branchNameOf(branches, id) ?? id);
  return names.join(", ");
}

/**
 * The device name is cut to the limit that the device forms enforce: "Tablet de " takes 10 of the
 * 120 characters and leaves 110 for the employee. The branch is the first one chosen, or undefined
 * when there is none.
 */
export function toPairingCodeRequest({ displayName, branchIds }: AdminEmployee) {
  return { deviceName: `Tablet de ${displayName}`.slice(0, DEVICE_NAME_MAX_LENGTH), branchId: branchIds[0] };
}

/**
 * Null stands for a shift that is still running. Parts that are zero are left out: 45 gives "45
 * min", 120 gives "2 h" and 135 gives "2 h 15 min", but 0 still gives "0 min".
 */
export function formatShiftDuration(totalMinutes: number | null): string {
  if (totalMinutes === null) return "En curso";
  const hours = Math.floor(totalMinutes / 60);
  const minutes = totalMinutes % 60;
  if (hours === 0) return `${minutes} min`;
  return minutes === 0 ? `${hours} h` : `${hours} h ${minutes} min`;
}
