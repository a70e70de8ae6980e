import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { loadAvailableAccessToken } from "#src/store/session/accessToken.ts";
import { waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { loadLocalDeviceSettings } from "#src/store/workspace/deviceSettings.ts";
import { replaceWorkspace } from "#src/store/workspace/storeWorkspace.ts";
import { upsertWorkspaceUsersAndAccess } from "#src/store/workspace/upsertUsers.ts";
import {
  clearLocalWorkspaceStateCache,
  invalidateLocalWorkspaceState,
} from "#src/store/workspace/workspaceState.ts";
import { pullCredentialsFromBackend, pullOperationalChangesFromBackend } from "#src/sync/data/syncRun.ts";
import { refreshWithUnauthorizedRetry, renewDeviceSessionIfNeeded } from "../../api/deviceSession.ts";
import { pullDeviceWorkspace } from "../../api/deviceWorkspace.ts";
import { holdsRestaurant } from "../../data/localRestaurant.ts";
import { BackendDeviceRevokedError } from "../../rules/revocation.ts";
import { reviewSession } from "./sessionReview.ts";

// Each of these signs out an employee who has lost his access, and throws `BackendDeviceRevokedError` when the device
// itself has lost it.

/** After a sign-in: brings the whole workspace up to date. */
export function verifyWorkspaceAccess(organizationId: string): Promise<void> {
  return refreshFromServer(organizationId, async (db, workspace) => {
    try {
      await replaceWorkspace(db, workspace);
      clearLocalWorkspaceStateCache();
      // Whatever the first screen had begun to pull has just been dropped.
      requestSync("interval");
    } catch {
      // A workspace that cannot be stored whole has still told who may work here.
      await upsertWorkspaceUsersAndAccess(db, workspace);
    }
    await reviewSession();
  });
}

/** Brings what only the workspace carries, such as a station just created. A failure leaves it to the next sign-in. */
export async function refreshWorkspace(): Promise<void> {
  const session = getCurrentLocalSession();
  if (session) await verifyWorkspaceAccess(session.organizationId).catch(() => undefined);
}

/** Learns of new employees, changed PINs and this device's standing. It also makes the stored credentials fresh. */
export function refreshUsersAndCredentials(organizationId: string): Promise<void> {
  return refreshFromServer(organizationId, async (db, workspace, accessToken) => {
    void renewDeviceSessionIfNeeded({ accessToken });
    await storeAccess(db, workspace);
    await reviewSession();
    await pullCredentialsFromBackend(db, { accessToken }).catch(() => undefined);
    await pullOperationalChangesFromBackend(db).catch(() => undefined);
    clearLocalWorkspaceStateCache();
  });
}

/** A device that was given another branch needs that branch's tables and menu too, and its name on the screen. */
async function storeAccess(db: LocalDatabase, workspace: Workspace): Promise<void> {
  const stored = await loadLocalDeviceSettings(db);
  const hasMoved = workspace.device && (workspace.device.branchId ?? null) !== stored?.branchId;
  if (!hasMoved) return upsertWorkspaceUsersAndAccess(db, workspace);

  await replaceWorkspace(db, workspace);
  if (getCurrentLocalSession()) clearLocalWorkspaceStateCache();
  else invalidateLocalWorkspaceState();
}

async function refreshFromServer(
  organizationId: string,
  store: (db: LocalDatabase, workspace: Workspace, accessToken: string) => Promise<void>,
): Promise<void> {
  async function refresh(accessToken: string) {
    const pull = await pullDeviceWorkspace({ apiBaseUrl: getDarvoApiBaseUrl(), accessToken });
    const db = await getLocalDatabase();
    if (!(await holdsRestaurant(db, organizationId))) return "done";
    if (pull.ok) await store(db, pull.workspace, accessToken);
    else if (pull.kind === "revoked") throw new BackendDeviceRevokedError(pull.message);
    else if (pull.kind === "unauthorized") return "unauthorized";
    return "done";
  }

  const accessToken = await loadAvailableAccessToken();
  if (!accessToken) return;
  await refreshWithUnauthorizedRetry({
    accessToken,
    refresh,
    waitForSession: waitForCurrentBackendSession,
    renewDeviceToken: (token) => renewDeviceSessionIfNeeded({ accessToken: token, force: true }),
  });
}
