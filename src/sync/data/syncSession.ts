import type { BackendSession } from "#src/store/rules/sessions.ts";
import { getCurrentBackendSession, waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { loadDeviceSessionToken } from "#src/store/session/deviceToken.ts";

/**
 * The employee's session, else the device's own token: sales must travel whoever is signed in, and when
 * nobody is. The token is never installed as the current session, so no other client gets to use it.
 */
export async function loadSyncSession(): Promise<BackendSession | null> {
  const employeeSession = getCurrentBackendSession();
  if (employeeSession) return employeeSession;
  const token = await loadDeviceSessionToken();
  return token ? { ...token, tokenType: "Bearer" } : waitForCurrentBackendSession();
}
