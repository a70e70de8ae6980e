import { loadOpenShiftInfoForBranch } from "#src/checkout/data/cash/staleShifts.ts";
import { nowIso } from "#src/lib/dates.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { loadPosMenuCatalog } from "../../data/lines/menuCatalog.ts";
import { loadPosTableOverview } from "../../data/tables/tableOverview.ts";
import { headerBranchOf } from "../../rules/floor/floorView.ts";
import type { PosMenuCatalog } from "../../rules/menu/posMenuCatalog.ts";
import type { PosTableOverview } from "../../rules/orderSummaries.ts";

export interface Floor {
  overview: PosTableOverview;
  /** Comes with the same read of the workspace, so the quick menu opens without one of its own. */
  catalog: PosMenuCatalog | null;
  branchName: string | null;
  shiftOpenedAt: string | null;
  loadedAtMs: number;
}

/** All that the tables tab takes from this device; null when it has no restaurant. */
export async function loadFloor(): Promise<Floor | null> {
  const db = await getLocalDatabase();
  const workspace = await loadLocalWorkspace(db);
  const overview = await loadPosTableOverview(db, nowIso(), { workspace });
  if (!workspace || !overview) return null;

  const branch = headerBranchOf(workspace, getCurrentLocalSession()?.branchId);
  const shift = branch && (await loadOpenShiftInfoForBranch(db, branch.id));
  return {
    overview,
    catalog: await loadPosMenuCatalog(db, { workspace }),
    branchName: branch?.name ?? null,
    shiftOpenedAt: shift?.openedAt ?? null,
    loadedAtMs: Date.now(),
  };
}
