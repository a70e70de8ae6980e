/*
 * Lets managers look after the staff with operative roles: accounts, PINs and pairing codes for
 * their devices. Routes that name an employee find him through requireStaffMember, which looks
 * only among those staffOf shows to that manager. Creating and editing share readEmployee for
 * validation, and present shapes the replies, adding what is derived from branches and devices.
 * Nobody is removed here; deletion only disables the account.
 */
import { randomInt } from "node:crypto";
import { nowIso } from "#src/lib/dates.ts";
import { canReachBranch, MANAGER_ROLES, requireBranch, requireRole } from "../access/callers.ts";
import { issuePairingCode } from "../access/pairingCodes.ts";
import { badRequest, requireById } from "../http/errors.ts";
import { type Json, oneOf, readBody, text, textList } from "../http/input.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import { addEmployee, hasPin, setPin } from "../organization/employees.ts";
import type { Employee, Organization } from "../organization/organization.ts";

type Manager = ReturnType<typeof requireRole>;

/**
 * Limits both whom these routes can touch and which roles they can give, so nobody can be promoted
 * out of the list.
 */
const OPERATIVE_ROLES: readonly Employee["role"][] = ["server", "cashier", "kitchen", "kitchen_manager"];

export const employeeRoutes = createRoutes();

employeeRoutes.get("/v1/admin/empleados", (c) => {
  const manager = requireRole(c, MANAGER_ROLES);
  return c.json({ items: staffOf(manager).map((employee) => present(manager.organization, employee)) });
});

employeeRoutes.post("/v1/admin/empleados", async (c) => {
  const manager = requireRole(c, MANAGER_ROLES);
  const { organization } = manager;
  // readEmployee throws before addEmployee runs, so invalid input creates no account.
  const employee = addEmployee(organization, readEmployee(manager, await readBody(c)));
  const temporaryPin = unusedPin(organization);
  setPin(organization, employee, temporaryPin, { mustChange: true });
  // The manager learns the temporary PIN from this reply and has to pass it on.
  return c.json({ employee: present(organization, employee), temporaryPin, pairingCode: null }, 201);
});

employeeRoutes.patch("/v1/admin/empleados/:id", async (c) => {
  const { manager, employee } = requireStaffMember(c);
  const body = await readBody(c);
  // Read before anything is assigned, so that an invalid status doesn't leave the employee half
  // edited.
  const status = oneOf(body, "status", ["active", "disabled"], employee.status);
  Object.assign(employee, readEmployee(manager, body, employee));
  setStatus(employee, status);
  return c.json(present(manager.organization, employee));
});

employeeRoutes.delete("/v1/admin/empleados/:id", (c) => {
  setStatus(requireStaffMember(c).employee, "disabled");
  return c.json({ ok: true });
});

employeeRoutes.post("/v1/admin/empleados/:id/pin/reset", async (c) => {
  const { manager, employee } = requireStaffMember(c);
  // Here the manager chooses the PIN, unlike on creation, where a random one is drawn. It is
  // marked as temporary in the same way.
  const temporaryPin = text(await readBody(c), "pin");
  setPin(manager.organization, employee, temporaryPin, { mustChange: true });
  return c.json({ id: employee.id, temporaryPin });
});

employeeRoutes.post("/v1/admin/empleados/:id/pairing-code", async (c) => {
  const { manager, employee } = requireStaffMember(c);
  const { organization } = manager;
  const body = await readBody(c);
  const deviceName = text(body, "deviceName");
  // Without a branch in the body, the organization's first one is proposed, yet it still has to
  // pass the check for this manager.
  const { pairingCode, expiresAt } = issuePairingCode(c.var.state, {
    organizationId: organization.id,
    branchId: requireBranch(manager, text(body, "branchId", organization.branches[0]?.id)).id,
    userId: employee.id,
    assignedUserId: employee.id,
    deviceName,
  });
  return c.json({ code: pairingCode, expiresAt, deviceName, intendedUserId: employee.id }, 201);
});

