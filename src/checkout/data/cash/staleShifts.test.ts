/*
 * Follows a cash shift that was left open from an earlier day through the three things that can
 * happen to it: it blocks payments, a manager lets it go on, or it is closed automatically. Each
 * test starts from a fresh restaurant whose shift "older" was opened on 9 March at 09:00, with the
 * clock at 23:00 on the 10th, so that shift is stale from the start. The tests call the functions
 * directly, then compare the gate, the cash_shifts rows and the audit trail.
 */
import { beforeEach, expect, test } from "vitest";
import {
  BY_CASHIER,
  BY_MANAGER,
  createCashRestaurant,
  march,
  seedShift,
  setClock,
} from "#dev/testing/testCash.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import { auditTrail, expectNoChange, expectRefusal, rowsOf } from "#dev/testing/testOrders.ts";
import { requireOpenCashShift } from "./cashGate.ts";
import {
  authorizeStaleCashShiftContinue,
  autoCloseStaleCashShift,
  loadOpenShiftInfoForBranch,
  loadStaleOpenShiftInfo,
  loadStaleShiftGate,
} from "./staleShifts.ts";

const BRANCH = "branch_centro";
const OPENED_AT = march("09 09:00");

let db: TestDatabase;
beforeEach(async () => {
  db = await createCashRestaurant();
  await seedShift(db, "older", OPENED_AT);
  setClock(march("10 23:00"));
});

/**
 * The padded reason shows the trimming, since the row and the audit entry hold "luz". Overrides
 * are spread last, so BY_CASHIER replaces the manager.
 */
const authorize = (changes = {}) =>
  authorizeStaleCashShiftContinue(db, { shiftId: "older", reason: " luz ", ...BY_MANAGER, ...changes });

test("a manager's authorization lets payments through until the next 04:00, without pushing the shift", async () => {
  // Trimmed, " no " has two characters, one short of the minimum.
  await expectRefusal(
    db,
    () => authorize({ reason: " no " }),
    expect.stringContaining("mínimo 3 caracteres"),
  );
  await expectRefusal(db, () => authorize({ shiftId: "gone" }), "No hay turno abierto para cerrar.");
  await expectRefusal(db, () => authorize(BY_CASHIER), expect.stringContaining("requiere autorización"));
  await authorize();

  expect(await loadStaleShiftGate(db, BRANCH, march("11 03:59"))).toBeNull();
  expect(await requireOpenCashShift(db, BRANCH, march("11 03:59"))).toMatchObject({ cashShiftId: "older" });
  // Allowed on the 10th at 23:00, the shift still takes payments at 03:59 and is gated again one
  // minute later, when the next business day begins.
  expect(await loadStaleShiftGate(db, BRANCH, march("11 04:00"))).toMatchObject({ shiftId: "older" });
  expect(await rowsOf(db, "cash_shifts")).toMatchObject([
    { stale_authorized_by_user_id: "user_manager", stale_authorized_reason: "luz", sync_status: "synced" },
  ]);
  expect(await auditTrail(db)).toMatchObject([
    { action: "cash.shift.stale_continue", reason: "luz", metadata: { openedAt: OPENED_AT } },
  ]);
});

test("an authorization covers one shift: a younger stale one still gates", async () => {
  await seedShift(db, "younger", march("09 12:00"), { cash_register_id: "register_bar" });
  await authorize();

  expect(await loadStaleShiftGate(db, BRANCH)).toEqual({
    shiftId: "younger",
    cashRegisterId: "register_bar",
    cashRegisterName: "Barra",
    openedAt: march("09 12:00"),
  });
  // Unlike the gate, this reader does not skip an authorized shift: it reports the older one and
  // marks it as allowed.
  expect(await loadStaleOpenShiftInfo(db, BRANCH)).toEqual({
    openedAt: OPENED_AT,
    cashRegisterName: "Caja principal",
    authorizedForToday: true,
  });
  expect(await loadOpenShiftInfoForBranch(db, BRANCH)).toEqual({ openedAt: OPENED_AT });
  expect(await loadStaleShiftGate(db, "branch_norte")).toBeNull();
});

test("an automatic close takes no count, needs no role and happens once", async () => {
  const autoClose = () => autoCloseStaleCashShift(db, { shiftId: "older", actorUserId: "user_kitchen" });
  await autoClose();
  // The second call finds the shift closed and returns before it writes or audits.
  await expectNoChange(db, autoClose);

  expect(await rowsOf(db, "cash_shifts")).toMatchObject([
    {
      status: "closed",
      expected_cash: 100000,
      counted_cash: null,
      difference: null,
      auto_closed: 1,
      note: "Cierre automático al corte del día",
      sync_status: "pending",
    },
  ]);
  expect(await auditTrail(db)).toMatchObject([{ action: "cash.shift.auto_closed", actor: "user_kitchen" }]);
});
