/*
 * Moves whole workspaces between devices and the backend: it uploads a local one, registers or
 * signs in to a restaurant, and issues and redeems the codes that link a further device. Requests
 * go through the account helpers, and each body is checked by a reader before its values are used.
 * Registration, sign-in and redemption share the onboarding fields and hand their reply to
 * mapBackendOnboardingResult, so the three give the app the same base shape. Sign-in and
 * redemption then add what only their replies hold, such as credentials.
 */
import { MINUTE_MS } from "#src/lib/dates.ts";
import * as read from "#src/lib/readers.ts";
import { jsonRequest } from "#src/store/api/http.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import type { WorkspaceOrganization } from "#src/store/rules/workspace.ts";
import { placeholderEmail } from "../../rules/placeholderEmail.ts";
import {
  createBackendOnboardingPayload,
  deviceNameOrDefault,
  mapBackendOnboardingResult,
  type OnboardedUser,
  type OnboardingReply,
  type RestaurantSignUpForm,
} from "../../rules/setup/backendOnboarding.ts";
import type { DeviceLinkSnapshot } from "../../rules/setup/deviceLinkSnapshot.ts";
import { normalizeCredentialEmail } from "../../rules/signIn/credentials.ts";
import { asReceived, wholeRecord, workspaceLists } from "../sharedReaders.ts";
import { type AccountConnection, postAccountJson, requestAccount } from "./accountRequest.ts";
import { sessionReply } from "./pinSessions.ts";

/** The device on whose behalf a workspace is uploaded. */
export type ImportingDevice = { id: string; branchId: string | null; name: string; platform: string };

type NewDevice = AccountConnection & { deviceName: string; devicePlatform: string };

/** It weighs megabytes, and the employee's session waits for it too. */
const UPLOAD_LIMIT_MS = 5 * MINUTE_MS;

/**
 * Kept as plain fields and not as a finished reader, so that sign-in and redemption can spread
 * them beside their own. The organization and the device need only be records: asReceived gives
 * them a type without checking their contents.
 */
const onboardingFields = {
  workspace: read.record({
    organization: read.map(read.anyRecord, asReceived<WorkspaceOrganization>),
    users: read.requiredList(asReceived<OnboardedUser>),
    ...workspaceLists,
  }),
  device: read.map(read.anyRecord, asReceived<OnboardingReply["device"]>),
};

/**
 * Every field is required text. A credential that lacks its salt, for instance, makes the whole
 * reply incomplete, instead of leaving a user whose PIN can't be checked.
 */
const credentialRecords = read.requiredList(
  read.record({
    id: read.text,
    organizationId: read.text,
    userId: read.text,
    email: read.text,
    pinHash: read.text,
    pinSalt: read.text,
    createdAt: read.text,
  }),
);

/**
 * The single accepted status is what tells this answer from a full sign-in, since both come from
 * the same login request.
 */
const setupNeeded = wholeRecord(
  read.record({
    status: read.oneOf(["needs_restaurant_setup"]),
    accountRegistrationId: read.text,
    email: read.text,
    setupToken: read.text,
    setupTokenExpiresAt: read.text,
  }),
);

const importedWorkspace = wholeRecord(read.record({ session: sessionReply }));
const loggedIn = read.record({
  ...onboardingFields,
  authCredentials: credentialRecords,
  session: sessionReply,
});
const linkCode = wholeRecord(read.record({ code: read.text, branchId: read.text, expiresAt: read.text }));
/**
 * No session is read here, unlike at sign-in: redeeming answers the workspace, its credentials and
 * the user that the link was made for.
 */
const redeemedLink = read.record({
  ...onboardingFields,
  authCredentials: credentialRecords,
  targetUserId: read.text,
});

