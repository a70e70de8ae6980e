/*
 * Follows cash shifts through their whole life: opening, movements, counting, closing, rollover
 * and the choice of the shift that payments go to. Shifts opened through the real functions are
 * mixed with rows seeded directly, which allows states such as two open shifts on one register.
 * The clock is fixed, because whether a shift is stale depends on the business day, and the cases
 * place its boundary at 04:00. Amounts are typed in pesos but stored and compared in centavos.
 */
import { beforeEach, describe, expect, onTestFinished, test } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import {
  BY_CASHIER,
  BY_MANAGER,
  createCashRestaurant,
  march,
  seedMovement,
  seedShift,
  setClock,
} from "#dev/testing/testCash.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import { auditTrail, expectRefusal, rowsOf } from "#dev/testing/testOrders.ts";
import { signInAs } from "#dev/testing/testRestaurant.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { rawHandleOf } from "#src/store/database/queue.ts";
import { deleteSchemaMeta, OWN_CASH_REGISTER_KEY } from "#src/store/database/schemaMeta.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { runLocalMigrations } from "#src/store/migration/steps.ts";
import { clearCurrentLocalSession } from "#src/store/session/localSession.ts";
import { CashShiftSyncConflictError } from "../../rules/cash/cashRecords.ts";
import { loadCashAdminState } from "./cashAdminState.ts";
import { closeCashDay } from "./cashDay.ts";
import { loadOpenCashRegisterId, requireOpenCashShift } from "./cashGate.ts";
import { addCashAdjustment } from "./cashMovements.ts";
import { createCashRegister, deleteCashRegister, updateCashRegister } from "./cashRegisters.ts";
import { closeCashShift, closeCashShiftAndRollover, openCashShift } from "./cashShifts.ts";
import { loadCashShiftDayBreakdown, loadCashShiftsWithSummary } from "./shiftReads.ts";
import { authorizeStaleCashShiftContinue, autoCloseStaleCashShift } from "./staleShifts.ts";

const BRANCH = "branch_centro";
const MAIN = { cashRegisterId: "register_main", ...BY_CASHIER };
const REJECTED = new CashShiftSyncConflictError().message;

let db: TestDatabase;
beforeEach(async () => {
  db = await createCashRestaurant();
  // At 20:00 on the 10th, a shift opened at 09:00 belongs to today, while one opened at 03:59
  // still belongs to the 9th.
  setClock(march("10 20:00"));
});

/**
 * The default count of 1000 pesos equals the opening amount of a seeded shift, so it closes
 * without a difference.
 */
const close = (shiftId: string, countedCash = "1000") =>
  closeCashShift(db, { shiftId, countedCash, ...BY_CASHIER });
const withdraw = (amount: string, by = BY_CASHIER) =>
  addCashAdjustment(db, { ...MAIN, type: "cash_out", amount, ...by });
const registerStatus = () => selectValue(db, "SELECT status FROM cash_registers WHERE id = 'register_main'");

test("a shift is opened, used and counted, each step whole or not at all", async () => {
  const shiftId = await expectAllOrNothing(db, () => openCashShift(db, { ...MAIN, openingAmount: "1,000" }));
  expect(await registerStatus()).toBe("open");
  // The shift opens with 100000, takes in 16500 and then gives out 10000, so 106500 is expected.
  // The count of "1,060.5" is 106050, which leaves a difference of -450.
  await seedMovement(db, shiftId, 16500);
  await expectAllOrNothing(db, () => withdraw("100"));
  await expectAllOrNothing(db, () =>
    closeCashShift(db, { shiftId, countedCash: "1,060.5", note: " Faltó cambio ", ...BY_CASHIER }),
  );

  expect(await rowsOf(db, "cash_shifts")).toMatchObject([
    {
      status: "closed",
      expected_cash: 106500,
      counted_cash: 106050,
      difference: -450,
      closed_at: march("10 20:00"),
      note: "Faltó cambio",
      auto_closed: 0,
      sync_status: "pending",
    },
  ]);
  expect(await registerStatus()).toBe("closed");
  // The withdrawal came without a reason: the audit shows the default text while the metadata
  // keeps null. The note of the close serves as its reason.
  expect(await auditTrail(db)).toMatchObject([
    { action: "cash.shift.opened", actor: "user_cashier", metadata: { openingAmount: 100000 } },
    {
      action: "cash.movement.created",
      reason: "Retiro manual de caja",
      metadata: { amount: 10000, reason: null },
    },
    {
      action: "cash.shift.closed",
      reason: "Faltó cambio",
      metadata: { expectedCash: 106500, difference: -450 },
    },
  ]);
});

