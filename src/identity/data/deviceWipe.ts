import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { clearCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { clearDeviceSessionToken } from "#src/store/session/deviceToken.ts";
import { clearCurrentLocalSession } from "#src/store/session/localSession.ts";
import { clearLocalRestaurantData } from "#src/store/workspace/storeWorkspace.ts";
import { clearLocalWorkspaceStateCache } from "#src/store/workspace/workspaceState.ts";

/** Empties the restaurant's data and ends every session. The fingerprint and the theme stay. */
export async function wipeAllLocalData(): Promise<void> {
  const db = await getLocalDatabase();
  // The token goes second, since a device that could not be emptied still has sales to send.
  await clearLocalRestaurantData(db);
  await forgetDeviceAccess();
  // Until it went, a sync run could begin to fill the tables again.
  await clearLocalRestaurantData(db);
}

/** A revoked device loses its sessions and its token even when its database cannot be emptied. */
export async function wipeRevokedDevice(): Promise<void> {
  await wipeAllLocalData().catch(forgetDeviceAccess);
}

async function forgetDeviceAccess(): Promise<void> {
  clearCurrentLocalSession();
  clearCurrentBackendSession();
  await clearDeviceSessionToken();
  clearLocalWorkspaceStateCache();
}
