import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { loadAvailableAccessToken } from "#src/store/session/accessToken.ts";
import { waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { replaceWorkspace } from "#src/store/workspace/storeWorkspace.ts";
import { upsertWorkspaceUsersAndAccess } from "#src/store/workspace/upsertUsers.ts";
import { clearLocalWorkspaceStateCache } from "#src/store/workspace/workspaceState.ts";
import { refreshWithUnauthorizedRetry, renewDeviceSessionIfNeeded } from "../../api/deviceSession.ts";
import { pullDeviceWorkspace } from "../../api/deviceWorkspace.ts";
import { holdsRestaurant } from "../../data/localRestaurant.ts";
import { BackendDeviceRevokedError } from "../../rules/revocation.ts";
import { reviewSession } from "./sessionReview.ts";

/**
 * Brings the workspace up to date after a sign-in and signs out an employee who has lost his access.
 * Throws `BackendDeviceRevokedError` when the device itself has lost it.
 */
export async function verifyWorkspaceAccess(session: LocalSession): Promise<void> {
  const accessToken = await loadAvailableAccessToken();
  if (!accessToken) return;
  await refreshWithUnauthorizedRetry({
    accessToken,
    refresh: (token) => checkWithToken(token, session),
    waitForSession: waitForCurrentBackendSession,
    renewDeviceToken: (token) => renewDeviceSessionIfNeeded({ accessToken: token, force: true }),
  });
}

/** Brings what only the workspace carries, such as a station just created. A failure leaves it to the next sign-in. */
export async function refreshWorkspace(): Promise<void> {
  const session = getCurrentLocalSession();
  if (session) await verifyWorkspaceAccess(session).catch(() => undefined);
}

async function checkWithToken(accessToken: string, session: LocalSession) {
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
    // Whatever the first screen had begun to pull has just been dropped.
    requestSync("interval");
  } catch {
    // A workspace that cannot be stored whole has still told who may work here.
    await upsertWorkspaceUsersAndAccess(db, pull.workspace);
  }
  await reviewSession();
  return "done";
}
