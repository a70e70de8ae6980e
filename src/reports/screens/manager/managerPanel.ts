/*
 * Loads the manager panel in steps that may each end it early. The session's role is checked
 * first, then the workspace is read, and only then are the branch scope resolved and its report
 * loaded. The result's status tells the screen which of these happened.
 */
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { loadManagerReport } from "../../data/reportLoaders.ts";
import {
  canRoleUseManagerPanel,
  type ManagerBranchScope,
  resolveSessionBranchScope,
} from "../../rules/manager/managerBranchScope.ts";
import type { ManagerReport } from "../../rules/reportRecords.ts";

export interface ReadyManagerPanel {
  status: "ready";
  scope: ManagerBranchScope;
  report: ManagerReport;
}

export type ManagerPanel = { status: "denied" } | { status: "empty" } | ReadyManagerPanel;

/** A branch's name and its figures come from one load, so that neither is ever shown with another's. */
export async function loadManagerPanel(selectedBranchId: string | null): Promise<ManagerPanel> {
  const session = getCurrentLocalSession();
  // Comes before the database is opened, so a refused role causes no read at all.
  if (!session || !canRoleUseManagerPanel(session.role)) return { status: "denied" };

  const db = await getLocalDatabase();
  const workspace = await loadLocalWorkspace(db);
  if (!workspace) return { status: "empty" };

  const scope = resolveSessionBranchScope(workspace, session, selectedBranchId);
  // Uses the branch that the scope settled on, not the requested one, which the session may not be
  // allowed to see.
  const report = await loadManagerReport(db, new Date(), { branchId: scope.activeBranchId });
  return { status: "ready", scope, report };
}
