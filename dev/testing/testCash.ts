import { onTestFinished, vi } from "vitest";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { type SqlRow, updateById } from "#src/store/database/sql.ts";
import { seedRows } from "./seedRows.ts";
import type { TestDatabase } from "./testDatabase.ts";
import { createTestRestaurant, TEST_SCOPE, testBranch } from "./testRestaurant.ts";

export const BY_CASHIER = { authorizedByUserId: "user_cashier" };
export const BY_MANAGER = { authorizedByUserId: "user_manager" };

/** The instant of a local time in March 2026, given as "10 14:30". */
export function march(dayAndTime: string): string {
  return new Date(`2026-03-${dayAndTime.replace(" ", "T")}`).toISOString();
}

/** Stops the clock at that instant until the test ends. */
export function setClock(instant: string): void {
  vi.setSystemTime(instant);
  onTestFinished(() => void vi.useRealTimers());
}

/** The test restaurant with a second register, `register_bar`, and a second branch with `register_norte`. */
export function createCashRestaurant(): Promise<TestDatabase> {
  const closed = { ...TEST_SCOPE, status: "closed" } as const;
  return createTestRestaurant({
    branches: [
      testBranch(TEST_SCOPE.branchId, { name: "Centro" }),
      testBranch("branch_norte", { name: "Norte" }),
    ],
    cashRegisters: [
      { ...closed, id: "register_main", name: "Caja principal" },
      { ...closed, id: "register_bar", name: "Barra" },
      { ...closed, id: "register_norte", name: "Norte", branchId: "branch_norte" },
    ],
  });
}

/** By default an open shift of `register_main` with a float of $1,000. */
export async function seedShift(
  db: SqlHandle,
  id: string,
  openedAt: string,
  columns: SqlRow = {},
): Promise<void> {
  const usual = { cash_register_id: "register_main", status: "open", opening_amount: 100000 };
  const shift = { ...usual, id, opened_at: openedAt, ...columns };
  await seedRows(db, "cash_shifts", shift);
  if (shift.status === "open")
    await updateById(db, "cash_registers", shift.cash_register_id, { status: "open" });
}

/** By default a cash sale on `register_main`. */
export function seedMovement(db: SqlHandle, shiftId: string | null, amount: number, columns: SqlRow = {}) {
  const usual = { id: crypto.randomUUID(), cash_register_id: "register_main", type: "sale", method: "cash" };
  return seedRows(db, "cash_movements", { ...usual, cash_shift_id: shiftId, amount, ...columns });
}
