/*
 * Gathers in one pass what the home screen shows of the restaurant's day. The loader hands a
 * single database handle to five reads that run side by side, then merges their results into one
 * flat record. The reads that depend on the branch are grouped in a helper, since each needs the
 * result of the one before. An empty record with the same shape serves until a load has finished.
 */
import { loadStaleOpenShiftInfo } from "#src/checkout/data/cash/staleShifts.ts";
import type { StaleOpenShiftInfo } from "#src/checkout/rules/cash/cashRecords.ts";
import { loadKdsTickets } from "#src/orders/data/kitchen/kdsQueries.ts";
import type { KdsTicket } from "#src/orders/rules/kds/kdsTickets.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { readTogether } from "#src/store/database/queue.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { findWorkspaceBranch, type WorkspaceBranch } from "#src/store/rules/workspace.ts";
import { loadWorkspaceWithoutMenu } from "#src/store/workspace/loadWorkspace.ts";
import { loadLocalSyncStatus } from "#src/sync/data/outbox/syncStatus.ts";
import { type LocalSyncStatus, summarizeLocalSyncStatus } from "#src/sync/rules/status/localSyncStatus.ts";
import { loadPreviousDayGrossSales, loadTodayReport } from "../../data/reportLoaders.ts";
import { EMPTY_TODAY_REPORT } from "../../rules/builders/todayReport.ts";
import type { TodayReport } from "../../rules/reportRecords.ts";

export interface HomeData {
  hasWorkspace: boolean;
  branch: WorkspaceBranch | null;
  report: TodayReport;
  previousGross: number;
  syncStatus: LocalSyncStatus;
  /**
   * Also null when no branch was found, since the lookup needs a branch id.
   */
  staleShift: StaleOpenShiftInfo | null;
  /** Those not yet served, oldest first. */
  kitchenTickets: KdsTicket[];
}

export const EMPTY_HOME: HomeData = {
  hasWorkspace: false,
  branch: null,
  report: EMPTY_TODAY_REPORT,
  previousGross: 0,
  syncStatus: summarizeLocalSyncStatus({
    pendingEvents: 0,
    failedEvents: 0,
    syncingEvents: 0,
    pendingSourceRows: 0,
    lastSyncedAt: null,
  }),
  staleShift: null,
  kitchenTickets: [],
};

/** Reads only this device's database. */
export async function loadHomeData(): Promise<HomeData> {
  return readTogether(await getLocalDatabase(), async (db) => {
    // A failure in one read rejects the whole load, so a home with some figures missing is never
    // returned.
    const [place, report, previousGross, syncStatus, kitchenTickets] = await Promise.all([
      loadPlace(db),
      loadTodayReport(db),
      loadPreviousDayGrossSales(db),
      loadLocalSyncStatus(db),
      loadKdsTickets(db),
    ]);
    return { ...place, report, previousGross, syncStatus, kitchenTickets };
  });
}

async function loadPlace(db: SqlHandle): Promise<Pick<HomeData, "hasWorkspace" | "branch" | "staleShift">> {
  const workspace = await loadWorkspaceWithoutMenu(db);
  // A missing workspace and a branch that isn't found both end as null, the one empty value that
  // the type admits.
  const branch = (workspace && findWorkspaceBranch(workspace)) ?? null;
  // Without a branch this stays null and no query is made.
  const staleShift = branch && (await loadStaleOpenShiftInfo(db, branch.id));
  // A workspace without a matching branch still counts as present, so the two fields must be
  // tested separately.
  return { hasWorkspace: workspace !== null, branch, staleShift };
}
