import { afterEach, describe, expect, test, vi } from "vitest";
import { DEMO, DEMO_STAFF } from "#dev/demo/demoRestaurant.ts";
import { issueDemoPairingCode, seedDemoRestaurant } from "#dev/demo/seedDemo.ts";
import { addEmployee, setPin } from "#dev/server/organization/employees.ts";
import type { Employee } from "#dev/server/organization/organization.ts";
import { startTestServer } from "#dev/server/testClient.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import { INJECTED_FAILURE } from "#dev/testing/testDatabase.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { createTestRestaurant } from "#dev/testing/testRestaurant.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { clearCurrentBackendSession, getCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { loadDeviceSessionToken } from "#src/store/session/deviceToken.ts";
import { getCurrentLocalSession, requireCurrentLocalSession } from "#src/store/session/localSession.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { dialogQueue, dismissDialog } from "#src/ui/overlays/dialogs.ts";
import { wipeAllLocalData } from "../../data/deviceWipe.ts";
import { requireLocalWorkspace } from "../../data/localRestaurant.ts";
import { loadLocalPinAttemptStatus } from "../../data/signIn/pinSignIn.ts";
import { BackendDeviceRevokedError } from "../../rules/revocation.ts";
import { finalizeDevicePairing, pairThisDevice } from "../pairing/finalizePairing.ts";
import { attemptSignIn } from "./attemptSignIn.ts";
import { handleDeviceRevoked } from "./deviceRevocation.ts";
import { verifyWorkspaceAccess } from "./workspaceCheck.ts";

const WORKSPACE_PULL = "GET /v1/device/workspace";
const { server: waiter, cashier, owner } = DEMO_STAFF;

/** A device that holds another restaurant, about to be paired with the demo. */
async function unpairedDevice() {
  const server = await startTestServer();
  seedDemoRestaurant(server);
  vi.stubEnv("VITE_API_BASE_URL", server.url);
  const db = await createTestRestaurant();
  installTestPage(db);

  async function pair() {
    const pairing = await pairThisDevice(server.url, issueDemoPairingCode(server));
    if (!pairing.ok) throw new Error(pairing.message);
    return finalizeDevicePairing({ apiBaseUrl: server.url, ...pairing });
  }
  return { server, db, pair };
}

async function pairedDevice() {
  const { server, db, pair } = await unpairedDevice();
  await pair();
  clearCurrentBackendSession();
  const workspace = await requireLocalWorkspace(db);
  return {
    server,
    db,
    signIn: (pin: string) => attemptSignIn(workspace, pin),
    checkAccess: () => verifyWorkspaceAccess(requireCurrentLocalSession(), DEMO.branchId),
    editEmployee: (id: string, changes: Partial<Employee>) =>
      server.edit(DEMO.organizationId, ({ users }) =>
        Object.assign(users.find((user) => user.id === id) ?? {}, changes),
      ),
  };
}

afterEach(() => {
  dialogQueue.get().forEach(dismissDialog);
  vi.unstubAllEnvs();
});

describe("pairing", () => {
  test("wherever it fails, the old restaurant and the new token are never held together", async () => {
    const { db, pair } = await unpairedDevice();
    for (const step of [/DELETE FROM orders/, /INSERT.* INTO organizations/, /INSERT.* INTO menu_items/]) {
      db.failStatement(step);
      await expect(pair()).rejects.toThrow(INJECTED_FAILURE);

      const holdsOldRestaurant = (await loadLocalWorkspace(db))?.organization.id === "org_test";
      const holdsNewToken = Boolean(getCurrentBackendSession() ?? (await loadDeviceSessionToken()));
      expect(holdsOldRestaurant).toBe(!holdsNewToken);
    }
  });

  test("without the workspace the device is paired all the same, and stays the same device next time", async () => {
    const { server, db, pair } = await unpairedDevice();
    server.faults.fail(WORKSPACE_PULL);
    expect(await pair()).toEqual({ pullFailed: true });
    expect(await loadLocalWorkspace(db)).toMatchObject({ organization: { name: DEMO.name } });

    expect(await pair()).toEqual({ pullFailed: false });
    expect(server.organization(DEMO.organizationId).devices).toHaveLength(1);
  });
});