test("refusals store nothing", async () => {
  // Has to run before any shift is seeded, since it needs a register without an open one.
  await expectRefusal(db, () => withdraw("1"), "Abre caja antes de registrar ingresos o retiros.");
  await seedShift(db, "old", march("09 09:00"), { status: "closed" });
  await seedShift(db, "today", march("10 09:00"));
  const byServer = { authorizedByUserId: "user_server" };
  // The server's two closes show the order of checks: a negative count is refused before his
  // missing permission matters. The close with `shownExpectedCash` simulates an outdated screen,
  // which showed 915 pesos while the register really expects 1000, so the cashier must count
  // again.
  const refusals: [() => Promise<unknown>, string][] = [
    [() => openCashShift(db, { ...MAIN, openingAmount: "1" }), "Esta caja ya tiene un turno abierto."],
    [() => openCashShift(db, { ...MAIN, cashRegisterId: "gone", openingAmount: "1" }), "La caja no existe."],
    [() => close("gone"), "No hay turno abierto para cerrar."],
    [() => close("old"), "Este turno ya fue cerrado en otro dispositivo."],
    [
      () => closeCashShift(db, { shiftId: "today", countedCash: "-5", ...byServer }),
      "El efectivo contado no puede ser negativo.",
    ],
    [
      () => closeCashShift(db, { shiftId: "today", countedCash: "5", ...byServer }),
      expect.stringContaining("requiere autorización"),
    ],
    [
      () =>
        closeCashShift(db, { shiftId: "today", countedCash: "915", shownExpectedCash: 91500, ...BY_CASHIER }),
      "El efectivo esperado cambió: ahora es $1,000. Revisa el conteo y vuelve a cerrar.",
    ],
    [() => withdraw("500.01"), expect.stringContaining("requiere autorización")],
  ];
  for (const [action, message] of refusals) await expectRefusal(db, action, message);

  // Exactly 500 pesos is within the cashier's own limit. The 500.01 refused above goes through
  // once the manager authorizes it.
  await withdraw("500");
  await withdraw("500.01", BY_MANAGER);
});

test("an employee works the cash of his own branches only, whoever authorizes him", async () => {
  const norte = { branchId: "branch_norte", cashRegisterId: "register_norte", ...BY_MANAGER };
  const byOwner = { authorizedByUserId: "user_owner" };
  // A second, closed register in Norte, so that opening, renaming or deleting it has no other
  // obstacle than the branch.
  await seedRows(db, "cash_registers", {
    id: "spare",
    branch_id: norte.branchId,
    name: "Extra",
    status: "closed",
  });
  // The owner may work in Norte, and the closes below need this shift to be really open there.
  const shiftId = await openCashShift(db, { ...norte, openingAmount: "1000", ...byOwner });
  // The first seven writes are authorized by the manager, who has no access to Norte. The last one
  // is authorized by the owner but made by a signed-in cashier, and it is the cashier's branch
  // that refuses it.
  const writes = [
    () => openCashShift(db, { ...norte, cashRegisterId: "spare", openingAmount: "1" }),
    () => addCashAdjustment(db, { ...norte, type: "cash_out", amount: "400" }),
    () => closeCashShift(db, { ...norte, shiftId, countedCash: "0" }),
    () => closeCashDay(db, { ...norte, businessDate: "2026-03-09" }),
    () => createCashRegister(db, { ...norte, name: "Patio" }),
    () => updateCashRegister(db, "spare", { ...norte, name: "Patio" }),
    () => deleteCashRegister(db, "spare", norte),
    () => {
      signInAs("cashier");
      return closeCashShift(db, { shiftId, countedCash: "0", ...byOwner });
    },
  ];
  // The session outlives the test's database, so it is cleared even if an assertion fails.
  onTestFinished(clearCurrentLocalSession);
  for (const write of writes) await expectRefusal(db, write, "No tienes acceso a esta sucursal.");

  // The cashier is still signed in at this point. The manager's access is now moved to Norte, yet
  // he can authorize 600 pesos in Centro: the branch is checked for the employee at work, not for
  // the one who authorizes.
  await seedShift(db, "own", march("10 09:00"));
  await db.runAsync(
    "UPDATE user_branch_access SET branch_id = 'branch_norte' WHERE user_id = 'user_manager'",
  );
  await withdraw("600", BY_MANAGER);
});

