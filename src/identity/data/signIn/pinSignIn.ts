/*
 * Checks a PIN offline against the credentials in the local database and turns a match into a
 * session. One path keeps a count of failures per organization and can answer that sign-in is
 * locked; the other skips that count and answers a session or null. Both match the PIN first, then
 * hand the matched user id to the same session lookup, which looks at the device, the employee and
 * the branch in that order. The session is made current only once all of that has passed.
 */
import { nowIso } from "#src/lib/dates.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { setCurrentLocalSession } from "#src/store/session/localSession.ts";
import { loadLocalDeviceSettings } from "#src/store/workspace/deviceSettings.ts";
import { DEVICE_REVOKED_CODE, DEVICE_REVOKED_MESSAGE } from "../../rules/revocation.ts";
import {
  getPinAttemptStatus,
  getPinAttemptsBeforeLock,
  type PinAttemptState,
  type PinAttemptStatus,
  type PinLock,
  registerFailedPinAttempt,
} from "../../rules/signIn/pinLockout.ts";
import {
  DEFAULT_PIN_CREDENTIAL_TTL_MS,
  findPinCredentialWithFreshness,
} from "../../rules/signIn/pinLookup.ts";
import { loadEnabledAuthCredentials } from "../credentials.ts";
import {
  DEVICE_BLOCKED_MESSAGE,
  loadActivePinUser,
  mayWorkInBranch,
  OTHER_BRANCH_MESSAGE,
} from "../pinUsers.ts";
import { clearPinAttemptState, loadPinAttemptState, savePinAttemptState } from "./pinAttemptLocks.ts";

const STALE_CREDENTIALS_MESSAGE =
  "Las credenciales locales caducaron por inactividad. Conéctate a internet y reinicia sesión para reactivarlas.";
const NO_PINS_MESSAGE =
  "Este equipo aún no tiene ningún PIN. Créalo en Tolmar Admin y conéctate a internet para usarlo aquí.";

/**
 * A refusal that says nothing about the PIN being wrong, so verifyLocalPinAttempt neither counts
 * it as a failure nor clears the count.
 */
type Unauthorized = { status: "unauthorized"; message: string; isDeviceRevoked?: boolean };

export type PinAttemptResult =
  | { status: "valid"; session: LocalSession; mustChange: boolean }
  | { status: "invalid"; failedAttempts: number; attemptsBeforeLock: number }
  | (Unauthorized & { expiredCredentialUserId?: string })
  | ({ status: "locked" } & PinLock);

/**
 * `missing` stands apart from `unauthorized` because verifyLocalPinAttempt counts it as a failed
 * PIN, while an unauthorized answer goes back to the caller with its message.
 */
type SessionLookup = { status: "valid"; session: LocalSession } | Unauthorized | { status: "missing" };

export async function loadLocalPinAttemptStatus(
  organizationId: string,
  now = nowIso(),
): Promise<PinAttemptStatus> {
  const state = await loadPinAttemptState(await getLocalDatabase(), organizationId);
  return getPinAttemptStatus(state, now);
}

