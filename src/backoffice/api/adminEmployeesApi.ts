/*
 * Manages employees through the admin API: listing, creating, editing, archiving, resetting PINs
 * and issuing pairing codes. Each reply that carries data goes through a reader before the caller
 * sees it, and one bad employee fails the whole list. Looking up a single employee goes through
 * the full list, while changes address the employee's own path.
 */
import * as read from "#src/lib/readers.ts";
import { type AdminApiOptions, requestAdminApi } from "#src/store/api/adminApi.ts";
import { readAdminApi, requireListed } from "#src/store/api/adminReplies.ts";
import {
  ADMIN_EMPLOYEE_ROLES,
  type AdminEmployee,
  type AdminEmployeeForm,
  type AdminEmployeeInput,
} from "../rules/adminEmployeeRules.ts";

const EMPLOYEES_PATH = "/v1/admin/empleados";

/**
 * Accepts or refuses the array as a whole: a single item that is not a string makes it invalid.
 */
const textList = read.satisfying(
  (value): value is string[] => Array.isArray(value) && value.every((item) => typeof item === "string"),
);

/**
 * The order of the fields decides which error is reported when several are wrong, so role, status
 * and pinStatus stand first. An unknown role has its own message.
 */
const employee: read.Reader<AdminEmployee> = read.record({
  role: read.oneOf(ADMIN_EMPLOYEE_ROLES, "El backend devolvio un rol de empleado invalido."),
  status: read.oneOf(["active", "disabled"]),
  pinStatus: read.oneOf(["active", "reset_required", "disabled"]),
  id: read.text,
  organizationId: read.text,
  displayName: read.text,
  branchIds: textList,
  branchNames: textList,
  preparationAreaIds: read.list(read.text),
  lastAccessAt: read.nullable(read.text),
  assignedDeviceCount: read.number,
  createdAt: read.text,
  updatedAt: read.text,
});

const pairingCode = read.record({
  code: read.text,
  expiresAt: read.text,
  deviceName: read.text,
  intendedUserId: read.text,
});

/**
 * The temporary PIN is required here, so a creation reply without one is an error even if the
 * employee is complete.
 */
const creation = read.record({
  employee,
  temporaryPin: read.text,
  // Null, a missing value or any other falsy one reads as undefined. Anything else must be a
  // complete pairing code, or the whole reply is refused.
  pairingCode: (value) => (value ? pairingCode(value) : undefined),
});

/**
 * Unlike on creation, the temporary PIN may be absent and then reads as undefined.
 */
const pinReset = read.record({ id: read.text, temporaryPin: read.textOr(undefined) });

type AdminEmployeePairingCode = read.Result<typeof pairingCode>;
type AdminEmployeeCreateResult = read.Result<typeof creation>;
type AdminEmployeePinReset = read.Result<typeof pinReset>;

/**
 * Unwraps the items member of the reply. Archived employees are included, with the status
 * disabled.
 */
export function listAdminEmployees(options: AdminApiOptions): Promise<AdminEmployee[]> {
  return readAdminApi(read.member("items", read.list(employee)), { ...options, path: EMPLOYEES_PATH });
}

/** An employee as he is now. */
export async function getAdminEmployee(employeeId: string, options: AdminApiOptions): Promise<AdminEmployee> {
  // Fetches the list anew on each call, so the result does not depend on what a screen loaded
  // earlier.
  return requireListed(await listAdminEmployees(options), employeeId);
}

export function createAdminEmployee(
  body: AdminEmployeeInput,
  options: AdminApiOptions,
): Promise<AdminEmployeeCreateResult> {
  // Creating twice would add two employees. The lookFirst text names what to look at before trying
  // again when the outcome is unclear.
  return readAdminApi(creation, {
    ...options,
    method: "POST",
    path: EMPLOYEES_PATH,
    body,
    lookFirst: "los empleados",
  });
}

/**
 * Also restores an archived employee, by sending the status active along with the form.
 */
export function updateAdminEmployee(
  employeeId: string,
  body: AdminEmployeeForm,
  options: AdminApiOptions,
): Promise<AdminEmployee> {
  return readAdminApi(employee, { ...options, method: "PATCH", path: employeePath(employeeId), body });
}

/**
 * The caller chooses the PIN. One that is already in use rejects the promise with the server's
 * message.
 */
export function resetAdminEmployeePin(
  employeeId: string,
  pin: string,
  options: AdminApiOptions,
): Promise<AdminEmployeePinReset> {
  const path = `${employeePath(employeeId)}/pin/reset`;
  return readAdminApi(pinReset, { ...options, method: "POST", path, body: { pin } });
}

export function generateAdminEmployeePairingCode(
  employeeId: string,
  body: { deviceName: string; branchId?: string },
  options: AdminApiOptions,
): Promise<AdminEmployeePairingCode> {
  // The code is tied to the employee through the path; the body describes the device and may leave
  // the branch out.
  const path = `${employeePath(employeeId)}/pairing-code`;
  return readAdminApi(pairingCode, { ...options, method: "POST", path, body });
}

/** The employee loses access to the point of sale and keeps his history. */
export async function archiveAdminEmployee(employeeId: string, options: AdminApiOptions): Promise<void> {
  // Sent as DELETE, yet the record remains in the list as disabled. The reply's content is not
  // read.
  await requestAdminApi({ ...options, method: "DELETE", path: employeePath(employeeId) });
}

function employeePath(employeeId: string): string {
  // Encodes the id so that a character such as a slash stays within its own path segment.
  return `${EMPLOYEES_PATH}/${encodeURIComponent(employeeId)}`;
}