test("only terminal payments left unconfirmed during the shift hold up its close, unless it holds up everybody", async () => {
  // One minute before the 04:00 boundary makes this shift stale, and it sits on the other register
  // so that both can be open at once.
  await seedShift(db, "yesterday", march("10 03:59"), { cash_register_id: "register_bar" });
  await seedShift(db, "today", march("10 09:00"));
  await seedRows(db, "orders", { id: "order" });
  const pending = { order_id: "order", method: "integrated_card", status: "pending_integrated" };
  // One payment falls a minute before today's shift opened and the other at its very opening. The
  // refusal counts 1, so the opening instant belongs to the shift.
  await seedRows(
    db,
    "payments",
    { ...pending, id: "before", created_at: march("10 08:59") },
    { ...pending, id: "during", created_at: march("10 09:00") },
  );
  await expectRefusal(
    db,
    () => close("today"),
    "Hay 1 cobro(s) con terminal pendientes de confirmar. Resuélvelos en Cobros antes de cerrar.",
  );
  // Once authorized to continue, the old shift no longer blocks the branch, so the unconfirmed
  // payments hold up its close like that of any other.
  await authorizeStaleCashShiftContinue(db, {
    shiftId: "yesterday",
    reason: "Seguimos abiertos",
    ...BY_MANAGER,
  });
  await expectRefusal(db, () => close("yesterday"), expect.stringContaining("pendientes de confirmar"));
  // Without the authorization the shift is stale again and stops the branch's payments. It may
  // then be closed although both payments are still unconfirmed.
  await db.runAsync("UPDATE cash_shifts SET stale_authorized_at = NULL");
  await close("yesterday");

  // The earlier payment stays pending, yet today's shift closes because that payment does not fall
  // within it.
  await db.runAsync("DELETE FROM payments WHERE id = 'during'");
  await close("today");
});

// Both ways of closing run through the same two cases, since each must compute the expected cash
// and settle the register in the same manner.
describe.each([
  [
    "a counted close",
    (handle: LocalDatabase, shiftId: string) =>
      closeCashShift(handle, { shiftId, countedCash: "0", ...BY_CASHIER }),
  ],
  [
    "an automatic close",
    (handle: LocalDatabase, shiftId: string) =>
      autoCloseStaleCashShift(handle, { shiftId, actorUserId: "user_server" }),
  ],
])("%s", (_name, closeOn) => {
  test("counts a movement that lands just before its transaction", async () => {
    await seedShift(db, "shift", march("09 09:00"));
    // The handle beneath the queue lets the wrapper write just ahead of the transaction without
    // waiting for its turn.
    const unqueued = rawHandleOf(db);
    const racing: LocalDatabase = {
      ...unqueued,
      // Slips in a movement of 5000 after the close has begun but before its transaction starts.
      async withExclusiveTransactionAsync(work) {
        await seedMovement(unqueued, "shift", 5000);
        await unqueued.withExclusiveTransactionAsync?.(work);
      },
    };
    await closeOn(racing, "shift");
    // The opening 100000 plus the late 5000. A total worked out before the transaction would have
    // stayed at 100000.
    expect(await rowsOf(db, "cash_shifts")).toMatchObject([{ expected_cash: 105000 }]);
  });

  test("of a rejected shift leaves the register open for the accepted one", async () => {
    // Two open shifts on one register, as can happen when another device's shift was accepted and
    // this one was rejected.
    await seedShift(db, "rejected", march("10 09:00"), { sync_status: "error" });
    await seedShift(db, "accepted", march("10 10:00"));
    await expectRefusal(db, () => withdraw("1"), REJECTED);

    // Closing one shift must not mark the register closed while the other is open: the gate takes
    // shifts of open registers, so payments would find none.
    await closeOn(db, "rejected");
    expect(await requireOpenCashShift(db, BRANCH)).toEqual({
      cashRegisterId: "register_main",
      cashShiftId: "accepted",
    });
  });
});

