/*
 * Gathers the table overview, branch name and open shift for the tables tab in one grouped read. A
 * missing workspace or overview makes the whole result null, while a missing branch or shift only
 * empties its own fields.
 */
import { loadOpenShiftInfoForBranch } from "#src/checkout/data/cash/staleShifts.ts";
import { nowIso } from "#src/lib/dates.ts";
import { readTogether } from "#src/store/database/queue.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { findWorkspaceBranch } from "#src/store/rules/workspace.ts";
import { loadWorkspaceWithoutMenu } from "#src/store/workspace/loadWorkspace.ts";
import { loadPosTableOverview } from "../../data/tables/tableOverview.ts";
import type { PosTableOverview } from "../../rules/orderSummaries.ts";

export interface Floor {
  overview: PosTableOverview;
  branchName: string | null;
  shiftOpenedAt: string | null;
  /**
   * Taken from the device's clock after the reads have finished.
   */
  loadedAtMs: number;
}

/** All that the tables tab takes from this device; null when it has no restaurant. */
export async function loadFloor(): Promise<Floor | null> {
  return readTogether(await getLocalDatabase(), async (db) => {
    const workspace = await loadWorkspaceWithoutMenu(db);
    if (!workspace) return null;
    const branch = findWorkspaceBranch(workspace);
    // The workspace had to come first, since both reads depend on it; they do not need each other
    // and start together. Without a branch the shift is not looked up.
    const [overview, shift] = await Promise.all([
      loadPosTableOverview(db, nowIso(), { workspace }),
      branch && loadOpenShiftInfoForBranch(db, branch.id),
    ]);
    if (!overview) return null;
    return {
      overview,
      branchName: branch?.name ?? null,
      shiftOpenedAt: shift?.openedAt ?? null,
      loadedAtMs: Date.now(),
    };
  });
}
