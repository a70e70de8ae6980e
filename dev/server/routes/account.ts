/*
 * Serves PIN sign-in, PIN changes, the account profile, deletion requests and the import of a
 * device's local restaurant. Sign-in and import both end in `checkPin`, which admits the device
 * before it looks at the employee, and then in `sessionFor`, which opens the session. An import
 * first adds the organization if the server doesn't have it, so that the same check can succeed.
 * Routes change the organization objects in place.
 */
import { DAY_MS, nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { ADMIN_ROLES, admitDevice, canReachBranch, requireEmployee, requireRole } from "../access/callers.ts";
import { openSession } from "../access/sessions.ts";
import { countAttempt, forgetAttempts } from "../access/throttle.ts";
import { isoFromNow } from "../expiry.ts";
import { ApiError, badRequest, notFound } from "../http/errors.ts";
import { anyText, type Json, object, readBody, text } from "../http/input.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import { addDevice } from "../organization/devices.ts";
import { hasPin, setPin } from "../organization/employees.ts";
import { createImportedRestaurant } from "../organization/importedRestaurant.ts";
import type { Device, Employee, Organization } from "../organization/organization.ts";

const PURGE_DELAY_MS = 30 * DAY_MS;

/**
 * What a sign-in claims, still unchecked; `checkPin` turns it into a `SignedIn` or throws.
 */
type PinProof = { organizationId: string; userId: string; deviceId: string; pin: string };

type SignedIn = { organization: Organization; user: Employee; device: Device };

export const accountRoutes = createRoutes();

accountRoutes.post("/v1/account/device-pin", async (c) => {
  const { organization, user } = requireEmployee(c);
  // `setPin` throws on a malformed or taken PIN, so the reply below means that the PIN was stored.
  setPin(organization, user, text(await readBody(c), "pin"));
  return c.json({ ok: true });
});

accountRoutes.post("/v1/account-sessions/pin", async (c) => {
  const body = await readBody(c);
  const signedIn = checkPin(c, {
    organizationId: text(body, "organizationId"),
    userId: text(body, "userId"),
    deviceId: text(body, "deviceId"),
    pin: text(body, "pin"),
  });
  return c.json({ session: sessionFor(c, signedIn), profile: accountProfile(signedIn) });
});

accountRoutes.post("/v1/account-sessions/pin/change", async (c) => {
  const body = await readBody(c);
  const caller = requireEmployee(c, anyText(body, "accessToken", ""));
  // `mustChange` isn't passed and defaults to false, so choosing a new PIN also ends any demand to
  // change it.
  setPin(caller.organization, caller.user, text(body, "newPin"));
  return c.json({ session: sessionFor(c, caller) });
});

accountRoutes.get("/v1/account/profile", (c) => {
  const { organization, user, device } = requireEmployee(c);
  // An employee's session may have no device, but the profile describes one.
  if (!device) throw notFound("La sesión no pertenece a un dispositivo.");
  return c.json(accountProfile({ organization, user, device }));
});

accountRoutes.post("/v1/account/deletion-requests", async (c) => {
  const { organization, device } = requireRole(c, ["owner"]);
  const reason = anyText(await readBody(c), "reason", "");
  // Only the first request counts. A repeated one leaves its reason, dates and device as they are
  // and gets the same id back. From here on `isCutOff` is true for every device except the one
  // stored.
  organization.deletion ??= {
    id: createLocalId("deletion"),
    reason,
    requestedAt: nowIso(),
    scheduledPurgeAt: isoFromNow(PURGE_DELAY_MS),
    deviceId: device?.id ?? null,
  };
  const { id, requestedAt, scheduledPurgeAt } = organization.deletion;
  return c.json({ id, status: "pending", requestedAt, scheduledPurgeAt }, 201);
});

// An import never replaces a restaurant that the server knows: there it is just another PIN sign-in.
accountRoutes.post("/v1/local-workspaces/import", async (c) => {
  const body = await readBody(c);
  const workspace = object(object(body, "snapshot"), "workspace");
  const device = object(body, "device");
  const proof = {
    organizationId: text(object(workspace, "organization"), "id"),
    userId: text(body, "actorUserId"),
    deviceId: text(device, "id"),
    pin: text(body, "actorPin"),
  };
  const { organizations } = c.var.state;
  // `importRestaurant` finishes before the push, so an import that throws leaves no half-built
  // restaurant in the list.
  if (!organizations.some(({ id }) => id === proof.organizationId)) {
    organizations.push(importRestaurant(workspace, device, proof));
  }
  // Runs for new and known restaurants alike. After a fresh import it finds the device and the PIN
  // that `importRestaurant` has just stored from the same proof.
  return c.json({ session: sessionFor(c, checkPin(c, proof)) });
});

function importRestaurant(workspace: Json, device: Json, proof: PinProof): Organization {
  const organization = createImportedRestaurant(workspace);
  const actor = organization.users.find(({ id }) => id === proof.userId);
  // The person importing must be among the uploaded users and hold an administrator role there.
  if (!actor || !ADMIN_ROLES.includes(actor.role)) throw wrongAccount();
  // Uploaded users have no credentials yet, so this PIN can't clash with a colleague's.
  setPin(organization, actor, proof.pin);
  // Keeps the id from the upload, because `checkPin` refuses a device that the organization
  // doesn't list.
  addDevice(organization, {
    id: proof.deviceId,
    branchId: text(device, "branchId"),
    name: text(device, "name"),
    platform: text(device, "platform"),
  });
  return organization;
}

/**
 * The order matters: organization and device come first, so a refused device uses up none of the
 * employee's attempts. Only then is the attempt counted and the PIN compared.
 */
function checkPin(c: RouteContext, proof: PinProof): SignedIn {
  const { state } = c.var;
  const organization = state.organizations.find(({ id }) => id === proof.organizationId);
  // An unknown organization makes the left side undefined, so it gets the same error as an unknown
  // device.
  if (!organization?.devices.some(({ id }) => id === proof.deviceId)) throw wrongAccount();
  const device = admitDevice(c, organization, proof.deviceId);
  if (device.status === "disabled") {
    throw new ApiError(403, "Este dispositivo está suspendido.", { code: "DEVICE_DISABLED" });
  }

  // The key has no device in it, so attempts for one employee add up across all devices of the
  // organization.
  const attempt = `pin:${organization.id}:${proof.userId}`;
  // Counted before the PIN is compared, so that failures stay on the count; only a successful
  // sign-in clears it.
  countAttempt(state, attempt);
  const user = organization.users.find(({ id }) => id === proof.userId);
  const mayWorkHere = user?.status === "active" && canReachBranch(user, device.branchId);
  // An unknown user, an inactive one, one from another branch and a wrong PIN all get the same
  // answer, so the reply doesn't tell which it was.
  if (!user || !mayWorkHere || !hasPin(user, proof.pin)) throw wrongAccount();
  forgetAttempts(state, attempt);
  return { organization, user, device };
}

function wrongAccount(): ApiError {
  return badRequest("Correo o PIN incorrecto", "ACCOUNT_VALIDATION_ERROR");
}

function sessionFor(c: RouteContext, holder: Omit<SignedIn, "device"> & { device: Device | null }) {
  const { organization, user, device } = holder;
  return openSession(c.var.state, { organizationId: organization.id, userId: user.id, deviceId: device?.id });
}

/**
 * The organization reads as "cancelled" as soon as a deletion is requested, not when the purge is
 * due. An employee with an email is reported as verified since their creation; without one the
 * date is null.
 */
function accountProfile({ organization, user, device }: SignedIn) {
  const { id: organizationId, profile, registeredAt, deletion } = organization;
  const { displayName, createdAt, role, pinEnabled } = user;
  const { branchId, name, platform, status, lastSeenAt } = device;
  const email = user.email ?? "";
  return {
    account: { email, displayName, emailVerifiedAt: email ? createdAt : null, status: "active", createdAt },
    user: { id: user.id, organizationId, email, displayName, role, pinEnabled },
    organization: { id: organizationId, ...profile, status: deletion ? "cancelled" : "active", registeredAt },
    device: { id: device.id, organizationId, branchId, name, platform, status, lastSeenAt },
  };
}
