/*
 * Exercises creating, renaming and deleting cash registers on a seeded restaurant. The sync
 * scheduler is mocked, which lets the tests count how often a write asks for a sync. Between them
 * they follow a register without history until its row is gone, one with history that is merely
 * hidden, and the refusals, which must change nothing.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { BY_CASHIER, BY_MANAGER, createCashRestaurant, march, seedShift } from "#dev/testing/testCash.ts";
import { createTestDatabase, type TestDatabase } from "#dev/testing/testDatabase.ts";
import { auditTrail, expectRefusal, rowsOf } from "#dev/testing/testOrders.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { loadCashAdminState } from "./cashAdminState.ts";
import { createCashRegister, deleteCashRegister, updateCashRegister } from "./cashRegisters.ts";

// Without a factory the module is mocked automatically, so `requestSync` records its calls and
// starts nothing.
vi.mock("#src/store/syncScheduler.ts");

const TERRACE = { branchId: "branch_centro", name: " Terraza ", ...BY_MANAGER };

let db: TestDatabase;
beforeEach(async () => {
  db = await createCashRestaurant();
});
// The database is new for each test but the mocked module is shared, so its calls have to be
// cleared or they would add up.
afterEach(() => vi.mocked(requestSync).mockClear());

test("a register is created, renamed and removed, and the server is told each time", async () => {
  const id = await createCashRegister(db, TERRACE);
  await updateCashRegister(db, id, { name: " Patio ", ...BY_MANAGER });
  expect(await rowsOf(db, "cash_registers")).toContainEqual(
    expect.objectContaining({ id, name: "Patio", status: "closed" }),
  );
  // The blank reason is trimmed away and replaced by the default one in the audit trail.
  await deleteCashRegister(db, id, { reason: " ", ...BY_MANAGER });

  // The three seeded registers remain: without shifts or movements the new row is really deleted.
  expect(await rowsOf(db, "cash_registers")).toHaveLength(3);
  expect(await auditTrail(db)).toMatchObject([
    { action: "cash.register.created", metadata: { name: "Terraza" } },
    { action: "cash.register.updated", metadata: { previousName: "Terraza", name: "Patio" } },
    { action: "cash.register.deleted", reason: "Eliminacion de caja", metadata: { historyPreserved: false } },
  ]);
  expect(vi.mocked(requestSync).mock.calls).toEqual([["cash_shift"], ["cash_shift"], ["cash_shift"]]);
});

test("a register with history leaves the lists but keeps its shifts", async () => {
  // One closed shift is enough history to keep the row, while a closed register can still be
  // deleted.
  await seedShift(db, "shift", march("10 09:00"), { status: "closed" });
  await deleteCashRegister(db, "register_main", BY_MANAGER);

  const state = await loadCashAdminState(db);
  expect(state?.registers.map(({ id }) => id)).toEqual(["register_bar", "register_norte"]);
  expect(state?.shifts).toMatchObject([{ cashRegisterName: "Caja principal" }]);
  // The disabled register no longer counts, and register_norte belongs to another branch, so the
  // bar is the last one in Centro.
  await expectRefusal(
    db,
    () => deleteCashRegister(db, "register_bar", BY_MANAGER),
    "No puedes eliminar la unica caja activa de la sucursal.",
  );
});

test("refusals store nothing and ask for no sync", async () => {
  // The open shift also leaves register_main open, which the refused deletion below depends on.
  await seedShift(db, "shift", march("10 09:00"));
  const unpaired = await createTestDatabase();
  const needsManager = expect.stringContaining("requiere autorización");
  // Each pair breaks one condition. The database without a restaurant must fail on that before the
  // branch is looked up.
  const refusals: [() => Promise<unknown>, string][] = [
    [() => createCashRegister(unpaired, TERRACE), "No hay restaurante local configurado."],
    [() => createCashRegister(db, { ...TERRACE, branchId: "gone" }), "La sucursal no existe."],
    [() => createCashRegister(db, { ...TERRACE, ...BY_CASHIER }), needsManager],
    [() => updateCashRegister(db, "gone", TERRACE), "La caja no existe."],
    [() => updateCashRegister(db, "register_bar", { ...TERRACE, ...BY_CASHIER }), needsManager],
    [() => deleteCashRegister(db, "register_main", BY_MANAGER), "Cierra la caja antes de eliminarla."],
    [() => deleteCashRegister(db, "register_bar", BY_CASHIER), needsManager],
  ];
  for (const [action, message] of refusals) await expectRefusal(db, action, message);
  expect(requestSync).not.toHaveBeenCalled();
  expect(await loadCashAdminState(unpaired)).toBeNull();
});
