/*
 * Drives pairing, PIN sign-in, access checks and revocation against a test server and a local test
 * database. Most tests pair a device with the demo restaurant, then change the organization on the
 * server or inject a fault, and look at the session, the dialogs and the stored rows. A change on
 * the server reaches the device only through a later pull, sync or sign-in, so the order of edit
 * and call is what each scenario is about. Sessions and the dialog queue belong to the modules,
 * not to a device, which is why they are cleared between steps and tests.
 */
import { afterEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { DEMO, DEMO_STAFF } from "#dev/demo/demoRestaurant.ts";
import { issueDemoPairingCode, seedDemoRestaurant } from "#dev/demo/seedDemo.ts";
import { requireById } from "#dev/server/http/errors.ts";
import { addEmployee, setPin } from "#dev/server/organization/employees.ts";
import type { Device, Employee, Organization } from "#dev/server/organization/organization.ts";
import { startTestServer } from "#dev/server/testClient.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import { march, seedShift } from "#dev/testing/testCash.ts";
import { INJECTED_FAILURE, type TestDatabase } from "#dev/testing/testDatabase.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { createTestRestaurant } from "#dev/testing/testRestaurant.ts";
import { selectValue } from "#src/store/database/sql.ts";
import {
  clearCurrentBackendSession,
  getCurrentBackendSession,
  waitForCurrentBackendSession,
} from "#src/store/session/backendSession.ts";
import { loadDeviceSessionToken } from "#src/store/session/deviceToken.ts";
import {
  clearCurrentLocalSession,
  getCurrentLocalSession,
  requireCurrentLocalSession,
} from "#src/store/session/localSession.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { getStoreGeneration } from "#src/store/workspace/storeGeneration.ts";
import { runFullSync } from "#src/sync/data/syncRun.ts";
import { topEntry } from "#src/ui/navigation/navigationState.ts";
import { navigation } from "#src/ui/navigation/router.ts";
import { dialogQueue, dismissDialog, showAlert } from "#src/ui/overlays/dialogs.ts";
import { storeChangedPin } from "../../data/credentials.ts";
import { wipeAllLocalData } from "../../data/deviceWipe.ts";
import { requireLocalWorkspace } from "../../data/localRestaurant.ts";
import { holdingSession } from "../../data/sessionHolds.ts";
import { loadLocalPinAttemptStatus } from "../../data/signIn/pinSignIn.ts";
import { BackendDeviceRevokedError } from "../../rules/revocation.ts";
import { getDefaultTabRouteForRole } from "../../rules/roleAccess.ts";
import { finalizeDevicePairing, pairThisDevice } from "../pairing/finalizePairing.ts";
import { enterWithPin } from "./afterSignIn.ts";
import { attemptSignIn } from "./attemptSignIn.ts";
import { handleDeviceRevoked } from "./deviceRevocation.ts";
import { repeatUnansweredSignIn } from "./serverSession.ts";
import { reviewSession } from "./sessionReview.ts";
import { watchAccess } from "./watchAccess.ts";
import { verifyWorkspaceAccess } from "./workspaceRefresh.ts";

const WORKSPACE_PULL = "GET /v1/device/workspace";
const RECORDS_PULL = "GET /v1/sync/materialized-records";
const { server: waiter, cashier, manager, owner } = DEMO_STAFF;

type Change = (organization: Organization) => unknown;

const employeeIn = ({ users }: Organization, id: string) => requireById(users, id, id);
/**
 * Alters the server's record in place. The device goes on with its old copy until it asks.
 */
const ofEmployee =
  (id: string, changes: Partial<Employee>): Change =>
  (organization) =>
    Object.assign(employeeIn(organization, id), changes);
/**
 * Changes all devices of the organization, so a test needn't know the id that pairing gave to its
 * own.
 */
const ofDevice =
  (changes: Partial<Device>): Change =>
  ({ devices }) =>
    devices.map((device) => Object.assign(device, changes));
/**
 * The tests keep typing the employee's former PIN, so the new one matters only by being different.
 * `mustChange` decides more: with true a running session ends, with false it goes on.
 */
const newPinOf =
  (id: string, { mustChange }: { mustChange: boolean }): Change =>
  (organization) =>
    setPin(organization, employeeIn(organization, id), "909090", { mustChange });

/**
 * A pending row stands for work that the server has yet to receive. Finding it afterwards proves
 * that a sign-out or a refusal has erased nothing.
 */
function seedUnsentRow(db: TestDatabase, actorId: string) {
  const scope = { organization_id: DEMO.organizationId, branch_id: DEMO.branchId };
  return seedRows(db, "audit_events", {
    id: "unsent",
    ...scope,
    actor_user_id: actorId,
    sync_status: "pending",
  });
}

async function expectSignedOut(message: string): Promise<void> {
  // The sign-out comes from background work that the caller doesn't await, hence the polling. The
  // array must match in length too, so a second alert would fail the test.
  await expect.poll(getCurrentLocalSession, { timeout: 5000 }).toBeNull();
  expect(dialogQueue.get()).toMatchObject([{ message: expect.stringContaining(message) }]);
}

/** A device that holds another restaurant, about to be paired with the demo. */
async function unpairedDevice() {
  const server = await startTestServer();
  seedDemoRestaurant(server);
  vi.stubEnv("VITE_API_BASE_URL", server.url);
  const db = await createTestRestaurant();
  installTestPage(db);

  async function pair() {
    // A fresh code is issued on each call, so a test can pair the same device again after a
    // failure.
    const pairing = await pairThisDevice(server.url, issueDemoPairingCode(server));
    if (!pairing.ok) throw new Error(pairing.message);
    return finalizeDevicePairing({ apiBaseUrl: server.url, ...pairing });
  }
  return { server, db, pair };
}

async function pairedDevice() {
  const { server, db, pair } = await unpairedDevice();
  await pair();
  // Pairing may leave a session of its own. With it gone, one that a test finds later comes from
  // an employee's sign-in.
  clearCurrentBackendSession();
  // Read once, so later sign-ins are handed the workspace as it was at pairing, however the server
  // has changed since. What is newer has to come from the database or the server.
  const workspace = await requireLocalWorkspace(db);
  // `watchAccess` returns the function that stops it, and this runs it when the test ends.
  // Otherwise the watcher would outlive its device and act on the next test's session.
  onTestFinished(watchAccess());
  const signIn = (pin: string) => attemptSignIn(workspace, pin);
  return {
    server,
    db,
    pair,
    signIn,
    /** A whole sign-in, up to the server's verdict on the PIN. */
    async enter(pin: string) {
      const result = await signIn(pin);
      // A PIN that the device refuses would leave nothing to enter with. Throwing here names the
      // cause, where a later expectation would only show a missing session.
      if (result.status !== "valid") throw new Error(`The PIN was ${result.status}.`);
      await enterWithPin({ workspace, pin, ...result });
      await waitForCurrentBackendSession();
    },
    /** Two runs, since the first may only learn that the employee's token is dead. */
    async sync() {
      for (let run = 1; run <= 2; run++) await runFullSync(db).catch(() => undefined);
    },
    edit: (change: Change) => server.edit(DEMO.organizationId, change),
    checkAccess: () => verifyWorkspaceAccess(DEMO.organizationId),
  };
}

afterEach(() => {
  // The queue outlives a test, and several tests count its entries, so a leftover alert would be
  // taken for one of theirs.
  dialogQueue.get().forEach(dismissDialog);
  vi.unstubAllEnvs();
});

describe("pairing", () => {
  test("wherever it fails, the old restaurant and the new token are never held together", async () => {
    const { db, pair } = await unpairedDevice();
    // All three failures strike the same device, one after another, so a later round starts from
    // whatever the earlier one left behind.
    for (const step of [/DELETE FROM orders/, /INSERT.* INTO organizations/, /INSERT.* INTO menu_items/]) {
      db.failStatement(step);
      await expect(pair()).rejects.toThrow(INJECTED_FAILURE);

      const holdsOldRestaurant = (await loadLocalWorkspace(db))?.organization.id === "org_test";
      const holdsNewToken = Boolean(getCurrentBackendSession() ?? (await loadDeviceSessionToken()));
      // Exactly one of the two must hold. The old restaurant with the new token would mix two
      // organizations, and neither of them would mean that the device had lost the old one without
      // being paired.
      expect(holdsOldRestaurant).toBe(!holdsNewToken);
    }
  });

  test("without the workspace the device is paired all the same, and stays the same device next time", async () => {
    const { server, db, pair } = await unpairedDevice();
    // The fault hits one pull only: the second pairing gets its workspace. Even the first knows
    // the restaurant's name, so the device is usable before a pull succeeds.
    server.faults.fail(WORKSPACE_PULL);
    expect(await pair()).toEqual({ pullFailed: true });
    expect(await loadLocalWorkspace(db)).toMatchObject({ organization: { name: DEMO.name } });

    expect(await pair()).toEqual({ pullFailed: false });
    // Two pairings with two codes still make one device on the server, so the second was
    // recognized and not registered anew.
    expect(server.organization(DEMO.organizationId).devices).toHaveLength(1);
  });
});

test("a sync run that starts in the middle of a reset leaves nothing on the device", async () => {
  const { db, sync } = await pairedDevice();
  const { secureStore } = db.host.bridge;
  // Puts a sync in front of each key that the wipe deletes, which places it in the middle of the
  // reset, while a token may still be readable. The credentials it could bring must not remain in
  // the table afterwards.
  const deleteItem = (key: string) => sync().then(() => secureStore.deleteItem(key));
  Object.assign(window.tolmarDesktop ?? {}, { secureStore: { ...secureStore, deleteItem } });
  await wipeAllLocalData();

  expect(await selectValue(db, "SELECT COUNT(*) FROM local_auth_credentials")).toBe(0);
});

describe("a PIN that the device does not accept", () => {
  test("is looked up on the server before it counts, and then counts once", async () => {
    const { server, signIn } = await pairedDevice();
    // Hired after the pairing, so the device has no credential for Paco and his PIN fails locally
    // at first. Only the lookup on the server can make it valid.
    server.edit(DEMO.organizationId, (organization) => {
      const hired = addEmployee(organization, {
        displayName: "Paco",
        role: "server",
        branchIds: [DEMO.branchId],
      });
      setPin(organization, hired, "909090");
    });

    expect(await signIn("909090")).toMatchObject({ status: "valid", session: { displayName: "Paco" } });
    // The count of 1 shows two things: Paco's first local miss was not counted, and a PIN that is
    // checked before and after the lookup counts as a single attempt.
    expect(await signIn("000000")).toMatchObject({ status: "invalid", failedAttempts: 1 });
  });

  test("keeps the keypad waiting five seconds at most on a network that swallows requests", async () => {
    const { server, signIn } = await pairedDevice();
    const hold = server.faults.hang(WORKSPACE_PULL);
    // Only the timeouts are faked, so requests to the test server still run in real time. Waiting
    // for the request to arrive before moving the clock makes sure that the sign-in is already
    // held up by the network. With a limit above 5000 ms the attempt would stay pending and the
    // test would time out.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    onTestFinished(() => void vi.useRealTimers());
    const attempt = signIn("000000");
    await hold.reached;
    await vi.advanceTimersByTimeAsync(5000);

    expect(await attempt).toMatchObject({ status: "invalid", failedAttempts: 1 });
  });

  test.each<[string, Partial<Device>, string, string]>([
    ["suspended", { status: "disabled" }, "bloqueado", DEMO.branchId],
    ["left without a branch", { branchId: null }, "no tiene sucursal", DEMO.secondBranchId],
  ])("works again once a device that was %s is allowed back", async (_, changes, refusal, branchId) => {
    const { server, signIn, edit, checkAccess } = await pairedDevice();
    // The device's record would tell the same, but may lie behind pages of sales.
    server.faults.fail(RECORDS_PULL, { times: Infinity });
    // The device learns of its suspension or lost branch from the check that follows, so the next
    // sign-in is refused by what it has stored. After the second edit nobody syncs: the sign-in
    // has to ask the server by itself. The second row returns to another branch than before, and
    // the session must carry that one.
    await signIn(owner.pin);
    edit(ofDevice(changes));
    await checkAccess();
    expect(await signIn(owner.pin)).toMatchObject({ message: expect.stringContaining(refusal) });

    edit(ofDevice({ status: "active", branchId }));
    expect(await signIn(owner.pin)).toMatchObject({ status: "valid", session: { branchId } });
  });

  test("is reactivated when it has only gone stale, even with the device's token expired", async () => {
    const { server, db, signIn, edit } = await pairedDevice();
    // Makes all stored credentials stale at once. The waiter's is still good on the server, while
    // the cashier's is taken away there, so the same stale state ends in a reactivation for one
    // and a refusal for the other.
    await db.runAsync("UPDATE local_auth_credentials SET synced_at = '2020-01-01T00:00:00.000Z'");
    server.expireSessions({ devices: true });
    edit(ofEmployee(cashier.id, { credential: null }));
    const expiredToken = await loadDeviceSessionToken();

    expect(await signIn(cashier.pin)).toMatchObject({ message: expect.stringContaining("Tu PIN cambió") });
    await server.stop();
    expect(await signIn(waiter.pin)).toMatchObject({ message: expect.stringContaining("caducaron") });
    // Neither the cashier's refusal nor the waiter's try without a server counts as a wrong PIN.
    // Counting them would bring a lockout closer for people who typed correctly.
    expect(await loadLocalPinAttemptStatus(DEMO.organizationId)).toMatchObject({ failedAttempts: 0 });

    await server.start();
    expect(await signIn(waiter.pin)).toMatchObject({ status: "valid" });
    expect(await loadDeviceSessionToken()).not.toEqual(expiredToken);
    // The session that proved the PIN served the reactivation only. It is not kept as the
    // employee's current one.
    expect(getCurrentBackendSession()).toBeNull();
  });
});

test("a device that was moved at its PIN screen no longer asks for the old branch's till", async () => {
  const { db, edit, signIn, enter } = await pairedDevice();
  await seedShift(db, "stale", march("09 09:00"), {
    organization_id: DEMO.organizationId,
    branch_id: DEMO.branchId,
    cash_register_id: DEMO.cashRegisterId,
  });
  await enter(owner.pin);
  expect(topEntry(navigation.get()).path).toBe("/cash-gate");

  edit(ofDevice({ branchId: DEMO.secondBranchId }));
  // The wrong PIN is there for its lookup, which tells the device of the move before the owner
  // enters again. The stale shift is still that of the first branch, so it no longer concerns a
  // session in the second.
  await signIn("000000");
  await enter(owner.pin);
  expect(topEntry(navigation.get()).path).toBe(getDefaultTabRouteForRole("owner"));
});

describe("the employee's session with the server", () => {
  const SESSION_CALL = "POST /v1/account-sessions/pin";

  test("is asked for until the server answers, whether the reply was lost or the sign-in was offline", async () => {
    const { server, enter } = await pairedDevice();
    // In the first case the server may have done its part and only the reply is missing. In the
    // second a gateway answers with 502. Both say nothing of the employee, so the sign-in stays
    // open to be repeated without asking for the PIN.
    const breakCalls = [
      () => server.faults.loseReply(SESSION_CALL),
      () => server.faults.fail(SESSION_CALL, { status: 502 }),
    ];
    for (const breakCall of breakCalls) {
      breakCall();
      await enter(cashier.pin);
      expect(getCurrentBackendSession()).toBeNull();
      repeatUnansweredSignIn();
      expect(await waitForCurrentBackendSession()).toMatchObject({ userRole: "cashier" });
      // A repeat does nothing while a backend session exists, so the next round has to start
      // without one.
      clearCurrentBackendSession();
    }
  });

  test("is not asked for again after a refusal, nor for somebody who has left", async () => {
    const { server, enter } = await pairedDevice();
    server.faults.drop(SESSION_CALL);
    await enter(cashier.pin);
    // The unanswered sign-in is still remembered, but it is looked up by the local session. With
    // that gone there is nobody to repeat it for.
    clearCurrentLocalSession();
    server.requests.length = 0;
    repeatUnansweredSignIn();
    expect(server.requests).toEqual([]);

    // A 403 is an answer, unlike a lost reply or a 502, so the sign-in isn't noted as unanswered
    // and the repeat finds nothing to send.
    server.faults.fail(SESSION_CALL, { status: 403 });
    await enter(cashier.pin);
    repeatUnansweredSignIn();
    expect(await waitForCurrentBackendSession()).toBeNull();
  });
});

describe("the check after a sign-in", () => {
  // The flag says whether the employee stays. An empty list of branches means all of them, and an
  // owner is not bound by his list, so the last two rows keep their session. The same flag then
  // decides whether the PIN still works at the next sign-in.
  test.each<[string, { id: string; pin: string }, Partial<Employee>, boolean]>([
    ["a disabled waiter", waiter, { status: "disabled" }, false],
    ["a waiter moved to another branch", waiter, { branchIds: [DEMO.secondBranchId] }, false],
    ["a waiter of every branch", waiter, { branchIds: [] }, true],
    ["an owner who lists another branch", owner, { branchIds: [DEMO.secondBranchId] }, true],
  ])("never costs a sale: %s", async (_, employee, changes, staysSignedIn) => {
    const { db, signIn, edit, checkAccess } = await pairedDevice();
    await seedUnsentRow(db, employee.id);
    await signIn(employee.pin);
    edit(ofEmployee(employee.id, changes));
    await checkAccess();

    expect(getCurrentLocalSession() !== null).toBe(staysSignedIn);
    expect(dialogQueue.get()).toHaveLength(staysSignedIn ? 0 : 1);
    expect(await selectValue(db, "SELECT id FROM audit_events")).toBe("unsent");
    expect((await signIn(employee.pin)).status === "valid").toBe(staysSignedIn);
  });

  test("signs out even when the workspace cannot be stored whole", async () => {
    const { db, signIn, edit, checkAccess } = await pairedDevice();
    await signIn(waiter.pin);
    edit(ofEmployee(waiter.id, { status: "disabled" }));
    // Breaks the storing of the workspace at its menu. The waiter's new status must take effect
    // all the same, and the check itself must not reject.
    db.failStatement(/INSERT.* INTO menu_items/);
    await checkAccess();
    await expectSignedOut("fue revocado");
  });

  test("a late answer neither signs a colleague out nor refills a wiped device", async () => {
    const { server, db, signIn, edit, checkAccess } = await pairedDevice();
    // The server has already drawn up its reply when it is held, so what arrives after `meanwhile`
    // describes the time before it. This puts a change of employee, or a wipe, exactly between
    // question and answer.
    async function checkWhile(meanwhile: () => Promise<unknown>) {
      const hold = server.faults.holdReply(WORKSPACE_PULL);
      const check = checkAccess();
      await hold.reached;
      await meanwhile();
      hold.release();
      await check;
    }

    await signIn(waiter.pin);
    edit(ofEmployee(waiter.id, { status: "disabled" }));
    // The late answer disables the waiter, who asked for it, but the session is now the cashier's.
    // Ending whichever session is current would hit the wrong person.
    await checkWhile(() => signIn(cashier.pin));
    expect(getCurrentLocalSession()?.userId).toBe(cashier.id);

    await checkWhile(wipeAllLocalData);
    expect(await loadLocalWorkspace(db)).toBeNull();
  });

  test("a revoked device loses its sessions and token, with one alert, even when its database fails", async () => {
    const { server, db, signIn, checkAccess } = await pairedDevice();
    await signIn(waiter.pin);
    server.faults.fail(WORKSPACE_PULL, { status: 403 });
    await expect(checkAccess()).rejects.toBeInstanceOf(BackendDeviceRevokedError);

    // Stands in the queue ahead of the revocation's alert. It has to be answered and removed, or
    // the employee would meet it first.
    void showAlert("Sesión cerrada");
    db.failStatement(/DELETE FROM/);
    // The second call finds the first still at work and returns, so the alert keeps "Uno." and
    // appears once. The failing DELETE must not keep the session or the token alive.
    await Promise.all([handleDeviceRevoked("Uno."), handleDeviceRevoked("Dos.")]);
    expect([getCurrentLocalSession(), await loadDeviceSessionToken()]).toEqual([null, null]);
    expect(dialogQueue.get()).toMatchObject([{ title: "Dispositivo desvinculado", message: "Uno." }]);
  });
});

describe("a revocation that sync learns at the PIN screen", () => {
  async function revokedDevice() {
    const device = await pairedDevice();
    // Seeded before the device hears of its loss. Nobody is signed in here, so the sync that
    // follows can only record the revocation, and the row shows whether anything was wiped.
    await seedUnsentRow(device.db, cashier.id);
    device.edit(ofDevice({ status: "lost" }));
    await device.sync();
    return device;
  }

  test("lets nobody sell offline, and wipes only at a right PIN that the server answers", async () => {
    const { server, db, signIn } = await revokedDevice();
    // Erasing takes a right PIN and a server that answers. A wrong PIN is merely invalid, and a
    // right one without the server is refused with the row intact. Only when both come together is
    // the workspace gone.
    expect(await signIn("000000")).toMatchObject({ status: "invalid" });
    await server.stop();
    expect(await signIn(cashier.pin)).toMatchObject({ message: expect.stringContaining("desvinculado") });
    expect(await selectValue(db, "SELECT id FROM audit_events")).toBe("unsent");

    await server.start();
    await signIn(cashier.pin);
    expect(await loadLocalWorkspace(db)).toBeNull();
    expect(dialogQueue.get()).toMatchObject([{ title: "Dispositivo desvinculado" }]);
  });

  test("is forgotten when the device is allowed back, so that a later suspension wipes nothing", async () => {
    const { server, db, signIn, edit, sync } = await revokedDevice();
    edit(ofDevice({ status: "active" }));
    // This sign-in has to clear the revocation that the device remembers. If it stayed, the 403
    // below would seem to confirm it and the unsent row would be wiped, though the device is only
    // suspended.
    expect(await signIn(cashier.pin)).toMatchObject({ status: "valid" });

    edit(ofDevice({ status: "disabled" }));
    await sync();
    server.faults.fail(WORKSPACE_PULL, { status: 403 });
    expect(await signIn(cashier.pin)).toMatchObject({ message: expect.stringContaining("bloqueado") });
    expect(await selectValue(db, "SELECT id FROM audit_events")).toBe("unsent");
  });

  test("does not reach, by a late answer, the device paired since", async () => {
    const { server, db, pair, edit, sync } = await pairedDevice();
    edit(ofDevice({ status: "revoked" }));
    const hold = server.faults.holdReply(/\/v1\/sync\//);
    const run = sync();
    await hold.reached;
    const generation = getStoreGeneration();
    const pairing = pair();
    // The held answer is released only after pairing has raised the store's generation three
    // times, so it meets a store other than the one its run began with. From then on the pull of
    // records fails, so it cannot restore a status that the late answer had overwritten.
    await expect.poll(getStoreGeneration).toBe(generation + 3);
    server.faults.fail(RECORDS_PULL, { times: Infinity });
    hold.release();
    await Promise.all([run, pairing]);

    expect(await selectValue(db, "SELECT status FROM device_settings")).toBe("active");
  });
});

describe("a session ends with its right to work, and erases nothing", () => {
  const roma = DEMO.secondBranchId;
  // Each row gives the employee, the change on the server and a piece of the expected message. The
  // same move of a device reads differently by role: the cashier has no access to the new branch,
  // while the owner has, and loses the session only because it was opened for the old one.
  const losses: [string, { id: string; pin: string }, Change, string][] = [
    ["an archived cashier", cashier, ofEmployee(cashier.id, { status: "disabled" }), "fue revocado"],
    ["a manager demoted to cook", manager, ofEmployee(manager.id, { role: "kitchen" }), "Tu rol cambió"],
    ["a cashier sent elsewhere", cashier, ofEmployee(cashier.id, { branchIds: [roma] }), "no tiene acceso"],
    ["a PIN switched off", cashier, ofEmployee(cashier.id, { pinEnabled: false }), "fue revocado"],
    ["a PIN revoked", cashier, ofEmployee(cashier.id, { credential: null }), "Tu PIN cambió"],
    ["a PIN reset", cashier, newPinOf(cashier.id, { mustChange: true }), "Tu PIN cambió"],
    ["a suspended device", cashier, ofDevice({ status: "disabled" }), "bloqueado"],
    ["a device without a branch", cashier, ofDevice({ branchId: null }), "no tiene sucursal"],
    ["a cashier's device moved", cashier, ofDevice({ branchId: roma }), "no tiene acceso"],
    ["an owner's device moved", owner, ofDevice({ branchId: roma }), "cambió de sucursal"],
  ];
  // Kept apart because a former PIN is caught only when it is typed. In the middle of a shift the
  // same change leaves the session alone, as the last test shows.
  const oldPins: typeof losses = [
    ["a cashier's former PIN", cashier, newPinOf(cashier.id, { mustChange: false }), "Tu PIN cambió"],
    ["an owner's former PIN", owner, newPinOf(owner.id, { mustChange: false }), "Tu PIN cambió"],
  ];

  /** Signed in, with the checks that follow a sign-in over. */
  async function deviceAtWork(employee: { id: string; pin: string }) {
    const device = await pairedDevice();
    // Taken before the entry, because the checks that follow it store the workspace and so raise
    // the generation. Waiting for another value keeps those checks from running into the test's
    // own change. The unsent row comes last, so that the sync here doesn't send it.
    const generation = getStoreGeneration();
    await device.enter(employee.pin);
    await expect.poll(getStoreGeneration).not.toBe(generation);
    await device.sync();
    await seedUnsentRow(device.db, employee.id);
    return device;
  }

  test.each([...losses, ...oldPins])("at the sign-in: %s", async (_, employee, change, message) => {
    const { db, enter, edit } = await pairedDevice();
    await seedUnsentRow(db, employee.id);
    edit(change);
    // The device hasn't heard of the change, so it accepts the PIN and `enter` doesn't throw. The
    // sign-out comes afterwards, from the server's side.
    await enter(employee.pin);

    await expectSignedOut(message);
    expect(await selectValue(db, "SELECT id FROM audit_events")).toBe("unsent");
  });

  test.each<(typeof losses)[number]>([
    ...losses,
    ["a revoked device", cashier, ofDevice({ status: "revoked" }), "desvinculado"],
  ])("in the middle of a shift: %s", async (_, employee, change, message) => {
    const { db, edit, sync } = await deviceAtWork(employee);
    edit(change);
    await sync();

    await expectSignedOut(message);
    expect(await selectValue(db, "SELECT id FROM audit_events")).toBe("unsent");
    // This holds for the revoked device too: in the middle of a shift a revocation ends the
    // session but leaves the token and the data. The wipe is left to the PIN screen.
    expect(await loadDeviceSessionToken()).not.toBeNull();
  });

  test("spares a colleague who signs in while a payment holds it", async () => {
    const { db, signIn } = await pairedDevice();
    await signIn(waiter.pin);
    // Written straight to the local table, since the review goes by what the device holds and
    // needs no server for it.
    await db.runAsync("UPDATE users SET status = 'disabled' WHERE id = ?", waiter.id);
    const payment = Promise.withResolvers<void>();
    void holdingSession(() => payment.promise);
    // Not awaited: the review finds the waiter's loss and then waits for the payment. The cashier
    // signs in during that wait, so once the payment ends the review sees another session and
    // leaves it.
    const review = reviewSession();
    await signIn(cashier.pin);
    payment.resolve();
    await review;
    expect(getCurrentLocalSession()?.userId).toBe(cashier.id);
  });

  test("a payment that never ends holds it for half a minute", async () => {
    const { db, signIn } = await pairedDevice();
    await signIn(cashier.pin);
    await db.runAsync("UPDATE users SET status = 'disabled'");
    vi.useFakeTimers({ toFake: ["setTimeout"] });
    onTestFinished(() => void vi.useRealTimers());
    const payment = Promise.withResolvers<void>();
    // Ends the payment after the test, or its hold would delay the reviews of later tests.
    onTestFinished(() => payment.resolve());
    void holdingSession(() => payment.promise);
    const review = reviewSession();
    // A count of zero is falsy, so this waits until the review has set its time limit. Moving the
    // clock earlier would pass over a timer that didn't exist yet. The session is still there
    // after 25 seconds and must be gone after 5 more.
    await vi.waitUntil(vi.getTimerCount);

    await vi.advanceTimersByTimeAsync(25_000);
    expect(getCurrentLocalSession()).not.toBeNull();
    await vi.advanceTimersByTimeAsync(5000);
    await review;
    expect(getCurrentLocalSession()).toBeNull();
  });

  test("no mishap of the connection ends it, nor a colleague's dismissal, nor her own change of PIN", async () => {
    const { server, db, edit, sync } = await deviceAtWork(cashier);
    const session = getCurrentLocalSession();
    // The mishaps pile up on one device and one session, each followed by a sync and a direct
    // review, so a session that survives doesn't owe it to a review that wasn't run. Comparing the
    // object itself also rules out a session that was closed and opened again.
    for (const mishap of [
      () => server.faults.drop(/sync/, { times: 2 }),
      () => server.faults.fail(/sync/, { status: 401, times: 2 }),
      () => edit(ofEmployee(waiter.id, { status: "disabled" })),
      () => edit(newPinOf(cashier.id, { mustChange: false })),
      () => storeChangedPin(db, requireCurrentLocalSession(), "135790"),
      () => server.expireSessions({ devices: true }),
    ]) {
      await mishap();
      await sync();
      await reviewSession();
      expect(getCurrentLocalSession()).toBe(session);
    }
  });
});