function staffOf({ organization, user }: Manager): Employee[] {
  // An employee with no branches is shown to every manager. Otherwise one shared branch is enough,
  // even if he also works in others that the manager can't reach.
  return organization.users.filter(
    ({ role, branchIds }) =>
      OPERATIVE_ROLES.includes(role) &&
      (branchIds.length === 0 || branchIds.some((id) => canReachBranch(user, id))),
  );
}

function requireStaffMember(c: RouteContext) {
  const manager = requireRole(c, MANAGER_ROLES);
  return {
    manager,
    employee: requireById(staffOf(manager), c.req.param("id") ?? "", "El empleado no existe."),
  };
}

/**
 * When editing, the current employee fills in for fields that the body leaves out; on creation
 * there is nothing to fall back on except an empty list of stations.
 */
function readEmployee(manager: Manager, body: Json, current?: Employee) {
  const branchIds = textList(body, "branchIds", current?.branchIds);
  if (branchIds.length === 0) throw badRequest("Selecciona al menos una sucursal.");
  for (const id of branchIds) {
    // Only added branches are checked. A manager who reaches branch A can save an employee of A
    // and B with both kept, but adding C requires reach over C.
    if (!current?.branchIds.includes(id)) requireBranch(manager, id);
  }
  // A station of a branch that he has left would hide every ticket from him.
  const stations = manager.organization.preparationAreas.filter(({ branchId }) =>
    branchIds.includes(branchId),
  );
  // Stations outside the chosen branches are dropped silently rather than refused. Moving someone
  // from branch A to B therefore removes his stations in A, even if the body doesn't mention them.
  const wanted = textList(body, "preparationAreaIds", current?.preparationAreaIds ?? []);
  return {
    displayName: text(body, "displayName", current?.displayName),
    role: oneOf(body, "role", OPERATIVE_ROLES, current?.role),
    branchIds,
    preparationAreaIds: wanted.filter((id) => stations.some((station) => station.id === id)),
  };
}

function setStatus(employee: Employee, status: Employee["status"]): void {
  employee.status = status;
  // Disabling someone twice keeps the first date, and activating him again clears it.
  employee.blockedAt = status === "active" ? null : (employee.blockedAt ?? nowIso());
}

function unusedPin({ users }: Organization): string {
  while (true) {
    // The upper bound is exclusive, so the numbers run from 0 to 999999. Padding keeps them at six
    // digits: 42 becomes 000042.
    const pin = String(randomInt(1_000_000)).padStart(6, "0");
    // Compared with all users of the organization, not just the operative staff, and drawn again
    // until nobody has it.
    if (!users.some((user) => hasPin(user, pin))) return pin;
  }
}

function pinStatusOf({ status, credential }: Employee) {
  // An active employee who has no credential yet is also reported as disabled, since he has no PIN
  // to enter.
  if (status !== "active" || !credential) return "disabled";
  return credential.mustChange ? "reset_required" : "active";
}

function present({ branches, devices }: Organization, employee: Employee) {
  const { id, organizationId, displayName, role, branchIds, preparationAreaIds, status, createdAt } =
    employee;
  const assigned = devices.filter((device) => device.assignedUserId === id && device.status === "active");
  // Devices that were never seen add nothing here. If none is left, the last access below is null.
  const visits = assigned.flatMap(({ lastSeenAt }) => lastSeenAt ?? []);
  return {
    id,
    organizationId,
    displayName,
    role,
    branchIds,
    branchNames: branches.filter((branch) => branchIds.includes(branch.id)).map(({ name }) => name),
    preparationAreaIds,
    status,
    pinStatus: pinStatusOf(employee),
    lastAccessAt: visits.sort().at(-1) ?? null,
    assignedDeviceCount: assigned.length,
    createdAt,
    updatedAt: createdAt,
  };
}
