/*
 * Builds the state of the cash administration from five reads made together, then joins each
 * register in use to its branch name and open shift in memory.
 */
import { hasLocalRestaurant } from "#src/identity/data/localRestaurant.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { listLiveBranches } from "#src/store/workspace/liveBranches.ts";
import type { CashAdminState } from "../../rules/cash/cashRecords.ts";
import { listRegistersInUse } from "./cashPlaces.ts";
import { loadCashShiftsWithSummary, loadOpenCashShiftsWithSummary } from "./shiftReads.ts";

/** Null on a device that is not paired. */
export async function loadCashAdminState(db: SqlHandle): Promise<CashAdminState | null> {
  const [isPaired, branches, registersInUse, openShifts, shifts] = await Promise.all([
    hasLocalRestaurant(db),
    listLiveBranches(db),
    listRegistersInUse(db),
    loadOpenCashShiftsWithSummary(db),
    loadCashShiftsWithSummary(db),
  ]);
  // The other reads have already run by now; on an unpaired device their results are dropped.
  if (!isPaired) return null;
  // A register whose branch is not among the live ones is still listed, as "Sucursal", and one
  // without an open shift gets null.
  const registers = registersInUse.map((register) => ({
    ...register,
    branchName: branches.find((branch) => branch.id === register.branchId)?.name ?? "Sucursal",
    openShift: openShifts.find((shift) => shift.cashRegisterId === register.id) ?? null,
  }));
  return { branches, registers, shifts };
}
