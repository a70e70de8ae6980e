import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { loadAvailableAccessToken } from "#src/store/session/accessToken.ts";
import { waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { replaceWorkspace } from "#src/store/workspace/storeWorkspace.ts";
import { clearLocalWorkspaceStateCache } from "#src/store/workspace/workspaceState.ts";
import { requestSync } from "#src/sync/data/syncScheduler.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { refreshWithUnauthorizedRetry, renewDeviceSessionIfNeeded } from "../../api/deviceSession.ts";
import { pullDeviceWorkspace } from "../../api/deviceWorkspace.ts";
import { holdsRestaurant } from "../../data/localRestaurant.ts";
import { BackendDeviceRevokedError, keepsBranchAccess } from "../../rules/revocation.ts";
import { lockToPinScreen } from "../pinScreenNavigation.ts";

const ACCESS_REVOKED_MESSAGE =
  "Tu acceso a esta sucursal fue revocado. Pide al propietario que te reactive o vuelve a vincular el dispositivo.";

/**
 * Brings the workspace up to date after a sign-in and signs out an employee who has lost his access.
 * Throws `BackendDeviceRevokedError` when the device itself has lost it.
 */
export async function verifyWorkspaceAccess(
  session: LocalSession,
  deviceBranchId: string | null,
): Promise<void> {
  const accessToken = await loadAvailableAccessToken();
  if (!accessToken) return;
  await refreshWithUnauthorizedRetry({
    accessToken,
    refresh: (token) => checkWithToken(token, session, deviceBranchId),
    waitForSession: waitForCurrentBackendSession,
    renewDeviceToken: (token) => renewDeviceSessionIfNeeded({ accessToken: token, force: true }),
  });
}

async function checkWithToken(accessToken: string, session: LocalSession, deviceBranchId: string | null) {
  const pull = await pullDeviceWorkspace({ apiBaseUrl: getDarvoApiBaseUrl(), accessToken });
  const db = await getLocalDatabase();
  if (!(await holdsRestaurant(db, session.organizationId))) return "done";
  if (!pull.ok) {
    if (pull.kind === "revoked") throw new BackendDeviceRevokedError(pull.message);
    return pull.kind === "unauthorized" ? "unauthorized" : "done";
  }

  try {
    await replaceWorkspace(db, pull.workspace);
    clearLocalWorkspaceStateCache();
    // Whatever the first screen had begun to pull has just been dropped, and pulling starts over.
    requestSync("interval");
  } finally {
    // A workspace that cannot be stored has still told who may work here.
    if (!keepsBranchAccess(pull.workspace, session.userId, deviceBranchId)) signOut(session);
  }
  return "done";
}

function signOut({ userId }: LocalSession): void {
  // On a slow connection a colleague may have signed in meanwhile.
  if (getCurrentLocalSession()?.userId !== userId) return;
  lockToPinScreen();
  void showAlert("Acceso revocado", ACCESS_REVOKED_MESSAGE);
}
