import type { SqlHandle } from "../database/localDatabase.ts";
import { summarizeWorkspace, type Workspace, type WorkspaceSummary } from "../rules/workspace.ts";
import { mapWorkspaceRows } from "./mapWorkspaceRows.ts";
import { readWorkspaceRows } from "./workspaceRows.ts";

/** The whole stored workspace, or null on a device that is not paired. Too much for finding one row. */
export async function loadLocalWorkspace(db: SqlHandle): Promise<Workspace | null> {
  return mapWorkspaceRows(await readWorkspaceRows(db));
}

export async function loadLocalWorkspaceSummary(db: SqlHandle): Promise<WorkspaceSummary | null> {
  const workspace = await loadLocalWorkspace(db);
  return workspace && summarizeWorkspace(workspace);
}
