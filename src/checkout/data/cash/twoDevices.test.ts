/*
 * Runs two or three devices against one demo server and checks which shift each of them books
 * into, and what a device still knows after an upload or a new workspace. Each device has its own
 * database and learns of the others' work through sync, settle or signIn, so the order of these
 * calls is part of each scenario. The usual probe is requireOpenCashShift, whose cashShiftId tells
 * where a payment on that device would go. The day report serves the same purpose for closed
 * shifts.
 */
import { expect, test } from "vitest";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import {
  PUSH_CALL,
  pairDevice,
  type SyncedDevice,
  settle,
  startDemoServer,
} from "#dev/testing/syncedDevices.ts";
import { BY_CASHIER, BY_MANAGER } from "#dev/testing/testCash.ts";
import { localDateKey, nowIso } from "#src/lib/dates.ts";
import { deleteSchemaMeta, OWN_CASH_REGISTER_KEY } from "#src/store/database/schemaMeta.ts";
import { runLocalMigrations } from "#src/store/migration/steps.ts";
import { CashShiftSyncConflictError } from "../../rules/cash/cashRecords.ts";
import { loadCashAdminState } from "./cashAdminState.ts";
import { loadCashDayReport } from "./cashDay.ts";
import { requireOpenCashShift } from "./cashGate.ts";
import { createCashRegister } from "./cashRegisters.ts";
import { closeCashShift, closeCashShiftAndRollover, openCashShift } from "./cashShifts.ts";

/**
 * The default register is the same for all devices, so two calls without an id compete for one
 * drawer.
 */
const open = ({ db }: SyncedDevice, cashRegisterId: string = DEMO.cashRegisterId) =>
  openCashShift(db, { cashRegisterId, openingAmount: "500", ...BY_CASHIER });
const createTerrace = ({ db }: SyncedDevice) =>
  createCashRegister(db, { branchId: DEMO.branchId, name: "Terraza", ...BY_MANAGER });

test("of two devices that opened one register, the rejected one charges again once it closes its shift", async () => {
  const server = await startDemoServer();
  const first = await pairDevice(server, "device_first");
  const second = await pairDevice(server, "device_second");
  const accepted = await open(first);
  const rejected = await open(second);
  // The order of the two syncs decides the conflict: the first device's shift is accepted, and the
  // second device's shift for the same register is rejected.
  await first.sync();
  await second.sync();
  await expect(requireOpenCashShift(second.db, DEMO.branchId)).rejects.toThrow(CashShiftSyncConflictError);

  // Until this close the second device refuses to charge. Afterwards it can take up the accepted
  // shift, which both devices then book into.
  await closeCashShift(second.db, { shiftId: rejected, countedCash: "500", ...BY_CASHIER });
  await settle(second, first);
  for (const { db } of [first, second]) {
    expect(await requireOpenCashShift(db, DEMO.branchId)).toMatchObject({ cashShiftId: accepted });
  }
});

test("a new register survives the next workspace while its upload is lost, under way and done", async () => {
  const server = await startDemoServer();
  const device = await pairDevice(server, "device_first");
  const id = await createTerrace(device);
  await device.sync();
  const expectKept = async () => {
    await device.signIn();
    expect((await loadCashAdminState(device.db))?.registers).toContainEqual(expect.objectContaining({ id }));
  };

  // With each push dropped, the register exists on this device alone, so a workspace from the
  // server cannot contain it yet.
  server.faults.drop(PUSH_CALL, { times: Infinity });
  await device.sync({ forceWorkspaceSnapshot: true });
  await expectKept();
  server.faults.clear();
  const held = server.faults.hang(PUSH_CALL);
  const upload = device.sync({ forceWorkspaceSnapshot: true });
  // Waiting for the request to arrive makes sure that the sign-in below happens during the upload.
  // The upload itself cannot be awaited before the release, as it would not finish.
  await held.reached;
  await expectKept();
  held.release();
  await upload;
  await expectKept();
});

