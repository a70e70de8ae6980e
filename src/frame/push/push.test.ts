/*
 * Tests push notifications in three steps: registering the device, sending its token to the
 * backend, and choosing the screen that a notification opens. Registration runs on injected
 * facilities that log what they do, and sending runs on canned responses, so no real device or
 * server is involved.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { cannedFetch, failingFetch } from "#dev/testing/cannedFetch.ts";
import { clearCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import {
  type PushFacilities,
  registerForPushNotifications,
  syncPushTokenWithBackend,
} from "./pushRegistration.ts";
import { resolvePushNavigationTarget } from "./pushRoutes.ts";

// Each row overrides part of a device that grants permission when asked and whose new token
// differs from the stored one. With no override the token is persisted and then synced. In the
// last row persisting fails, so the result is an error and nothing is synced.
test.each<[Partial<PushFacilities>, string, string, string[]]>([
  [{}, "registered", "changed", ["persist new", "sync new"]],
  [{ getStoredToken: async () => "new" }, "unchanged", "unchanged", []],
  [{ getPushToken: async () => null }, "skipped", "no-token", []],
  [{ platform: "web" }, "skipped", "permission:undetermined", []],
  [
    { requestPermission: async () => ({ status: "denied", canAskAgain: true }) },
    "skipped",
    "permission:denied",
    [],
  ],
  [{ persistToken: () => Promise.reject(new Error("lleno")) }, "error", "lleno", []],
])("registration %#", async (overrides, status, reason, expectedSteps) => {
  const steps: string[] = [];
  const result = await registerForPushNotifications({
    platform: "android",
    getPermissionStatus: async () => ({ status: "undetermined", canAskAgain: true }),
    requestPermission: async () => ({ status: "granted", canAskAgain: true }),
    getPushToken: async () => "new",
    getStoredToken: async () => "old",
    persistToken: async (token) => void steps.push(`persist ${token}`),
    syncToken: async (token) => steps.push(`sync ${token}`),
    ...overrides,
  });
  expect(result).toMatchObject({ status, reason });
  expect(steps).toEqual(expectedSteps);
});

test("sending the token needs a session, and its failures are results", async () => {
  vi.stubEnv("VITE_API_BASE_URL", "https://api.test");
  onTestFinished(() => {
    vi.unstubAllEnvs();
    clearCurrentBackendSession();
  });
  // Binding fixes the token details and leaves the fetch function as the only argument that
  // varies.
  const send = syncPushTokenWithBackend.bind(null, { token: "t", platform: "android", branchId: "b" });

  // The server would answer 201, so the skipped result comes from the lacking session alone.
  expect(await send(cannedFetch(201))).toEqual({ status: "skipped", reason: "missing_session" });
  setCurrentBackendSession({ accessToken: "a", tokenType: "Bearer", expiresAt: "2999-01-01T00:00:00.000Z" });
  expect(await send(cannedFetch(201))).toEqual({ status: "ok" });
  expect(await send(cannedFetch(401))).toEqual({ status: "error", reason: "http_401" });
  expect(await send(failingFetch("sin red"))).toEqual({ status: "error", reason: "sin red" });
});

// In the second row the type decides over the route: "CASH_open" opens "/admin-cash" although the
// route names "/admin-menu". That same route without a type opens nothing, while an unknown type
// alone falls back to "/manager".
test.each([
  [{ route: "/admin-sync" }, "/admin-sync"],
  [{ route: "/admin-menu", type: "CASH_open" }, "/admin-cash"],
  [{ type: "other" }, "/manager"],
  [{ route: "/admin-menu" }, null],
  [null, null],
])("the notification %j opens %s", (data, route) => {
  expect(resolvePushNavigationTarget(data)).toBe(route);
});
