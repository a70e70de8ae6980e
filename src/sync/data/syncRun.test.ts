/*
 * Runs whole syncs between paired demo devices and a demo server, and checks that no edit is lost,
 * overwritten or marked as sent too early. The server's faults drop a request, lose or hold a
 * reply, or refuse a call, which puts local edits at exact moments within a run. Most checks
 * compare the device's rows and queue with the server's records afterwards. The later tests cover
 * wiped devices, table layouts and the query plans of a sync.
 */
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { forgetRecord } from "#dev/server/sync/records.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import { BY_MANAGER } from "#dev/testing/sharedBill.ts";
import {
  PULL_CALL,
  PUSH_CALL,
  pairDevice,
  type SyncedDevice,
  settle,
  startDemoServer,
} from "#dev/testing/syncedDevices.ts";
import { rowsOf } from "#dev/testing/testOrders.ts";
import { closeCashShift } from "#src/checkout/data/cash/cashShifts.ts";
import { autoCloseStaleCashShift } from "#src/checkout/data/cash/staleShifts.ts";
import { HOUR_MS } from "#src/lib/dates.ts";
import { addMenuItemToOrder } from "#src/orders/data/lines/addMenuItem.ts";
import { updateOrderGuestCount } from "#src/orders/data/orderEdits.ts";
import { moveOrderToTable } from "#src/orders/data/tables/moveOrder.ts";
import type { SqlRow } from "#src/store/database/sql.ts";
import { clearCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { requestSync, resetSyncScheduler, setSyncRunner } from "#src/store/syncScheduler.ts";
import { clearLocalRestaurantData } from "#src/store/workspace/storeWorkspace.ts";
import { pullMaterializedRecords } from "./materializedPull.ts";
import { loadLocalSyncStatus, loadSyncIssueEvents } from "./outbox/syncStatus.ts";
import { pullCredentialsFromBackend, runFullSync, syncLocalChangesWithBackend } from "./syncRun.ts";

/**
 * A pull under a cursor scope of its own, limited to two record types. The tests below use it as a
 * pull that runs beside a full sync.
 */
const KITCHEN_PULL = { scope: "kds", aggregateTypes: ["order", "kitchen_ticket"] } as const;
/**
 * Query plan details that the last test accepts as scans: JSON lists, subqueries, and names of
 * tables or indexes not expected to grow with sales.
 */
const BOUNDED_SCAN =
  /json_each|CONSTANT ROW|reach|subquery|_unsynced|_own_open|device_settings|dining_tables|preparation_areas|sync_pull_cursors/;

async function startService() {
  const server = await startDemoServer();
  const device = await pairDevice(server, "device_a");
  const onServer = (type: string) =>
    server.records(DEMO.organizationId, type).map((record) => record.payload);
  return { server, device, db: device.db, onServer };
}

/**
 * Leaves one order waiting to be pushed and returns its id.
 */
function openTable({ db }: SyncedDevice): Promise<string> {
  return addMenuItemToOrder(db, { tableId: demoId("table", "1"), menuItemId: demoId("item", "Refresco") });
}

/**
 * Fields given in a row win over the defaults. Being marked "pending" is what makes a push pick
 * the row up.
 */
function seedPending({ db }: SyncedDevice, table: string, ...rows: SqlRow[]): Promise<void> {
  const waiting = { organization_id: DEMO.organizationId, sync_status: "pending" };
  return seedRows(db, table, ...rows.map((row) => ({ ...waiting, ...row })));
}

function openShift(device: SyncedDevice, id: string, opened_at = "2026-03-10T15:00:00.000Z"): Promise<void> {
  return seedPending(device, "cash_shifts", {
    id,
    cash_register_id: DEMO.cashRegisterId,
    status: "open",
    opened_at,
  });
}

/**
 * Changes the bare row, without the cash count that closeCashShift takes.
 */
async function closeShift({ db }: SyncedDevice, id: string): Promise<void> {
  await db.runAsync("UPDATE cash_shifts SET status = 'closed', sync_status = 'pending' WHERE id = ?", id);
}

describe("pushing", () => {
  test("without a session touches nothing; with one, takes back the batch of a push that never ended", async () => {
    const { server, device, db, onServer } = await startService();
    await openTable(device);
    server.faults.drop(PUSH_CALL);
    await device.push();
    // Stands in for a push cut off while its batch was out: the event is left as "syncing" with
    // nobody working on it.
    await db.runAsync("UPDATE sync_outbox SET status = 'syncing' WHERE status = 'error'");

    clearCurrentBackendSession();
    expect(await syncLocalChangesWithBackend(db)).toEqual({ status: "skipped", reason: "missing_session" });
    expect(await loadLocalSyncStatus(db)).toMatchObject({ syncingEvents: 1 });
    // Started together, the two pushes must not share the event: one sends it, the other finds the
    // queue empty. It counts as accepted and not as a duplicate because the dropped request left
    // nothing on the server.
    const results = await Promise.all([device.push(), device.push()]);
    expect(results).toEqual([
      { status: "synced", syncedEvents: 1, accepted: 1, duplicates: 0, conflicts: 0 },
      { status: "skipped", reason: "empty" },
    ]);
    expect(onServer("order")).toHaveLength(1);
  });

  test("a refused push fails the run, pulls nothing and leaves its events waiting", async () => {
    const { server, device, db } = await startService();
    await openTable(device);
    server.faults.fail(PUSH_CALL, { message: "En mantenimiento." });
    // Pairing has made requests of its own. With the log emptied, a single push call proves that
    // no pull followed it.
    server.requests.length = 0;

    await expect(device.sync()).rejects.toThrow("En mantenimiento.");
    expect(server.requests).toEqual([PUSH_CALL]);
    expect(await loadSyncIssueEvents(db)).toMatchObject([
      { eventType: "order.snapshot", attempts: 1, lastError: "En mantenimiento." },
    ]);
  });

  test("when marking fails neither event nor row is settled, until the server shows that it has them", async () => {
    const { device, db } = await startService();
    await openTable(device);
    // The server has the event by now, and the failure hits the local marking. Event and row must
    // stay unsettled together; a settled event with a pending row, or the reverse, would make the
    // status wrong.
    db.failStatement(/UPDATE orders SET sync_status = 'synced'/);

    expect(await device.push()).toMatchObject({ status: "error" });
    expect(await loadLocalSyncStatus(db)).toMatchObject({ failedEvents: 1, pendingSourceRows: 1 });
    await device.push();
    expect(await loadLocalSyncStatus(db)).toMatchObject({ label: "Sincronizado" });
  });

  test("a failed pull fails the run only when nothing was pushed", async () => {
    const { server, device } = await startService();
    // One failure for each of the two syncs. The first has nothing to push and rejects; the second
    // has sent the order and resolves in spite of the failed pull.
    server.faults.fail(PULL_CALL, { times: 2, message: "Sin lectura." });
    await expect(device.sync()).rejects.toThrow("Sin lectura.");
    await openTable(device);
    await expect(device.sync()).resolves.toBeUndefined();
  });

  test("an edit made while the push is in flight survives the echo and arrives", async () => {
    const { server, device, db, onServer } = await startService();
    const orderId = await openTable(device);
    const held = server.faults.holdReply(PUSH_CALL);
    const run = device.sync();
    await held.reached;
    // The server has already answered with the old guest count, but the device hasn't seen the
    // reply. Settling the row on that reply would lose the 6.
    await updateOrderGuestCount(db, orderId, 6);
    held.release();
    await run;

    expect(await rowsOf(db, "orders")).toMatchObject([{ guest_count: 6 }]);
    // No second sync follows, so the same run must also have sent the later edit.
    expect(onServer("order")).toMatchObject([{ guestCount: 6 }]);
  });

  test.for(["acknowledged", "lost"])(
    "a bill moved 1→2→1 ends on table 1 everywhere (replies %s)",
    async (replies) => {
      const { server, device, db } = await startService();
      const other = await pairDevice(server, "device_b");
      const orderId = await openTable(device);
      await settle(device, other);
      // One lost reply for each of the four moves: the server applies the move while the device
      // believes that it failed.
      if (replies === "lost") server.faults.loseReply(PUSH_CALL, { times: 4 });
      // The moves return to states sent before. If the second move to table 1 were taken for a
      // repeat of the first, the bill would stay on table 2.
      for (const table of ["2", "1", "2", "1"]) {
        const move = {
          orderId,
          targetTableId: demoId("table", table),
          authorizedByUserId: DEMO_STAFF.manager.id,
        };
        await moveOrderToTable(db, move);
        await device.push();
      }
      await settle(device, other);

      for (const each of [device, other])
        expect(await rowsOf(each.db, "orders")).toMatchObject([{ table_id: "table_1" }]);
    },
  );

  test("a row is not settled by an older event that happens to hold its present state", async () => {
    const { server, device, db } = await startService();
    server.faults.drop(PUSH_CALL, { times: 3 });
    // The three dropped pushes leave events for 200, 300 and 200 in the queue. The batch of two
    // then sends 200 and 300. The first of them equals the row's present balance, yet the third
    // event still waits, so the row must stay pending.
    for (const balance of [200, 300, 200]) {
      await db.runAsync("UPDATE gift_cards SET current_balance = ?, sync_status = 'pending'", balance);
      await device.push();
    }
    await device.push({ batchSize: 2 });
    expect(await rowsOf(db, "gift_cards")).toMatchObject([{ current_balance: 200, sync_status: "pending" }]);
  });

  test("a gift card charged again after a refund elsewhere is sent again", async () => {
    const { server, device, onServer } = await startService();
    const other = await pairDevice(server, "device_b");
    // The third change has the same balance from the same device as the first. Recognised by
    // content alone it would pass for already sent, and the server would keep 500.
    for (const [by, balance] of [
      [device, 100],
      [other, 500],
      [device, 100],
    ] as const) {
      await by.db.runAsync("UPDATE gift_cards SET current_balance = ?, sync_status = 'pending'", balance);
      await settle(device, other);
    }
    expect(onServer("gift_card")).toMatchObject([{ currentBalance: 100 }]);
  });

  test("a bill paid elsewhere while the reply was lost arrives, though a pull has passed over it", async () => {
    const { server, device, db } = await startService();
    const other = await pairDevice(server, "device_b");
    await openTable(device);
    // The order reaches the server, but here it still counts as unsent, so the row is not yet free
    // to take the server's version.
    server.faults.loseReply(PUSH_CALL);
    await device.push();
    await other.sync();
    await other.db.runAsync("UPDATE orders SET status = 'paid', sync_status = 'pending'");
    await other.sync();

    // With the clock an hour further on, the payment is no longer recent when the next pulls run.
    server.organization(DEMO.organizationId).sync.clock += HOUR_MS;
    // This pull meets the paid order while the local row is unsettled and passes over it. The sync
    // after it must settle the row and still fetch the payment, although the cursor may already be
    // beyond it.
    await device.pull();
    await device.sync();
    expect(await rowsOf(db, "orders")).toMatchObject([{ status: "paid", sync_status: "synced" }]);
  });

  test("the seeded loyalty program leaves only once a whole pull has brought no other", async () => {
    const { server, device, db, onServer } = await startService();
    forgetRecord(
      server.organization(DEMO.organizationId),
      "loyalty_program",
      `loyalty_${DEMO.organizationId}`,
    );
    // Without cursors the next pull starts from the beginning, and the sign-in supplies the local
    // program again.
    await db.execAsync("DELETE FROM loyalty_programs; DELETE FROM sync_pull_cursors");
    await device.signIn();
    // With two records to a page, two syncs don't reach the end of the pull. An unread page could
    // still hold a program, so the seeded one must wait.
    server.settings.pageSize = 2;
    await device.sync();
    await device.sync();
    expect(onServer("loyalty_program")).toEqual([]);

    // Large pages let the pull finish. It has brought no program, so the local one may leave.
    server.settings.pageSize = 500;
    await settle(device);
    expect(onServer("loyalty_program")).toMatchObject([{ name: "Programa base" }]);
  });
});

test("a long queue asks for its next runs itself", async () => {
  const { device, db, onServer } = await startService();
  // 120 rows are more than one batch takes, and sync is requested once. All of them arrive if each
  // run that leaves work behind asks for another.
  await seedPending(
    device,
    "cash_movements",
    ...Array.from({ length: 120 }, (_, id) => ({ id: `sale_${id}` })),
  );
  // The runner is given just the database, so the session has to be set beforehand.
  setCurrentBackendSession(device.session);
  setSyncRunner(() => runFullSync(db));
  // Keeps the runner and any waiting request from reaching into later tests.
  onTestFinished(resetSyncScheduler);
  requestSync("interval");
  await vi.waitFor(() => expect(onServer("cash_movement")).toHaveLength(120), { timeout: 30_000 });
});

describe("rejections", () => {
  test("a second shift on a register is blocked until closed, and then leaves nothing to retry", async () => {
    const { server, device, db, onServer } = await startService();
    const other = await pairDevice(server, "device_b");
    await openShift(other, "first");
    await other.sync();
    await openShift(device, "second");

    // A conflict doesn't fail the run: the status is still "synced", though no event was settled.
    expect(await device.push()).toMatchObject({ status: "synced", syncedEvents: 0, conflicts: 1 });
    expect(await rowsOf(db, "cash_shifts WHERE id = 'second'")).toMatchObject([{ sync_status: "error" }]);
    expect(await loadSyncIssueEvents(db)).toMatchObject([
      { lastError: "El servidor rechazó este turno porque la caja ya tiene otro turno abierto." },
    ]);

    // Pushing again while the shift is open must not spoil the later close, which is a new change
    // and is accepted since the shift no longer competes for the register.
    await device.push();
    await closeShift(device, "second");
    await device.push();
    expect(await loadLocalSyncStatus(db)).toMatchObject({ label: "Sincronizado" });
    expect(onServer("cash_shift")).toMatchObject([{ id: "first" }, { id: "second", status: "closed" }]);
  });

  test("a server restored from a backup hears again from each device which last shifts it closed", async () => {
    const { server, device, db, onServer } = await startService();
    server.settings.plain = true;
    const other = await pairDevice(server, "device_b");
    await openShift(device, "eve");
    await settle(device, other);
    // This shift is closed on the other device, and the first one learns of it by pulling. The
    // next two it closes itself.
    await autoCloseStaleCashShift(other.db, { shiftId: "eve", actorUserId: DEMO_STAFF.manager.id });
    await settle(other, device);
    for (const id of ["noon", "night"]) {
      await openShift(device, id);
      await device.sync();
      await closeCashShift(db, { shiftId: id, countedCash: "0", ...BY_MANAGER });
      await device.sync();
    }
    // Plays the restored backup: "noon" is open again and "night" is unknown, while the device
    // holds both as closed and synced.
    for (const { payload } of server.records(DEMO.organizationId, "cash_shift")) {
      if (payload.id === "noon") payload.status = "open";
    }
    forgetRecord(server.organization(DEMO.organizationId), "cash_shift", "night");

    await openShift(device, "today");
    // The reopened "noon" occupies the register, so "today" can't be accepted until the closes
    // have been sent again. Three pushes leave room for the refusal and the repeats.
    for (let run = 0; run < 3; run += 1) await device.push();
    // "eve" keeps its autoClosed mark, so the repeats must not replace it with a plain close.
    expect(onServer("cash_shift")).toMatchObject([
      { id: "eve", status: "closed", autoClosed: true },
      { id: "noon", status: "closed" },
      { id: "night", status: "closed" },
      { id: "today", status: "open" },
    ]);
    expect(await rowsOf(db, "cash_shifts WHERE sync_status <> 'synced'")).toEqual([]);
  });

  // The ids sort against the required order, so sending by id would fail here. The register takes
  // one open shift: were "a_new" sent first, it would be refused as a conflict.
  test("a rollover sends the old shift's close before the new shift", async () => {
    const { device } = await startService();
    await openShift(device, "z_old");
    await device.sync();
    await closeShift(device, "z_old");
    await openShift(device, "a_new", "2026-03-11T15:00:00.000Z");
    expect(await device.push()).toMatchObject({ syncedEvents: 2, conflicts: 0 });
  });

  test("more rejected rows than fit in a batch hold up no newer one", async () => {
    const { device, db, onServer } = await startService();
    const untimed = Array.from({ length: 55 }, (_, index) => ({ id: `bad_${index}`, created_at: "" }));
    await seedPending(device, "cash_movements", ...untimed);
    // All 55 rows are refused. As they exceed one batch, a second sync is needed to get through
    // them before the good row is added.
    await device.sync();
    await device.sync();
    await seedPending(device, "cash_movements", { id: "good" });
    await device.sync();

    expect(onServer("cash_movement")).toMatchObject([{ id: "good" }]);
    // The refused rows stay counted as failed, but the third sync must not fill its batch with
    // them ahead of "good".
    expect(await loadLocalSyncStatus(db)).toMatchObject({ failedEvents: 55, pendingSourceRows: 55 });
    expect(await loadSyncIssueEvents(db, 1)).toMatchObject([
      { lastError: "Se detecto un conflicto al sincronizar este cambio." },
    ]);
  });
});

describe("pulls in flight", () => {
  test("a page fetched before an edit never lands on top of it", async () => {
    const { server, device, db } = await startService();
    const orderId = await openTable(device);
    await device.sync();
    const held = server.faults.holdReply(PULL_CALL);
    // Not awaited: its reply is held, with a page that was read before the edit below.
    const kitchenPull = pullMaterializedRecords(db, device.session, KITCHEN_PULL);
    await held.reached;
    await updateOrderGuestCount(db, orderId, 6);
    const run = device.sync();
    // Were the run free to overtake the pull, it would be over well within this time.
    await Promise.race([run, new Promise((resolve) => setTimeout(resolve, 300))]);
    // The run waits behind the held pull, so awaiting it before this release would never end.
    held.release();
    await Promise.all([kitchenPull, run]);

    expect(await rowsOf(db, "orders")).toMatchObject([{ guest_count: 6, sync_status: "synced" }]);
  });

  test("a wiped device gets back neither orders nor PINs nor a cursor", async () => {
    const { server, device, db } = await startService();
    await openTable(device);
    await device.sync();
    const holds = [server.faults.holdReply(/=order/), server.faults.holdReply(/=user_credential/)];
    // The second kitchen pull queues behind the first, so it begins after the wipe, while the
    // other two are caught with their replies on the way. None of the three may write afterwards.
    const pulls = [
      pullMaterializedRecords(db, device.session, KITCHEN_PULL),
      pullMaterializedRecords(db, device.session, KITCHEN_PULL),
      pullCredentialsFromBackend(db, { accessToken: device.session.accessToken }),
    ];
    await Promise.all(holds.map((hold) => hold.reached));
    await clearLocalRestaurantData(db);
    // Clearing the faults lets the held replies go, so the pulls can finish.
    server.faults.clear();
    await Promise.all(pulls);

    for (const table of ["orders", "local_auth_credentials", "sync_pull_cursors"]) {
      // The table's name is passed as a message to show which one still had rows.
      expect(await rowsOf(db, table), table).toEqual([]);
    }
  });

  test("a sign-in's reset of the cursor is not undone", async () => {
    const { server, device, db } = await startService();
    await device.signIn();
    const held = server.faults.holdReply(PULL_CALL);
    const run = device.sync();
    await held.reached;
    // This sign-in drops the cursor while a page is on its way. If the run stored its cursor
    // afterwards, the next pull would start there and skip what the sign-in wanted read from the
    // beginning.
    await device.signIn();
    held.release();
    await run;
    expect(await rowsOf(db, "sync_pull_cursors WHERE scope = 'workspace'")).toEqual([]);
  });
});

test("table layouts are marked as sent only when accepted and not moved meanwhile", async () => {
  const { server, device, db } = await startService();
  const place = (id: string, x: number) =>
    db.runAsync(
      "UPDATE dining_tables SET layout_x = ?, layout_y = NULL, layout_sync_pending = 1 WHERE id = ?",
      x,
      id,
    );
  const marked = () => rowsOf(db, "dining_tables WHERE layout_sync_pending = 1", "id, layout_x");
  await place("table_1", 0.25);
  await place("table_2", 0.5);
  // The refused layout call doesn't reject the sync, but both tables must stay marked for another
  // try.
  server.faults.fail("PUT /v1/sync/dining-tables/layout");
  await device.sync();
  expect(await marked()).toHaveLength(2);

  const held = server.faults.holdReply("PUT");
  const run = device.sync();
  await held.reached;
  // The server is answering for 0.5 while the table already stands at 0.75. Clearing the mark by
  // id alone would leave the new place unsent.
  await place("table_2", 0.75);
  held.release();
  await run;
  expect(await marked()).toEqual([{ id: "table_2", layout_x: 0.75 }]);
  // The missing layout_y is stored as 0 on the server.
  expect(server.organization(DEMO.organizationId).tables[0]).toMatchObject({ layoutX: 0.25, layoutY: 0 });
});

test("syncing and reading the status scan no table that grows with history", async () => {
  const { server, device, db } = await startService();
  const other = await pairDevice(server, "device_b");
  await openTable(other);
  await other.sync();
  await openTable(device);
  // Drops the statements of the setup, so that the plans below belong to the two syncs and the
  // status read.
  db.statements.length = 0;
  await device.sync();
  await device.sync();
  await loadLocalSyncStatus(db);

  const scans = new Set<string>();
  for (const sql of new Set(
    db.statements.filter((statement) => /^\s*(SELECT|UPDATE|DELETE)/.test(statement)),
  )) {
    // EXPLAIN QUERY PLAN doesn't carry out the statement, so even an UPDATE or DELETE changes
    // nothing here. The nulls just fill each placeholder.
    const unbound = [...sql.matchAll(/\?/g)].map(() => null);
    for (const { detail } of await db.getAllAsync<{ detail: string }>(`EXPLAIN QUERY PLAN ${sql}`, unbound)) {
      // SQLite reports SCAN when it goes through a whole table or index and SEARCH when it looks
      // rows up. The details are collected instead of counted, so a failure names the table.
      if (detail.startsWith("SCAN") && !BOUNDED_SCAN.test(detail)) scans.add(detail);
    }
  }
  expect([...scans]).toEqual([]);
});