/** Uploads a restaurant that exists only on this device. */
export async function importLocalWorkspaceWithBackend(
  input: AccountConnection & {
    actorUserId: string;
    actorPin: string;
    device: ImportingDevice;
    snapshot: DeviceLinkSnapshot;
  },
) {
  const { actorUserId, actorPin, snapshot } = input;
  const { id, branchId, name, platform } = input.device;
  // The device is rebuilt from four named fields, because a wider object also fits ImportingDevice
  // and its extra properties would otherwise be uploaded.
  const payload = { actorUserId, actorPin, device: { id, branchId, name, platform }, snapshot };
  const body = await postAccountJson(input, "/v1/local-workspaces/import", payload, UPLOAD_LIMIT_MS);
  return read.reply(importedWorkspace, body, "El backend devolvio una importacion local incompleta.");
}

export async function registerRestaurantWithBackend(input: NewDevice & { form: RestaurantSignUpForm }) {
  const payload = createBackendOnboardingPayload(input.form, input.deviceName, input.devicePlatform);
  const body = await requestAccount(input, "/v1/onboarding/restaurants", jsonRequest("POST", payload));
  const incomplete = "El backend devolvio una respuesta de alta incompleta.";
  // Only the workspace and the device are demanded of this reply, so a registration passes without
  // credentials or a session.
  return mapBackendOnboardingResult(read.reply(read.record(onboardingFields), body, incomplete));
}

export async function loginAccountWithBackend(input: NewDevice & { ownerEmail: string; ownerPin: string }) {
  const account = { ownerEmail: normalizeCredentialEmail(input.ownerEmail), ownerPin: input.ownerPin };
  const body = await postAccountJson(input, "/v1/accounts/login", { ...account, ...deviceFields(input) });
  // Login has two good answers, and the setup one must be tried first. A body with the status
  // needs_restaurant_setup has no workspace, so the demanding reader below would report it as an
  // incomplete session. Callers have to tell the two results apart.
  const setup = read.attempt(setupNeeded, body);
  if (setup) return setup;

  const reply = read.reply(loggedIn, body, "El backend devolvio una sesión incompleta.");
  const onboarded = mapBackendOnboardingResult(reply);
  // The role comes from the mapped owner, as the PIN session takes its own from the profile.
  const session = { ...reply.session, userRole: onboarded.ownerUser.role };
  return { ...onboarded, authCredentials: reply.authCredentials, session };
}

export async function createDeviceLinkCode(
  input: AccountConnection & {
    organizationId: string;
    branchId: string;
    actorUserId: string;
    actorRole: UserRole;
    snapshot: DeviceLinkSnapshot;
  },
) {
  const { organizationId, branchId, actorUserId, actorRole, snapshot } = input;
  const payload = { organizationId, branchId, actorUserId, actorRole, snapshot };
  const body = await postAccountJson(input, "/v1/device-links", payload);
  return read.reply(linkCode, body, "El backend devolvio un código de vinculacion incompleto.");
}

export async function redeemDeviceLinkCode(input: NewDevice & { code: string }) {
  const payload = { code: input.code.trim(), ...deviceFields(input) };
  const body = await postAccountJson(input, "/v1/device-links/redeem", payload);
  const reply = read.reply(redeemedLink, body, "El backend devolvio una vinculacion incompleta.");
  const { targetUserId, authCredentials } = reply;
  // The email is looked up among the users of the same reply. If the target isn't listed or has no
  // email, a placeholder is built from its id, so targetUserEmail is filled either way.
  const target = reply.workspace.users.find((user) => user.id === targetUserId);
  const targetUserEmail = target?.email ?? placeholderEmail(targetUserId);
  // The fields named after the spread win over fields of the same name in the mapped result.
  return { ...mapBackendOnboardingResult(reply), targetUserId, targetUserEmail, authCredentials };
}

/**
 * Used by sign-in and redemption. Registration passes the raw device name on to
 * createBackendOnboardingPayload instead.
 */
function deviceFields({ deviceName, devicePlatform }: NewDevice) {
  return { deviceName: deviceNameOrDefault(deviceName), devicePlatform };
}