/** One offline sign-in attempt. A valid one makes its session current and is all that clears the failures. */
export async function verifyLocalPinAttempt(
  pin: string,
  organizationId: string,
  now = nowIso(),
  { registerFailures = true, maxStalenessMs = DEFAULT_PIN_CREDENTIAL_TTL_MS } = {},
): Promise<PinAttemptResult> {
  const db = await getLocalDatabase();
  const state = await loadPinAttemptState(db, organizationId);
  const status = getPinAttemptStatus(state, now);
  // The lock comes before the credentials are even read, so a correct PIN is refused too while it
  // lasts, and no further failure is added.
  if (!status.canAttempt) return refusal(status);

  // With `registerFailures` off, the answer repeats the status read above: nothing is saved, and
  // `failedAttempts` doesn't include this attempt.
  const failure = async () =>
    refusal(registerFailures ? await countFailure(db, organizationId, state, now) : status);
  const credentials = await loadEnabledAuthCredentials(db);
  if (credentials.length === 0) return { status: "unauthorized", message: NO_PINS_MESSAGE };

  const match = findPinCredentialWithFreshness(pin, credentials, { now, maxStalenessMs });
  // The user id goes along so that the caller knows whose credentials expired. An expired result
  // without a credential falls through to the next check and counts as a failure.
  if (match.status === "expired" && match.credential) {
    const expiredCredentialUserId = match.credential.userId;
    return { status: "unauthorized", message: STALE_CREDENTIALS_MESSAGE, expiredCredentialUserId };
  }
  if (match.status !== "valid") return failure();

  const lookup = await loadLocalSessionForUser(match.credential.userId);
  if (lookup.status === "missing") return failure();
  if (lookup.status === "unauthorized") return lookup;

  // Only a usable session gets here, so a correct PIN on a disabled device leaves earlier failures
  // standing. If the clearing rejects, no session becomes current.
  await clearPinAttemptState(db, organizationId);
  setCurrentLocalSession(lookup.session);
  return { ...lookup, mustChange: match.credential.mustChange };
}

/** A plain sign-in that neither consults nor changes the lock. */
export async function verifyLocalPin(
  pin: string,
  now = nowIso(),
  { maxStalenessMs = DEFAULT_PIN_CREDENTIAL_TTL_MS } = {},
): Promise<LocalSession | null> {
  const credentials = await loadEnabledAuthCredentials(await getLocalDatabase());
  const match = findPinCredentialWithFreshness(pin, credentials, { now, maxStalenessMs });
  if (match.status !== "valid") return null;

  const lookup = await loadLocalSessionForUser(match.credential.userId);
  // A missing employee and a refused device or branch both end as null here; the message is
  // dropped.
  if (lookup.status !== "valid") return null;
  setCurrentLocalSession(lookup.session);
  return lookup.session;
}

/** The session the employee would have on this device, without making it current. */
export async function loadLocalSessionForUser(userId: string): Promise<SessionLookup> {
  const db = await getLocalDatabase();
  const device = await loadLocalDeviceSettings(db);
  // A device with no stored settings passes this check, but without a branch it can't get beyond
  // the one below.
  if (device?.status === "disabled") {
    return device.blockedReason === DEVICE_REVOKED_CODE
      ? { status: "unauthorized", message: DEVICE_REVOKED_MESSAGE, isDeviceRevoked: true }
      : { status: "unauthorized", message: DEVICE_BLOCKED_MESSAGE };
  }

  const user = await loadActivePinUser(db, userId);
  if (!user) return { status: "missing" };

  const deviceBranchId = device?.branchId;
  if (!deviceBranchId)
    return { status: "unauthorized", message: "Este dispositivo no tiene sucursal asignada." };

  if (!(await mayWorkInBranch(db, user, deviceBranchId))) {
    return { status: "unauthorized", message: OTHER_BRANCH_MESSAGE };
  }
  // The session takes the device's branch, whatever other branches the employee may work in.
  return { status: "valid", session: { ...user, branchId: deviceBranchId } };
}

async function countFailure(db: SqlHandle, organizationId: string, state: PinAttemptState, now: string) {
  const next = registerFailedPinAttempt(state, now);
  await savePinAttemptState(db, organizationId, next);
  // The status is read from the updated state, so a failure that brings on the lock is already
  // answered as locked.
  return getPinAttemptStatus(next, now);
}

function refusal(status: PinAttemptStatus): PinAttemptResult {
  const { failedAttempts } = status;
  if (status.canAttempt) {
    return {
      status: "invalid",
      failedAttempts,
      attemptsBeforeLock: getPinAttemptsBeforeLock(failedAttempts),
    };
  }
  return {
    status: "locked",
    failedAttempts,
    lockedUntil: status.lockedUntil,
    remainingMs: status.remainingMs,
  };
}
