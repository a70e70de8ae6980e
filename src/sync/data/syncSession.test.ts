/*
 * Checks which credentials a sync run travels on, what the device reports when it has none, and
 * how its token is renewed. Most tests start from `startTill`, which leaves a till with a saved
 * device token, no current session, one bill to push and one to pull. They then change the
 * session, the token or the server's replies, call `runFullSync` or the renewal, and look at the
 * server, the till's rows or its status label. The last test needs no server, because its fetch
 * never settles.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { PULL_CALL, pairDevice, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { rowsOf } from "#dev/testing/testOrders.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { createBackendPinSession } from "#src/identity/api/account/pinSessions.ts";
import { renewDeviceTokenWhenDue } from "#src/identity/data/deviceTokenRenewal.ts";
import { DAY_MS } from "#src/lib/dates.ts";
import { addMenuItemToOrder } from "#src/orders/data/lines/addMenuItem.ts";
import { refreshKdsRealtimeFromBackend } from "#src/orders/screens/kitchen/kdsRealtime.ts";
import { requestAdminApi } from "#src/store/api/adminApi.ts";
import { AdminApiPinRequiredError } from "#src/store/api/errors.ts";
import type { BackendSession } from "#src/store/rules/sessions.ts";
import {
  beginCurrentBackendSessionRenewal,
  clearCurrentBackendSession,
  setCurrentBackendSession,
  waitForCurrentBackendSession,
} from "#src/store/session/backendSession.ts";
import {
  clearDeviceSessionToken,
  loadDeviceSessionToken,
  saveDeviceSessionToken,
} from "#src/store/session/deviceToken.ts";
import { loadLocalSyncStatus } from "./outbox/syncStatus.ts";
import { runFullSync } from "./syncRun.ts";

const inDays = (days: number) => new Date(Date.now() + days * DAY_MS).toISOString();

/** A paired till with a bill of its own to send, another to fetch, and no employee's session. */
async function startTill() {
  const server = await startDemoServer();
  const [till, waiter] = [await pairDevice(server, "till"), await pairDevice(server, "waiter")];
  for (const [{ db }, table] of [
    [till, "1"],
    [waiter, "2"],
  ] as const) {
    await addMenuItemToOrder(db, { tableId: demoId("table", table), menuItemId: demoId("item", "Refresco") });
  }
  // Only the waiter syncs here, so its bill is on the server while the till's still waits in the
  // till's own database. The till's next run thus has something to push and something to pull.
  await waiter.sync();
  clearCurrentBackendSession();
  installTestPage(till.db);
  const token = server.issueSession({ organizationId: DEMO.organizationId, deviceId: "till" });
  await saveDeviceSessionToken(token);
  return { server, token, db: till.db, session: till.session };
}

/**
 * In the last case the renewal never settles. `loadSyncSession` reads the device token before it
 * would wait for a session, so the run goes ahead all the same.
 */
const LOST_SESSIONS: Record<string, (session: BackendSession) => unknown> = {
  "nobody has a session": () => {},
  "the session has expired": (session) => setCurrentBackendSession({ ...session, expiresAt: inDays(-1) }),
  "a sign-in is never answered": () => void beginCurrentBackendSessionRenewal(new Promise(() => {})),
};

test.for(Object.entries(LOST_SESSIONS))("bills travel both ways when %s", async ([, loseSession]) => {
  const { server, db, session } = await startTill();
  loseSession(session);
  await runFullSync(db);

  // The server's two orders prove the push of the till's bill; the two synced rows in the till
  // prove that the waiter's came back.
  expect(server.records(DEMO.organizationId, "order")).toHaveLength(2);
  expect(await rowsOf(db, "orders WHERE sync_status = 'synced'")).toHaveLength(2);
  expect(await refreshKdsRealtimeFromBackend(db)).toMatchObject({ status: "online" });
});

test("a session that the server refuses gives way to the device's token, which only sync may use", async () => {
  const { server, db, session } = await startTill();
  setCurrentBackendSession({ ...session, accessToken: "ended", userRole: "manager" });
  // `loadSyncSession` prefers the employee's session, so the first run goes out with the refused
  // one and fails. By the second run that session is gone and the token takes over.
  await expect(runFullSync(db)).rejects.toThrow("Tu sesión expiró.");
  await runFullSync(db);

  expect(server.records(DEMO.organizationId, "order")).toHaveLength(2);
  expect(await waitForCurrentBackendSession()).toBeNull();
  await expect(requestAdminApi({ path: "/v1/sync/status" })).rejects.toThrow(AdminApiPinRequiredError);
});

test("an empty outbox is not called synchronised while runs are skipped or refused", async () => {
  const { server, db, token } = await startTill();
  const labelAfterRun = async () => {
    // A run that the server refuses rejects. The rejection is dropped here, since only the label
    // it leaves behind matters.
    await runFullSync(db).catch(() => {});
    return (await loadLocalSyncStatus(db)).label;
  };
  expect(await labelAfterRun()).toBe("Sincronizado");
  await clearDeviceSessionToken();
  expect(await labelAfterRun()).toBe("Sin sincronizar");
  await saveDeviceSessionToken(token);
  expect(await labelAfterRun()).toBe("Sincronizado");
  // The outbox is empty by now, so the run goes straight to the pull. Its failure marks the sync
  // as stalled, and that alone changes the label.
  server.faults.fail(PULL_CALL, { status: 401 });
  expect(await labelAfterRun()).toBe("Sin sincronizar");
});

test("the token renews itself in its last week, but never comes back to a device wiped meanwhile", async () => {
  const { server, token } = await startTill();
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  // `inDays` reads the faked clock, so the steps add up: 22, then 24 days. The renewed token
  // expires on day 54, and 24 days later, on day 48, it has 6 days left and is due again.
  const renewAfter = (days: number) => {
    vi.setSystemTime(inDays(days));
    return renewDeviceTokenWhenDue();
  };

  await renewAfter(22);
  expect(await loadDeviceSessionToken()).toMatchObject({ accessToken: token.accessToken });
  await renewAfter(2);
  expect(await loadDeviceSessionToken()).toMatchObject({ expiresAt: inDays(30) });

  const held = server.faults.holdReply("POST /v1/auth/device/session/renew");
  const renewal = renewAfter(24);
  await held.reached;
  // The token is cleared while the renewal's reply is held back, so the reply arrives with a new
  // token for a device that no longer has one.
  await clearDeviceSessionToken();
  held.release();
  await renewal;
  expect(await loadDeviceSessionToken()).toBeNull();
});

test("a PIN session that is never answered fails in the end", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { id: userId, pin } = DEMO_STAFF.cashier;
  const employee = { organizationId: DEMO.organizationId, userId, pin, deviceId: "till" };
  const connection = { apiBaseUrl: "https://api.example", fetchImpl: () => new Promise<never>(() => {}) };

  // The expectation is attached before the timers run. Otherwise the promise would reject with
  // nobody handling it.
  const failure = expect(createBackendPinSession({ ...connection, ...employee })).rejects.toThrow("tardó");
  await vi.runAllTimersAsync();
  await failure;
});
