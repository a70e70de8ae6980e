import { getCurrentBackendSession } from "./backendSession.ts";
import { loadDeviceSessionToken } from "./deviceToken.ts";

/** The token of the live session, else the device's own. */
export async function loadAvailableAccessToken(): Promise<string | null> {
  return (getCurrentBackendSession() ?? (await loadDeviceSessionToken()))?.accessToken ?? null;
}