describe("a PIN that the device does not accept", () => {
  test("is looked up on the server before it counts, and then counts once", async () => {
    const { server, signIn } = await pairedDevice();
    server.edit(DEMO.organizationId, (organization) => {
      const hired = addEmployee(organization, {
        displayName: "Paco",
        role: "server",
        branchIds: [DEMO.branchId],
      });
      setPin(organization, hired, "909090");
    });

    expect(await signIn("909090")).toMatchObject({ status: "valid", session: { displayName: "Paco" } });
    expect(await signIn("000000")).toMatchObject({ status: "invalid", failedAttempts: 1 });
  });

  test("is reactivated when it has only gone stale, even with the device's token expired", async () => {
    const { server, db, signIn, editEmployee } = await pairedDevice();
    await db.runAsync("UPDATE local_auth_credentials SET synced_at = '2020-01-01T00:00:00.000Z'");
    server.expireSessions({ devices: true });
    editEmployee(cashier.id, { credential: null });
    const expiredToken = await loadDeviceSessionToken();

    expect(await signIn(cashier.pin)).toMatchObject({ message: expect.stringContaining("Tu PIN cambió") });
    await server.stop();
    expect(await signIn(waiter.pin)).toMatchObject({ message: expect.stringContaining("caducaron") });
    expect(await loadLocalPinAttemptStatus(DEMO.organizationId)).toMatchObject({ failedAttempts: 0 });

    await server.start();
    expect(await signIn(waiter.pin)).toMatchObject({ status: "valid" });
    expect(await loadDeviceSessionToken()).not.toEqual(expiredToken);
    expect(getCurrentBackendSession()).toBeNull();
  });
});

describe("the check after a sign-in", () => {
  test.each<[string, { id: string; pin: string }, Partial<Employee>, boolean]>([
    ["a disabled waiter", waiter, { status: "disabled" }, false],
    ["a waiter moved to another branch", waiter, { branchIds: [DEMO.secondBranchId] }, false],
    ["a waiter of every branch", waiter, { branchIds: [] }, true],
    ["an owner who lists another branch", owner, { branchIds: [DEMO.secondBranchId] }, true],
  ])("never costs a sale: %s", async (_, employee, changes, staysSignedIn) => {
    const { db, signIn, editEmployee, checkAccess } = await pairedDevice();
    const scope = { organization_id: DEMO.organizationId, branch_id: DEMO.branchId };
    await seedRows(db, "audit_events", {
      id: "unsent",
      ...scope,
      actor_user_id: employee.id,
      sync_status: "pending",
    });
    await signIn(employee.pin);
    editEmployee(employee.id, changes);
    await checkAccess();

    expect(getCurrentLocalSession() !== null).toBe(staysSignedIn);
    expect(dialogQueue.get()).toHaveLength(staysSignedIn ? 0 : 1);
    expect(await selectValue(db, "SELECT id FROM audit_events")).toBe("unsent");
    expect((await signIn(employee.pin)).status === "valid").toBe(staysSignedIn);
  });

  test("a late answer neither signs a colleague out nor refills a wiped device", async () => {
    const { server, db, signIn, editEmployee, checkAccess } = await pairedDevice();
    async function checkWhile(meanwhile: () => Promise<unknown>) {
      const hold = server.faults.holdReply(WORKSPACE_PULL);
      const check = checkAccess();
      await hold.reached;
      await meanwhile();
      hold.release();
      await check;
    }

    await signIn(waiter.pin);
    editEmployee(waiter.id, { status: "disabled" });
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

    db.failStatement(/DELETE FROM/);
    await Promise.all([handleDeviceRevoked("Uno."), handleDeviceRevoked("Dos.")]);
    expect([getCurrentLocalSession(), await loadDeviceSessionToken()]).toEqual([null, null]);
    expect(dialogQueue.get()).toMatchObject([{ title: "Dispositivo desvinculado", message: "Uno." }]);
  });
});