test("whoever opens another branch's register here leaves this device its own drawer", async () => {
  const shiftId = await openCashShift(db, { ...MAIN, openingAmount: "1000" });
  // Newer than the shift opened on this device, so it would win if the device lost track of its
  // own register.
  await seedShift(db, "newer", march("10 21:00"), { cash_register_id: "register_bar" });
  setClock(march("10 22:00"));
  const norte = { cashRegisterId: "register_norte", authorizedByUserId: "user_owner" };
  await openCashShift(db, { ...norte, openingAmount: "1000" });

  // Opening the register in Norte must not replace register_main as this device's own. Otherwise
  // nothing in Centro would match and the newer bar shift would be chosen.
  expect(await requireOpenCashShift(db, BRANCH)).toMatchObject({ cashShiftId: shiftId });
  // A device that was updated in mid-shift looks for its drawer in what was opened on it.
  await deleteSchemaMeta(db, OWN_CASH_REGISTER_KEY);
  // Must restore register_main. With no register remembered, or with the one in Norte, the bar's
  // shift would come first again.
  await runLocalMigrations(db);
  expect(await requireOpenCashShift(db, BRANCH)).toMatchObject({ cashShiftId: shiftId });
});

test("a rollover opens the next shift with the count, and keeps the close when it cannot", async () => {
  await seedShift(db, "yesterday", march("09 09:00"));
  const rollOver = (shiftId: string) =>
    closeCashShiftAndRollover(db, { shiftId, countedCash: "980.50", ...BY_CASHIER });
  // The count of 980.50 pesos becomes the opening amount of 98050 in the next shift.
  const { newShiftId } = await rollOver("yesterday");
  expect(await loadCashShiftsWithSummary(db, { limit: 1 })).toMatchObject([
    { id: newShiftId, status: "open", openingAmount: 98050 },
  ]);

  // Seeded on the same register, where the rollover above has just opened a shift. The close can
  // succeed, but the next opening is refused.
  await seedShift(db, "second", march("09 10:00"));
  // The failed opening is returned as `rolloverError` and not thrown, because the close is already
  // stored and the caller has to know about both.
  expect(await rollOver("second")).toEqual({
    closedShiftId: "second",
    newShiftId: null,
    rolloverError: "Esta caja ya tiene un turno abierto.",
  });
  expect(await selectValue(db, "SELECT status FROM cash_shifts WHERE id = 'second'")).toBe("closed");
});

test("payments go to the branch's newest shift, unless there is none, it is stale or one was rejected", async () => {
  const gate = () => requireOpenCashShift(db, BRANCH);
  // Rejected, but in Norte, so Centro reports merely that no register is open.
  await seedShift(db, "elsewhere", march("10 12:00"), {
    cash_register_id: "register_norte",
    branch_id: "branch_norte",
    sync_status: "error",
  });
  await expect(gate()).rejects.toThrow("Abre caja antes de registrar cobros.");
  expect(await loadOpenCashRegisterId(db, BRANCH)).toBeNull();

  // 03:30 belongs to the previous business day, so the shift is found but may not take payments.
  await seedShift(db, "stale", march("10 03:30"));
  await expect(gate()).rejects.toMatchObject({ name: "StaleCashShiftError", openedAt: march("10 03:30") });

  // Neither shift was opened through this device, so the opening time decides and the bar's newer
  // shift gets the payments despite the stale one.
  await seedShift(db, "bar", march("10 11:00"), { cash_register_id: "register_bar" });
  expect(await gate()).toEqual({ cashRegisterId: "register_bar", cashShiftId: "bar" });

  // The bar's shift would still be the one chosen, but a single rejected shift in the branch stops
  // the lookup before any choice is made.
  await db.runAsync("UPDATE cash_shifts SET sync_status = 'error' WHERE id = 'stale'");
  await expect(loadOpenCashRegisterId(db, BRANCH)).rejects.toThrow(CashShiftSyncConflictError);
});

