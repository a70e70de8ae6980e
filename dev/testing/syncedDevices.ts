import { onTestFinished, vi } from "vitest";
import { selectValue } from "#src/store/database/sql.ts";
import { migrateLocalDatabase } from "#src/store/migration/migrate.ts";
import type { BackendSession } from "#src/store/rules/sessions.ts";
import { clearCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { replaceWorkspace } from "#src/store/workspace/storeWorkspace.ts";
import { loadLocalSyncStatus } from "#src/sync/data/outbox/syncStatus.ts";
import { pushWorkspaceSnapshot } from "#src/sync/data/snapshotPush.ts";
import {
  pullOperationalChangesFromBackend,
  runFullSync,
  syncLocalChangesWithBackend,
} from "#src/sync/data/syncRun.ts";
import { DEMO, DEMO_STAFF } from "../demo/demoRestaurant.ts";
import { seedDemoRestaurant } from "../demo/seedDemo.ts";
import { requireById } from "../server/http/errors.ts";
import { buildWorkspace } from "../server/organization/workspace.ts";
import type { StandInServer } from "../server/standInServer.ts";
import { startTestServer } from "../server/testClient.ts";
import { createTestDatabase, type TestDatabase } from "./testDatabase.ts";

export const PUSH_CALL = "POST /v1/sync/events";
export const PULL_CALL = "GET /v1/sync/materialized-records";

const MAX_RUNS_TO_SETTLE = 20;
const LONG_AGO = "2020-01-01T00:00:00.000Z";

type OnDevice<Operation extends (db: never, options: never) => unknown> = (
  options?: Parameters<Operation>[1],
) => ReturnType<Operation>;

export type SyncedDevice = {
  db: TestDatabase;
  session: BackendSession;
  /** Stores the server's workspace, as every online sign-in does. */
  signIn(): Promise<void>;
  sync: OnDevice<typeof runFullSync>;
  push: OnDevice<typeof syncLocalChangesWithBackend>;
  pull: OnDevice<typeof pullOperationalChangesFromBackend>;
};

/** The stand-in server with the demo restaurant, as the page's back office until the test ends. */
export async function startDemoServer(
  options?: Parameters<typeof startTestServer>[0],
): Promise<StandInServer> {
  const server = await startTestServer(options);
  seedDemoRestaurant(server);
  vi.stubEnv("VITE_API_BASE_URL", server.url);
  onTestFinished(() => {
    server.faults.clear();
    vi.unstubAllEnvs();
    clearCurrentBackendSession();
  });
  return server;
}

/**
 * A device of the demo restaurant with a database of its own, in step with the server. Devices share the
 * process, and so its one backend session: each operation first makes the session its own.
 */
export async function pairDevice(server: StandInServer, deviceId: string): Promise<SyncedDevice> {
  const db = await createTestDatabase();
  const holder = { organizationId: DEMO.organizationId, deviceId, userId: DEMO_STAFF.manager.id };
  const session: BackendSession = server.issueSession(holder);
  // A fresh record of another device holds the cursor back, which would hide a record that a pull missed.
  for (const record of server.records(DEMO.organizationId, "device")) record.changedAt = LONG_AGO;

  function asThisDevice<Options, Result>(
    operation: (handle: typeof db, options?: Options) => Promise<Result>,
  ) {
    return (options?: Options) => {
      setCurrentBackendSession(session);
      return operation(db, options);
    };
  }

  async function signIn(): Promise<void> {
    const organization = server.organization(DEMO.organizationId);
    await replaceWorkspace(
      db,
      buildWorkspace(organization, requireById(organization.devices, deviceId, deviceId)),
    );
    await migrateLocalDatabase(db);
  }

  const device = {
    db,
    session,
    signIn,
    sync: asThisDevice(runWithSnapshot),
    push: asThisDevice(syncLocalChangesWithBackend),
    pull: asThisDevice(pullOperationalChangesFromBackend),
  };
  await signIn();
  await settle(device);
  return device;
}

/** As the scheduler's run, but it also waits for the snapshot. */
const runWithSnapshot: typeof runFullSync = async (db, options) => {
  await runFullSync(db, options);
  await pushWorkspaceSnapshot(db, { retryNow: true });
};

/** Lets the devices push and pull until they rest: a whole round in which none has anything to send. */
export async function settle(...devices: SyncedDevice[]): Promise<void> {
  for (let round = 0; round < MAX_RUNS_TO_SETTLE; round += 1) {
    for (const device of devices) await emptyOutbox(device);
    const before = await describeOutboxes(devices);
    for (const device of devices) {
      // A sequence of pages may be under way from before; the second one starts after the last push.
      await finishPull(device);
      await finishPull(device);
    }
    if ((await describeOutboxes(devices)) === before) return;
  }
  throw new Error("The devices never came to rest");
}

async function describeOutboxes(devices: SyncedDevice[]): Promise<string> {
  const describe = async ({ db }: SyncedDevice) => [
    await selectValue(db, "SELECT COUNT(*) FROM sync_outbox"),
    (await loadLocalSyncStatus(db)).pendingSourceRows,
  ];
  return String(await Promise.all(devices.map(describe)));
}

async function emptyOutbox({ db, sync }: SyncedDevice): Promise<void> {
  for (let run = 0; run < MAX_RUNS_TO_SETTLE; run += 1) {
    await sync();
    if ((await loadLocalSyncStatus(db)).label === "Sincronizado") return;
  }
  throw new Error(`The outbox never emptied: ${JSON.stringify(await loadLocalSyncStatus(db))}`);
}

async function finishPull({ db, pull }: SyncedDevice): Promise<void> {
  do await pull();
  while (
    await selectValue(
      db,
      "SELECT 1 FROM sync_pull_cursors WHERE scope IN ('operational', 'workspace') AND continue_after NOTNULL",
    )
  );
}
