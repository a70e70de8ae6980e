/*
 * Takes a device from notification permission to a stored and synced push token, and can post such
 * a token to the backend. Registration reads the permission, asks for it at most once, fetches a
 * token and compares it with the stored one; only a token that differs is persisted and then
 * synced. The two resolve functions decide without side effects, while platform work comes in
 * through the facilities object. Both exported functions describe their outcome as a status with a
 * reason.
 */
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { type HttpFunction, jsonRequest, platformFetch } from "#src/store/api/http.ts";
import { authorizationOf } from "#src/store/rules/sessions.ts";
import { waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";

const PUSH_PROVIDER = "native";

export interface PushRegistrationResult {
  status: "registered" | "unchanged" | "skipped" | "error";
  reason: string;
  /**
   * Null after a refused permission or a failure. When the platform gives no token, this is the
   * stored one, which may still be a string.
   */
  token: string | null;
}

interface PushPermission {
  status: string;
  canAskAgain: boolean;
}

export interface PushFacilities {
  platform: string;
  getPermissionStatus(): Promise<PushPermission>;
  requestPermission(): Promise<PushPermission>;
  getPushToken(): Promise<string | null>;
  getStoredToken(): Promise<string | null>;
  persistToken(token: string): Promise<void>;
  syncToken(token: string): Promise<unknown>;
}

/**
 * Web is tested first, so it stops even when granted. "ask" needs both an undetermined status and
 * canAskAgain: a denied status stops whatever the flag says.
 */
function resolvePushPermissionDecision({
  platform,
  status,
  canAskAgain,
}: PushPermission & { platform: string }) {
  if (platform === "web") return "stop";
  if (status === "granted") return "proceed";
  return status === "undetermined" && canAskAgain ? "ask" : "stop";
}

function resolvePushTokenSyncPlan({
  storedToken,
  freshToken,
}: Record<"storedToken" | "freshToken", string | null>) {
  // Keeps the stored token as the next one: with "a" stored and no fresh token, the result is
  // skipped, "no-token", with token "a".
  const nothingToDo = { shouldPersist: false, shouldSync: false, nextToken: storedToken };
  if (!freshToken) return { ...nothingToDo, reason: "no-token" };
  if (freshToken === storedToken) return { ...nothingToDo, reason: "unchanged" };
  return { shouldPersist: true, shouldSync: true, nextToken: freshToken, reason: "changed" };
}

async function register(facilities: PushFacilities): Promise<PushRegistrationResult> {
  const decide = (permission: PushPermission) =>
    resolvePushPermissionDecision({ ...permission, platform: facilities.platform });
  let permission = await facilities.getPermissionStatus();
  // Asking replaces the permission, which is then judged afresh. A second "ask" is not "proceed",
  // so a dismissed question ends as skipped instead of being repeated.
  if (decide(permission) === "ask") permission = await facilities.requestPermission();
  if (decide(permission) !== "proceed")
    return { status: "skipped", reason: `permission:${permission.status}`, token: null };

  const freshToken = await facilities.getPushToken();
  const plan = resolvePushTokenSyncPlan({ freshToken, storedToken: await facilities.getStoredToken() });
  const { nextToken: token, reason } = plan;
  if (!plan.shouldPersist && !plan.shouldSync)
    return { status: freshToken ? "unchanged" : "skipped", reason, token };

  if (token && plan.shouldPersist) await facilities.persistToken(token);
  if (token && plan.shouldSync) await facilities.syncToken(token);
  return { status: "registered", reason, token };
}

/** Never rejects: a failure is a result. */
export function registerForPushNotifications(facilities: PushFacilities): Promise<PushRegistrationResult> {
  return register(facilities).catch((error: unknown) => ({
    status: "error",
    reason: errorMessage(error, "unknown"),
    token: null,
  }));
}

type TokenSyncResult = { status: "ok" } | { status: "skipped" | "error"; reason: string };

export async function syncPushTokenWithBackend(
  { token, platform, branchId }: { token: string; platform: string; branchId: string | null },
  fetchImpl: HttpFunction = platformFetch,
): Promise<TokenSyncResult> {
  const session = await waitForCurrentBackendSession();
  if (!session) return { status: "skipped", reason: "missing_session" };
  try {
    const response = await fetchImpl(
      `${getDarvoApiBaseUrl()}/v1/notifications/push-tokens`,
      jsonRequest(
        "POST",
        { provider: PUSH_PROVIDER, token, platform, branchId },
        { authorization: authorizationOf(session) },
      ),
    );
    // An answer that isn't ok becomes a reason with its status, such as "http_503". The catch
    // covers what throws, including while the address and the request are being built.
    return response.ok ? { status: "ok" } : { status: "error", reason: `http_${response.status}` };
  } catch (error) {
    return { status: "error", reason: errorMessage(error, "network") };
  }
}
