/*
 * Gathers what the cash screen shows in one load: the cash state, the employee's branches, this
 * device's drawer and the employee's own shift. The reads share the handle that `readTogether`
 * provides, and the result is null when there is no cash state.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { readTogether } from "#src/store/database/queue.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { listAccessibleBranches } from "../../data/cash/cashAccess.ts";
import { loadCashAdminState } from "../../data/cash/cashAdminState.ts";
import {
  loadCashDrawerContext,
  loadCashDrawerDeviceBranch,
  loadCashDrawerDeviceFlag,
} from "../../data/cash/cashDrawerStore.ts";
import { findOwnShiftId } from "../../data/cash/cashGate.ts";
import type { CashierPrinter } from "../../rules/cash/cashDrawerRules.ts";
import type { CashAdminState } from "../../rules/cash/cashRecords.ts";

/** The drawer follows the device, whichever branch the screen is showing. */
export interface DeviceDrawer {
  enabled: boolean;
  branch: { id: string; name: string } | null;
  /**
   * Null when the device has no branch, or when that branch's context names no printer.
   */
  printer: CashierPrinter | null;
  /** The restaurant's own switch, among its ticket settings. */
  opensOnCash: boolean;
}

export type CashScreenData = CashAdminState & { drawer: DeviceDrawer; ownShiftId: string | null };

/** Offers only the signed-in employee's branches. */
export async function loadCashScreen(): Promise<CashScreenData | null> {
  // Without a session the branch list is empty and there is no own shift, but the cash state and
  // the drawer are still read.
  const session = getCurrentLocalSession();
  const [state, branches, drawer, ownShiftId] = await readTogether(await getLocalDatabase(), (db) =>
    Promise.all([
      loadCashAdminState(db),
      session ? listAccessibleBranches(db, session) : [],
      loadDeviceDrawer(db),
      session?.branchId ? findOwnShiftId(db, session.branchId) : null,
    ]),
  );
  // `branches` must come after the spread, because it replaces the list of the same name in
  // `state`.
  return state && { ...state, branches, drawer, ownShiftId };
}

async function loadDeviceDrawer(db: SqlHandle): Promise<DeviceDrawer> {
  const [enabled, branch] = await Promise.all([loadCashDrawerDeviceFlag(db), loadCashDrawerDeviceBranch(db)]);
  // The context is looked up by branch, so this read has to wait for the one above. Without a
  // branch it is skipped, and the fallbacks below apply.
  const context = branch && (await loadCashDrawerContext(db, branch.id));
  return {
    enabled,
    branch,
    printer: context?.printer ?? null,
    opensOnCash: context?.openDrawerOnCash ?? false,
  };
}
