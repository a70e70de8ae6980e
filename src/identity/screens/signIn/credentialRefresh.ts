/*
 * Brings the device's users, access rights and credentials up to date from the server, by one of
 * two paths. With a stored access token it pulls the workspace, stores it, has the current session
 * reviewed against it, and then pulls credentials and operational changes. With a typed PIN it
 * opens a session and uses that for the credential pull and the device's renewal. The first path
 * throws on a revocation and gives up quietly on other failed workspace pulls, while the second
 * turns an error from its server and database work into a result.
 */
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { loadAvailableAccessToken } from "#src/store/session/accessToken.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { loadLocalDeviceSettings } from "#src/store/workspace/deviceSettings.ts";
import { replaceWorkspace } from "#src/store/workspace/storeWorkspace.ts";
import { upsertWorkspaceUsersAndAccess } from "#src/store/workspace/upsertUsers.ts";
import {
  clearLocalWorkspaceStateCache,
  invalidateLocalWorkspaceState,
} from "#src/store/workspace/workspaceState.ts";
import { pullCredentialsFromBackend, pullOperationalChangesFromBackend } from "#src/sync/data/syncRun.ts";
import { createBackendPinSession } from "../../api/account/pinSessions.ts";
import { renewDeviceSessionIfNeeded } from "../../api/deviceSession.ts";
import { pullDeviceWorkspace } from "../../api/deviceWorkspace.ts";
import { markCredentialsConfirmed } from "../../data/credentials.ts";
import { holdsRestaurant } from "../../data/localRestaurant.ts";
import { resolveBackendPinSessionDeviceId } from "../../data/signIn/backendPinSession.ts";
import { PIN_LOST_MESSAGE } from "../../data/signIn/sessionAccess.ts";
import { BackendDeviceRevokedError, DEVICE_REVOKED_CODE } from "../../rules/revocation.ts";
import { reviewSession } from "./sessionReview.ts";

/**
 * Learns of new employees, changed PINs and this device's standing. It also makes the stored credentials fresh.
 * Throws `BackendDeviceRevokedError` when the device has been unlinked.
 */
export async function refreshUsersAndCredentials(): Promise<void> {
  const accessToken = await loadAvailableAccessToken();
  if (!accessToken) return;
  const pull = await pullDeviceWorkspace({ apiBaseUrl: getDarvoApiBaseUrl(), accessToken });
  if (!pull.ok && pull.kind === "revoked") throw new BackendDeviceRevokedError(pull.message);
  if (!pull.ok) return;
  const db = await getLocalDatabase();
  // The pull takes time, and the device may have been wiped or paired with another restaurant
  // meanwhile. A workspace of an organization that it doesn't hold is dropped here, before
  // anything is written.
  if (!(await holdsRestaurant(db, pull.workspace.organization.id))) return;

  void renewDeviceSessionIfNeeded({ accessToken });
  // The order matters: the review judges the session by what the device holds, so the new access
  // has to be stored first. The two pulls after it may fail without undoing that.
  await storeAccess(db, pull.workspace);
  await reviewSession();
  await pullCredentialsFromBackend(db, { accessToken }).catch(() => undefined);
  await pullOperationalChangesFromBackend(db).catch(() => undefined);
  clearLocalWorkspaceStateCache();
}

/** A device that was given another branch needs that branch's tables and menu too, and its name on the screen. */
async function storeAccess(db: LocalDatabase, workspace: Workspace): Promise<void> {
  const stored = await loadLocalDeviceSettings(db);
  // Without stored settings the right side is undefined, which differs from null and from any
  // branch id, so the whole workspace is replaced. A device without a branch on both sides
  // compares null with null and counts as unmoved.
  const hasMoved = workspace.device && (workspace.device.branchId ?? null) !== stored?.branchId;
  if (!hasMoved) return upsertWorkspaceUsersAndAccess(db, workspace);

  await replaceWorkspace(db, workspace);
  if (getCurrentLocalSession()) clearLocalWorkspaceStateCache();
  else invalidateLocalWorkspaceState();
}

type Reactivation = { reactivated: boolean; message?: string };

/** Lets the typed PIN prove the employee to the server. The session it yields serves these calls only. */
export async function reactivateExpiredCredential(
  workspace: Workspace,
  userId: string,
  pin: string,
): Promise<Reactivation> {
  const employee = { organizationId: workspace.organization.id, userId };
  const deviceId = resolveBackendPinSessionDeviceId(workspace.device);
  try {
    const { session } = await createBackendPinSession({
      apiBaseUrl: getDarvoApiBaseUrl(),
      ...employee,
      deviceId,
      pin,
    });
    const db = await getLocalDatabase();
    await pullCredentialsFromBackend(db, session);
    await renewDeviceSessionIfNeeded({ accessToken: session.accessToken, force: true });
    // Reached only if the pull and the renewal went through. A throw in either leaves the
    // credentials unconfirmed.
    await markCredentialsConfirmed(db, employee);
    clearLocalWorkspaceStateCache();
    return { reactivated: true };
  } catch (error) {
    return { reactivated: false, message: describeRefusal(error) };
  }
}

function describeRefusal(error: unknown): string | undefined {
  if (!(error instanceof BackendApiError)) return undefined;
  // The code is looked at before the status, so a revocation keeps the server's own words whatever
  // its status. A 502 matches nothing and gives undefined: a refusal without a message.
  if (error.code === DEVICE_REVOKED_CODE) return error.message;
  if (error.status === 429) return "Demasiados intentos. Espera unos minutos e inténtalo de nuevo.";
  if (error.status === 400) return PIN_LOST_MESSAGE;
  return undefined;
}