test("a device books into the register last opened on it while that is open, any other into the newest shift", async () => {
  const server = await startDemoServer();
  const till = await pairDevice(server, "device_till");
  const terrace = await pairDevice(server, "device_terrace");
  const waiter = await pairDevice(server, "device_waiter");
  const devices = [till, terrace, waiter];
  const tillShift = await open(till);
  const terraceRegister = await createTerrace(terrace);
  await terrace.sync({ forceWorkspaceSnapshot: true });
  const terraceShift = await open(terrace, terraceRegister);
  for (const device of devices) await device.signIn();
  await settle(...devices);
  const bookings = () =>
    Promise.all(devices.map(async ({ db }) => (await requireOpenCashShift(db, DEMO.branchId)).cashShiftId));

  // The waiter's device opened no register and takes the newest shift, the terrace's. The till
  // keeps its own although a newer one is open.
  expect(await bookings()).toEqual([tillShift, terraceShift, terraceShift]);
  // An earlier version kept no such setting, and may be updated before the corte.
  await deleteSchemaMeta(till.db, OWN_CASH_REGISTER_KEY);
  // Without the setting the till would book like the waiter, into the terrace's shift. The
  // unchanged bookings show that the migrations restore it.
  await runLocalMigrations(till.db);
  expect(await bookings()).toEqual([tillShift, terraceShift, terraceShift]);
  await closeCashShift(till.db, { shiftId: tillShift, countedCash: "500", ...BY_CASHIER });
  // With its own shift closed, the till falls back to the newest open one.
  expect(await bookings()).toEqual([terraceShift, terraceShift, terraceShift]);
});

test("whoever carries over all of last night's shifts goes on at his own drawer, and so do the others", async () => {
  const server = await startDemoServer();
  const till = await pairDevice(server, "device_till");
  const terrace = await pairDevice(server, "device_terrace");
  const terraceRegister = await createTerrace(terrace);
  await terrace.sync({ forceWorkspaceSnapshot: true });
  const shifts = { till: await open(till), terrace: await open(terrace, terraceRegister) };
  for (const device of [till, terrace]) await device.signIn();
  await settle(till, terrace);
  // Both shifts are carried over on the till's database, whichever drawer they belong to. The new
  // id replaces the old one in `shifts`, which is what the bookings are compared with after each
  // round.
  const carryOver = async (name: keyof typeof shifts) => {
    const counted = { shiftId: shifts[name], countedCash: "500", ...BY_CASHIER };
    // "none" matches no shift, so a carry-over that opened nothing fails the comparison.
    shifts[name] = (await closeCashShiftAndRollover(till.db, counted)).newShiftId ?? "none";
  };
  const bookings = async () => ({
    till: (await requireOpenCashShift(till.db, DEMO.branchId)).cashShiftId,
    terrace: (await requireOpenCashShift(terrace.db, DEMO.branchId)).cashShiftId,
  });

  // The terrace comes round twice, so the till is tried both when its own shift is the newest and
  // when the shift it opened last is the terrace's.
  for (const name of ["terrace", "till", "terrace"] as const) {
    await carryOver(name);
    await settle(till, terrace);
    expect(await bookings()).toEqual(shifts);
  }
});

test("the corte of a register made during an outage reaches every device's day close", async () => {
  const server = await startDemoServer();
  const terrace = await pairDevice(server, "device_terrace");
  const till = await pairDevice(server, "device_till");
  // No sync happens between creating the register and closing its shift, so the server has heard
  // of neither.
  const shiftId = await open(terrace, await createTerrace(terrace));
  await closeCashShift(terrace.db, { shiftId, countedCash: "480", ...BY_CASHIER });
  const cortesOf = async ({ db }: SyncedDevice) => {
    const day = await loadCashDayReport(db, {
      branchId: DEMO.branchId,
      businessDate: localDateKey(nowIso()),
    });
    return day.shifts.map((shift) => [shift.cashRegisterName, shift.summary.cashDifference]);
  };

  await terrace.signIn();
  // The drawer opened with 500 and 480 was counted: 20 short, or -2000 in cents.
  expect(await cortesOf(terrace)).toEqual([["Terraza", -2000]]);
  await terrace.sync({ forceWorkspaceSnapshot: true });
  await settle(terrace, till);
  // The synced shift arrives with the right difference but without its register's name, so a
  // general "Caja" stands in until the next sign-in brings the register.
  expect(await cortesOf(till)).toEqual([["Caja", -2000]]);
  await till.signIn();
  expect(await cortesOf(till)).toEqual([["Terraza", -2000]]);
});
