/*
 * Turns a code issued by a manager into a paired device with its own session. The claim ties the
 * code to an organization, a branch, the issuing user and a device name; pairing redeems it, looks
 * those records up again, enrolls the device and opens the session. After that the device renews
 * its session and fetches its workspace on its own credentials.
 */
import { nowIso } from "#src/lib/dates.ts";
import { MANAGER_ROLES, requireBranch, requireDevice, requireRole } from "../access/callers.ts";
import { issuePairingCode, redeemPairingCode } from "../access/pairingCodes.ts";
import { openSession } from "../access/sessions.ts";
import { notFound, requireById } from "../http/errors.ts";
import { readBody, text } from "../http/input.ts";
import { createRoutes } from "../http/routes.ts";
import { addDevice, isCutOff } from "../organization/devices.ts";
import type { Device, Organization } from "../organization/organization.ts";
import { buildWorkspace } from "../organization/workspace.ts";

const STALE_CODE = "El código de vinculación ya no es válido.";

export const pairingRoutes = createRoutes();

pairingRoutes.post("/v1/auth/device/claim", async (c) => {
  const caller = requireRole(c, MANAGER_ROLES);
  const body = await readBody(c);
  const claim = issuePairingCode(c.var.state, {
    organizationId: caller.organization.id,
    branchId: requireBranch(caller, text(body, "branchId")).id,
    userId: caller.user.id,
    deviceName: text(body, "deviceName"),
  });
  return c.json(claim, 201);
});

pairingRoutes.post("/v1/auth/device/pair", async (c) => {
  const { state } = c.var;
  const body = await readBody(c);
  // These fields are read before the code is redeemed, so a body that lacks one is refused with
  // the code still untouched.
  const identity = { fingerprint: text(body, "deviceFingerprint"), platform: text(body, "platform") };
  const code = redeemPairingCode(state, text(body, "pairingCode"));
  // The organization, the branch or the issuer may have gone since the code was issued. Each case
  // gives the same message as the others.
  const organization = requireById(state.organizations, code.organizationId, STALE_CODE);
  const branch = requireById(organization.branches, code.branchId, STALE_CODE);
  const issuer = requireById(organization.users, code.userId, STALE_CODE);
  // An organization marked for deletion can still be in the list, so finding it above isn't
  // enough.
  if (organization.deletion) throw notFound(STALE_CODE);

  const device = enrollDevice(organization, {
    ...identity,
    branchId: branch.id,
    name: code.deviceName,
    assignedUserId: code.assignedUserId,
  });
  // The session names the device and no user, while the workspace below carries the issuer's role
  // and identity.
  const session = openSession(state, { organizationId: organization.id, deviceId: device.id });
  return c.json({
    session: { ...session, deviceId: device.id },
    workspace: {
      organizationId: organization.id,
      organizationName: organization.profile.name,
      branchId: branch.id,
      branchName: branch.name,
      role: issuer.role,
      userId: issuer.id,
      userEmail: issuer.email ?? "",
      userDisplayName: issuer.displayName,
      locale: `es-${organization.profile.country}`,
    },
  });
});

pairingRoutes.post("/v1/auth/device/session/renew", (c) => {
  const { organization, device } = requireDevice(c);
  return c.json({
    session: openSession(c.var.state, { organizationId: organization.id, deviceId: device.id }),
  });
});

// Never answer 403 here: a device takes the server's own 403 for a revocation and wipes itself.
pairingRoutes.get("/v1/device/workspace", (c) => {
  const { organization, device } = requireDevice(c);
  return c.json({ ...buildWorkspace(organization, device), syncedAt: nowIso(), version: 1 });
});

/** A known installation stays the same device, unless it was cut off: its old tokens must stay dead. */
function enrollDevice(organization: Organization, fields: Partial<Device>): Device {
  // A device that was cut off is passed over even if its fingerprint matches, so that installation
  // is enrolled as a new device with another id.
  const known = organization.devices.find(
    (device) => device.fingerprint === fields.fingerprint && !isCutOff(organization, device),
  );
  if (!known) return addDevice(organization, fields);

  // Pairing wipes the device, so what it sent before says nothing about what it sends from now on.
  const { registersByDevice, receiptIds } = organization.sync;
  delete registersByDevice[known.id];
  for (const key of Object.keys(receiptIds)) {
    // The bar belongs to the test: without it, clearing a device `d1` would also clear the
    // receipts of `d12`.
    if (key.startsWith(`${known.id}|`)) delete receiptIds[key];
  }
  // The id survives while branch, name and assigned user come from the new code. `Object.assign`
  // copies undefined values as well, so an earlier assignment doesn't linger when the code has
  // none.
  return Object.assign(known, fields, { status: "active", updatedAt: nowIso() });
}
