/*
 * Lets managers list, edit and revoke the devices of their organization, limited to the branches
 * they can reach. The edit and revoke routes find their device through requireManagedDevice, and
 * both listings go through listDevices with a different test for what belongs in them. describe
 * gives the fields that listings and the edit reply share, while each of them words the status its
 * own way.
 */
import { nowIso } from "#src/lib/dates.ts";
import { canReachBranch, MANAGER_ROLES, requireBranch, requireRole } from "../access/callers.ts";
import { conflict, requireById } from "../http/errors.ts";
import { oneOf, readBody, text, textOrNull } from "../http/input.ts";
import { sliceOf } from "../http/lists.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import type { Device, Organization } from "../organization/organization.ts";

const PLATFORMS = ["ios", "android", "web", "windows"];

export const deviceRoutes = createRoutes();

deviceRoutes.get("/v1/admin/devices", (c) => {
  const { organization, user } = requireRole(c, MANAGER_ROLES);
  return listDevices(c, organization, ({ branchId }) => canReachBranch(user, branchId));
});

deviceRoutes.get("/v1/admin/sucursales/:branchId/devices", (c) => {
  const caller = requireRole(c, MANAGER_ROLES);
  // The branch is checked once here, so the filter below only has to compare ids.
  const branch = requireBranch(caller, c.req.param("branchId"));
  return listDevices(c, caller.organization, ({ branchId }) => branchId === branch.id);
});

deviceRoutes.patch("/v1/admin/usuarios/dispositivos/:id", async (c) => {
  const { caller, device } = requireManagedDevice(c);
  const { organization } = caller;
  // A revoked device can't be brought back through this route. The check comes first, before the
  // body is looked at.
  if (device.status === "revoked") throw conflict("El dispositivo fue revocado.");
  const body = await readBody(c);
  const branchId = textOrNull(body, "branchId", device.branchId);
  const assignedUserId = textOrNull(body, "assignedUserId", device.assignedUserId);
  // The device's present branch was checked when it was looked up; this covers the branch it moves
  // to. A null branch needs no check and leaves the device without one.
  if (branchId) requireBranch(caller, branchId);
  const assignee = assignedUserId
    ? requireById(organization.users, assignedUserId, "El empleado no existe.")
    : null;

  // The arguments are evaluated before anything is assigned, so a refused name or status leaves
  // the device as it was.
  Object.assign(device, {
    name: text(body, "name", device.name),
    status: oneOf(body, "status", ["active", "disabled", "lost"], device.status),
    branchId,
    assignedUserId,
    updatedAt: nowIso(),
  });
  // Unlike the lists, this reply gives the status as stored, so a device just marked as lost comes
  // back as lost.
  return c.json({
    ...describe(organization, device),
    organizationId: organization.id,
    name: device.name,
    status: device.status,
    assignedUserId,
    assignedUserName: assignee?.displayName ?? null,
    updatedAt: device.updatedAt,
  });
});

// The device stays in the organization with a new status. Revoking it a second time succeeds too
// and only renews updatedAt.
deviceRoutes.post("/v1/admin/devices/:id/revoke", (c) => {
  Object.assign(requireManagedDevice(c).device, { status: "revoked", updatedAt: nowIso() });
  return c.json({ ok: true });
});

function requireManagedDevice(c: RouteContext) {
  const caller = requireRole(c, MANAGER_ROLES);
  // Filtering before the lookup makes a device of an unreachable branch give the same error as an
  // id that doesn't exist.
  const reachable = caller.organization.devices.filter(({ branchId }) =>
    canReachBranch(caller.user, branchId),
  );
  return { caller, device: requireById(reachable, c.req.param("id") ?? "", "El dispositivo no existe.") };
}

function listDevices(c: RouteContext, organization: Organization, isListed: (device: Device) => boolean) {
  const { items, total } = sliceOf(c, organization.devices.filter(isListed));
  const devices = items.map((device) => ({
    ...describe(organization, device),
    deviceName: device.name,
    // Lists have no word for a lost device, which is cut off like a revoked one.
    status: device.status === "lost" ? "revoked" : device.status,
    totpEnrolled: false,
  }));
  return c.json({ devices, total });
}

function describe({ branches }: Organization, device: Device) {
  const { id, appVersion, branchId, lastSeenAt, createdAt } = device;
  // Platforms outside the list are reported as unknown, while the stored value stays untouched.
  const platform = PLATFORMS.includes(device.platform) ? device.platform : "unknown";
  const branchName = branches.find((branch) => branch.id === branchId)?.name ?? null;
  return { id, platform, appVersion, branchId, branchName, lastSeenAt, createdAt };
}
