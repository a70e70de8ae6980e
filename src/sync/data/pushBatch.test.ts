/*
 * Runs a paired device against a demo server, with a stubbed `fetch` between them that can refuse
 * pushes, and checks what arrives, what is reported as an issue and how many requests it took. The
 * first group covers the halving of a refused batch and the later retries. A single test covers
 * the announcements to screens, and the last group the workspace snapshot, which must neither
 * delay sales nor be uploaded needlessly.
 */
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import { PULL_CALL, PUSH_CALL, pairDevice, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { rowsOf } from "#dev/testing/testOrders.ts";
import { loadLocalSyncStatus, loadSyncIssueEvents } from "./outbox/syncStatus.ts";
import { pushWorkspaceSnapshot } from "./snapshotPush.ts";
import { runFullSync } from "./syncRun.ts";
import { subscribeToSyncChanges } from "./syncStall.ts";

const FORCED = { forceWorkspaceSnapshot: true };

/** A device behind a gateway that refuses, with the status that `refuse` gives, the pushes that it dislikes. */
async function startDevice(refuse: (body: string) => number | false = () => false) {
  // The server and the pairing come first, so that `passOn` holds the `fetch` that they work with.
  // A refused push is recorded in `pushes` but never reaches the server; calls to other addresses
  // pass untouched and uncounted.
  const server = await startDemoServer();
  const device = await pairDevice(server, "till");
  const pushes: string[] = [];
  const passOn = fetch;
  vi.stubGlobal("fetch", async (url: string, request: RequestInit) => {
    if (!url.endsWith("/sync/events")) return passOn(url, request);
    pushes.push(String(request.body));
    const status = refuse(String(request.body));
    return status ? Response.json({ message: "No se admite." }, { status }) : passOn(url, request);
  });
  onTestFinished(() => void vi.unstubAllGlobals());

  const { db } = device;
  const waiting = { organization_id: DEMO.organizationId, sync_status: "pending" };
  return {
    ...device,
    server,
    pushes,
    sell: (...ids: string[]) => seedRows(db, "cash_movements", ...ids.map((id) => ({ id, ...waiting }))),
    rename: (name: string) => db.runAsync("UPDATE cash_registers SET name = ?", name),
    arrived: () => server.records(DEMO.organizationId, "cash_movement").map((record) => record.aggregateId),
  };
}

describe("a batch refused as a whole", () => {
  test.for([400, 413, 422])(
    "with %i loses only the events to blame, until they are taken",
    async (status) => {
      let disliked = /sale_bad/;
      const { db, sync, sell, arrived, pushes } = await startDevice((body) => disliked.test(body) && status);
      // The six are refused together and split into a, bad_1, b and c, bad_2, d. The first half
      // splits into a, which is taken, and bad_1 with b, which splits once more: bad_1 is refused
      // alone and b is taken. The second half goes the same way, so the good ones arrive in their
      // order.
      await sell("a", "sale_bad_1", "b", "c", "sale_bad_2", "d");
      await sync();
      expect(arrived()).toEqual(["a", "b", "c", "d"]);
      expect(await loadSyncIssueEvents(db)).toMatchObject([
        { aggregateId: "sale_bad_2", lastError: "No se admite." },
        { aggregateId: "sale_bad_1", lastError: "No se admite." },
      ]);

      // The next sale pays for no second search: its own request, and one retry.
      pushes.length = 0;
      await sell("e");
      await sync();
      expect(arrived()).toContain("e");
      expect(pushes).toHaveLength(2);

      disliked = /sale_bad_1/;
      // Two runs, because a run stops offering refused events at the first one that is refused
      // again: `sale_bad_1` may use up one run before `sale_bad_2` has its turn.
      await sync();
      await sync();
      expect(arrived()).toContain("sale_bad_2");
      disliked = /^$/;
      await sync();
      expect(await loadLocalSyncStatus(db)).toMatchObject({ label: "Sincronizado" });
    },
  );

  test("and of which nothing is taken fails the run, so that the next one comes later", async () => {
    let status: number | false = 422;
    const { sync, sell, arrived } = await startDevice(() => status);
    // The pair is refused, then a alone and b alone. As no request was answered, the push counts
    // as failed although both events were settled as rejected; the next run gets them through as
    // retries.
    await sell("a", "b");
    await expect(sync()).rejects.toThrow("No se admite.");
    status = false;
    await sync();
    expect(arrived()).toEqual(["a", "b"]);
  });

  test("an outage in mid-search blames nobody and keeps what has arrived", async () => {
    // The four are refused with 413, a and b are then taken, and c and d meet the 503. That is no
    // refusal of content, so the two are marked as failed without a further split. The next run
    // sends them together, which makes the fourth request.
    const statuses = [413, false as const, 503];
    const { db, sync, sell, arrived, pushes } = await startDevice(() => statuses.shift() ?? false);
    await sell("a", "b", "c", "d");
    await expect(sync()).rejects.toThrow();
    expect(await loadSyncIssueEvents(db)).toMatchObject([{ aggregateId: "d" }, { aggregateId: "c" }]);

    await sync();
    expect(arrived()).toEqual(["a", "b", "c", "d"]);
    expect(pushes).toHaveLength(4);
  });
});

test("a screen that shows the status hears how each push ended, also when it is as the last one", async () => {
  let status: number | false = 503;
  const { db, push, sell } = await startDevice(() => status);
  const heard: Promise<unknown>[] = [];
  onTestFinished(subscribeToSyncChanges(() => void heard.push(loadLocalSyncStatus(db))));
  const sellAndPush = async (id: string) => {
    // Emptied before each push, so that the last status heard belongs to this one. A push that
    // announced nothing would give undefined and fail the expectation, even where the status
    // equals the one before.
    heard.length = 0;
    await sell(id);
    await push();
    return heard.at(-1);
  };

  expect(await sellAndPush("a")).toMatchObject({ failedEvents: 1 });
  expect(await sellAndPush("b")).toMatchObject({ failedEvents: 2 });
  status = false;
  expect(await sellAndPush("c")).toMatchObject({ label: "Sincronizado" });
  expect(await sellAndPush("d")).toMatchObject({ label: "Sincronizado" });
});

describe("the workspace snapshot", () => {
  test("leaves after the last sale, whoever forced it", async () => {
    const { push, sell, rename, pushes } = await startDevice();
    await rename("Barra");
    await sell("a", "b");
    // One event per request, so that the snapshot has sales to wait for. The second push is not
    // forced, yet the snapshot must still come third. Its upload may outlast the push, hence the
    // `waitFor`.
    await push({ ...FORCED, batchSize: 1 });
    await push({ batchSize: 1 });
    await vi.waitFor(() => expect(pushes).toHaveLength(3));
    const types = pushes.map((body) => /"aggregateType":"(\w+)"/.exec(body)?.[1]);
    expect(types).toEqual(["cash_movement", "cash_movement", "workspace_snapshot"]);
  });

  test("is sent once after each change, also when that takes a register back to an earlier name", async () => {
    const { server, sync, rename, pushes } = await startDevice();
    // The third round has the same content as the first, and the snapshot's fixed time gives it no
    // other date, yet it must be sent again or the server would stay at "Terraza". The second sync
    // of each round must send nothing.
    for (const name of ["Barra", "Terraza", "Barra"]) {
      await rename(name);
      await sync(FORCED);
      await sync(FORCED);
    }
    expect(pushes).toHaveLength(3);
    expect(server.organization(DEMO.organizationId).cashRegisters[0]?.name).toBe("Barra");
  });

  test("refused, holds up neither sales nor the pull, and is not uploaded again at every run", async () => {
    const { db, server, sync, sell, rename, arrived, pushes } = await startDevice(
      (body) => body.includes("workspace_snapshot") && 413,
    );
    await rename("Barra");
    await sell("a");
    // Emptied so that a pull found below can only come from the run with the refused snapshot.
    server.requests.length = 0;
    await sync(FORCED);
    expect(arrived()).toEqual(["a"]);
    expect(server.requests).toContainEqual(expect.stringContaining(PULL_CALL));
    expect(await loadSyncIssueEvents(db)).toMatchObject([{ eventType: "workspace.snapshot" }]);

    await runFullSync(db);
    await pushWorkspaceSnapshot(db);
    // The sale and the one refused snapshot; the two later attempts added nothing.
    expect(pushes).toHaveLength(2);
  });

  test("unanswered, lets later runs pass; only the newest is kept", async () => {
    const { db, server, sync, sell, rename, arrived } = await startDevice();
    await rename("Barra");
    // No sale exists yet, so the push that hangs is the snapshot's. The sale is made only once
    // that request has reached the server, and a whole run must finish before it is released.
    const held = server.faults.hang(PUSH_CALL);
    const upload = sync(FORCED);
    await held.reached;
    await sell("a");
    await runFullSync(db);
    expect(arrived()).toEqual(["a"]);
    held.release();
    await upload;

    await rename("Terraza");
    await sync(FORCED);
    expect(await rowsOf(db, "sync_outbox WHERE aggregate_type = 'workspace_snapshot'")).toMatchObject([
      { status: "synced", payload_json: expect.stringContaining('"Terraza"') },
    ]);
  });
});