test("a movement counts in its own shift, or by its time when it names none; a count stays frozen", async () => {
  const counted = {
    status: "closed",
    closed_at: march("09 18:00"),
    expected_cash: 100000,
    counted_cash: 99000,
    difference: -1000,
  };
  // Closed from 09:00 to 18:00 on the 9th. The next shift opens at 20:00, which leaves a gap of
  // two hours on the same register.
  await seedShift(db, "closed", march("09 09:00"), counted);
  await seedShift(db, "open", march("09 20:00"));
  // Each amount uses its own digit, so the totals show what was counted. This 1 names the closed
  // shift and counts there, although it was made a day later.
  await seedMovement(db, "closed", 1, { created_at: march("10 10:00") });
  // Without a shift, the time decides. The 20 falls exactly at the close and still counts, which
  // gives the closed shift 21.
  await seedMovement(db, null, 20, { created_at: march("09 18:00") });
  // The 300 falls in the gap between the shifts and appears in neither total.
  await seedMovement(db, null, 300, { created_at: march("09 19:00") });
  // The 4000 falls in the open shift by its time and the 50000 by its name, which gives 54000.
  // They lie a minute apart across 04:00, so the daily breakdown separates them. The 600000
  // belongs to another register and is left out.
  await seedMovement(db, null, 4000, { created_at: march("10 03:59") });
  await seedMovement(db, "open", 50000, { created_at: march("10 04:00") });
  await seedMovement(db, null, 600000, { created_at: march("10 04:00"), cash_register_id: "register_bar" });

  // The open shift expects 100000 plus 54000. The closed one keeps the 100000 stored at its count,
  // so its difference remains -1000 despite the 21 in sales.
  expect(await loadCashShiftsWithSummary(db)).toMatchObject([
    { id: "open", summary: { cashSales: 54000, expectedCash: 154000, countedCash: null } },
    {
      id: "closed",
      summary: { cashSales: 21, expectedCash: 100000, countedCash: 99000, cashDifference: -1000 },
    },
  ]);
  expect(await loadCashShiftDayBreakdown(db, "open")).toMatchObject([
    { label: "9 mar", subtotal: 4000 },
    { label: "Hoy", subtotal: 50000 },
  ]);
  await expect(loadCashShiftDayBreakdown(db, "gone")).rejects.toThrow("El turno no existe.");
});

test("a register shows its rejected shift first, else its newest, however many shifts came after", async () => {
  const onBar = { cash_register_id: "register_bar" };
  await seedShift(db, "rejected", march("01 09:00"), { sync_status: "error" });
  await seedShift(db, "accepted", march("01 10:00"));
  await seedShift(db, "bar_older", march("01 11:00"), onBar);
  await seedShift(db, "bar_newer", march("01 12:00"), onBar);
  // One more than the 60 shifts that the state lists, and all of them later than the open ones. A
  // register's open shift therefore cannot be taken from that list.
  for (let count = 0; count < 61; count += 1)
    await seedShift(db, `later_${count}`, march("02 09:00"), { status: "closed" });
  // Clears the statements recorded by the seeding, so that the final count covers just the loading
  // of the state.
  db.statements.length = 0;

  const state = await loadCashAdminState(db);
  expect(
    state?.registers.map(({ name, branchName, openShift }) => [name, branchName, openShift?.id]),
  ).toEqual([
    ["Barra", "Centro", "bar_newer"],
    ["Caja principal", "Centro", "rejected"],
    ["Norte", "Norte", undefined],
  ]);
  expect(state?.shifts).toHaveLength(60);
  // 65 shifts exist by now, so a query per shift would go far beyond this bound.
  expect(db.statements.length).toBeLessThan(10);
});
