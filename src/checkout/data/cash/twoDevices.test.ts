import { expect, test } from "vitest";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import { pairDevice, type SyncedDevice, settle, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { BY_CASHIER, BY_MANAGER } from "#dev/testing/testCash.ts";
import { CashShiftSyncConflictError } from "../../rules/cash/cashRecords.ts";
import { loadCashAdminState } from "./cashAdminState.ts";
import { requireOpenCashShift } from "./cashGate.ts";
import { createCashRegister } from "./cashRegisters.ts";
import { closeCashShift, openCashShift } from "./cashShifts.ts";

const open = ({ db }: SyncedDevice) =>
  openCashShift(db, { cashRegisterId: DEMO.cashRegisterId, openingAmount: "500", ...BY_CASHIER });

test("of two devices that opened one register, the rejected one charges again once it closes its shift", async () => {
  const server = await startDemoServer();
  const first = await pairDevice(server, "device_first");
  const second = await pairDevice(server, "device_second");
  const accepted = await open(first);
  const rejected = await open(second);
  await first.sync();
  await second.sync();
  await expect(requireOpenCashShift(second.db, DEMO.branchId)).rejects.toThrow(CashShiftSyncConflictError);

  await closeCashShift(second.db, { shiftId: rejected, countedCash: "500", ...BY_CASHIER });
  await settle(second, first);
  for (const { db } of [first, second]) {
    expect(await requireOpenCashShift(db, DEMO.branchId)).toMatchObject({ cashShiftId: accepted });
  }
});

test("a new register survives the next workspace once it has been pushed", async () => {
  const device = await pairDevice(await startDemoServer(), "device_first");
  const id = await createCashRegister(device.db, { branchId: DEMO.branchId, name: "Terraza", ...BY_MANAGER });
  await device.sync({ forceWorkspaceSnapshot: true });
  await device.signIn();

  expect((await loadCashAdminState(device.db))?.registers).toContainEqual(expect.objectContaining({ id }));
});
