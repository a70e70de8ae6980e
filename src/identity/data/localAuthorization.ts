/*
 * Turns a typed PIN into an employee of this device and decides who answers for a sensitive
 * action. Both authorization entry points hand the decision rules a copy of the request with a
 * lookup bound to the local database, so the rules call back here only when they have a PIN to
 * resolve. That lookup and the plain employee check share one identification path, which differs
 * only in its refusal texts. Every refusal is thrown as an error whose message is in Spanish.
 */
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { migrateLocalDatabase } from "#src/store/migration/migrate.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { loadLocalDeviceSettings } from "#src/store/workspace/deviceSettings.ts";
import type { AuthorizationRequest, PinnedAuthorizer } from "../rules/authorization.ts";
import { assertSensitiveActionAuthorized, type SensitiveActionRequest } from "../rules/sensitiveActions.ts";
import { type FreshnessOptions, findPinCredentialWithFreshness } from "../rules/signIn/pinLookup.ts";
import {
  resolveCurrentOrPinnedAuthorization,
  resolveRequiredPinnedAuthorization,
} from "./authorizationDecision.ts";
import { loadEnabledAuthCredentials } from "./credentials.ts";
import {
  DEVICE_BLOCKED_MESSAGE,
  loadActivePinUser,
  mayWorkInBranch,
  OTHER_BRANCH_MESSAGE,
} from "./pinUsers.ts";

/**
 * One text for each way a PIN can fail, so that the same lookup can speak of an authorizer or of
 * the employee himself.
 */
type Refusals = { expired: string; incorrect: string; missing: string };

const AUTHORIZER_REFUSALS: Refusals = {
  expired: "PIN autorizador caducado. Conecta a internet para refrescar credenciales.",
  incorrect: "PIN autorizador incorrecto.",
  missing: "El usuario autorizador no existe o no tiene PIN activo.",
};

const EMPLOYEE_REFUSALS: Refusals = {
  expired: "PIN caducado. Conecta a internet para refrescar credenciales.",
  incorrect: "PIN incorrecto.",
  missing: "El usuario no existe o no tiene PIN activo.",
};

/**
 * Who authorizes the action: the owner of the given PIN, else the signed-in employee when his role
 * suffices. Throws `AuthorizationPinRequiredError` when a PIN has to be asked for.
 */
export function resolveLocalAuthorization(db: LocalDatabase, request: AuthorizationRequest) {
  return resolveCurrentOrPinnedAuthorization(withLocalLookup(db, request));
}

/** For actions that are always confirmed with a PIN, whoever is signed in. */
export function requirePinnedLocalAuthorization(db: LocalDatabase, request: AuthorizationRequest) {
  return resolveRequiredPinnedAuthorization(withLocalLookup(db, request));
}

/**
 * Three checks run in order: the PIN must identify an active user, that user must have access to
 * the device's branch, and his role must cover the requested action. The first to fail throws, so
 * a PIN from another branch is refused for its branch before its role is looked at. The result
 * carries the action it was granted for.
 */
async function findPinnedLocalAuthorizer(
  db: LocalDatabase,
  pin: string,
  request: SensitiveActionRequest,
  options: FreshnessOptions = {},
): Promise<PinnedAuthorizer> {
  const authorizer = await identifyByPin(db, pin, AUTHORIZER_REFUSALS, options);
  if (!(await mayWorkInBranch(db, authorizer, authorizer.branchId))) throw new Error(OTHER_BRANCH_MESSAGE);
  assertSensitiveActionAuthorized(authorizer.role, request);
  // The action is recorded with the authorizer, which ties this approval to the one request that
  // was checked.
  return { ...authorizer, authorizedAction: request.action };
}

/** The active employee whose PIN this is, whatever his role. */
export function requireActiveLocalUserPin(db: LocalDatabase, pin: string, options: FreshnessOptions = {}) {
  return identifyByPin(db, pin, EMPLOYEE_REFUSALS, options);
}

function withLocalLookup(db: LocalDatabase, request: AuthorizationRequest) {
  // The spread comes first, so this lookup replaces one that the request might already carry. It
  // passes no freshness options, which leaves the defaults of the PIN lookup in force.
  const findPinnedAuthorizer = (pin: string, action: SensitiveActionRequest) =>
    findPinnedLocalAuthorizer(db, pin, action);
  return { ...request, findPinnedAuthorizer };
}

/** Only reads: a wrong PIN here neither counts towards the sign-in lock nor is stopped by it. */
async function identifyByPin(
  db: LocalDatabase,
  pin: string,
  refusals: Refusals,
  freshness: FreshnessOptions,
): Promise<LocalSession> {
  // Migration has to come before the first query, since the reads below rely on the current
  // tables.
  await migrateLocalDatabase(db);
  const device = await loadLocalDeviceSettings(db);
  // Checked before the PIN, so a disabled device gives the same answer to a right and a wrong one.
  // A device without stored settings passes this check.
  if (device?.status === "disabled") throw new Error(DEVICE_BLOCKED_MESSAGE);

  const credentials = await loadEnabledAuthCredentials(db);
  const match = findPinCredentialWithFreshness(pin, credentials, freshness);
  // An expired match is told apart from a wrong PIN because going online can cure it. Whatever
  // else is not valid counts as incorrect.
  if (match.status === "expired") throw new Error(refusals.expired);
  if (match.status !== "valid") throw new Error(refusals.incorrect);

  // A credential may outlive its user's right to use it, so the user row is read again: one who
  // was deactivated, or whose PIN was switched off, ends here as missing.
  const user = await loadActivePinUser(db, match.credential.userId);
  if (!user) throw new Error(refusals.missing);
  // The branch comes from the device settings and not from the user's own branches, so the branch
  // check in the authorizer lookup compares him with the place where the PIN was typed.
  return { ...user, branchId: device?.branchId ?? "" };
}
