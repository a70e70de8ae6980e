import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { saveDeviceSessionToken } from "#src/store/session/deviceToken.ts";
import {
  clearLocalRestaurantData,
  insertWorkspace,
  replaceWorkspace,
} from "#src/store/workspace/storeWorkspace.ts";
import { invalidateLocalWorkspaceState } from "#src/store/workspace/workspaceState.ts";
import { pullOperationalChangesFromBackend } from "#src/sync/data/syncRun.ts";
import { pullDeviceWorkspace } from "../../api/deviceWorkspace.ts";
import { type DevicePairing, type DevicePairingResult, pairDevice } from "../../api/pairing.ts";
import { getDevicePlatform, getOrCreateDeviceFingerprint } from "../../data/deviceIdentity.ts";
import { createSeedWorkspace } from "../../rules/setup/seedWorkspace.ts";

/** Presents the code together with this device's identity. */
export async function pairThisDevice(apiBaseUrl: string, pairingCode: string): Promise<DevicePairingResult> {
  const deviceFingerprint = await getOrCreateDeviceFingerprint();
  return pairDevice({ apiBaseUrl, pairingCode, deviceFingerprint, platform: getDevicePlatform() });
}

/** Replaces whatever the device held with the restaurant it was paired to; on `pullFailed`, with a bare seed of it. */
export async function finalizeDevicePairing({
  apiBaseUrl,
  session,
  workspace,
}: DevicePairing & { apiBaseUrl: string }) {
  const { accessToken, tokenType, expiresAt, deviceId } = session;

  // Wiped before the new token exists, or a sync run could send the old restaurant's rows with it.
  const db = await getLocalDatabase();
  await clearLocalRestaurantData(db);
  setCurrentBackendSession({ accessToken, tokenType, expiresAt });
  await saveDeviceSessionToken({ accessToken, expiresAt });

  await insertWorkspace(db, createSeedWorkspace(workspace, deviceId));
  const pull = await pullDeviceWorkspace({ apiBaseUrl, accessToken });
  if (pull.ok) await replaceWorkspace(db, pull.workspace);
  await pullOperationalChangesFromBackend(db).catch(() => undefined);

  invalidateLocalWorkspaceState();
  return { pullFailed: !pull.ok };
}
