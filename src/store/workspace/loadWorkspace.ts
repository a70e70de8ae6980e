import type { SqlHandle } from "../database/localDatabase.ts";
import {
  summarizeWorkspace,
  type Workspace,
  type WorkspaceSummary,
  type WorkspaceWithoutMenu,
} from "../rules/workspace.ts";
import { mapRowsWithoutMenu, mapWorkspaceRows } from "./mapWorkspaceRows.ts";
import { readRowsWithoutMenu, readWorkspaceRows } from "./workspaceRows.ts";

/** The whole stored workspace, or null on a device that is not paired. Too much for finding one row. */
export async function loadLocalWorkspace(db: SqlHandle): Promise<Workspace | null> {
  return mapWorkspaceRows(await readWorkspaceRows(db));
}

/** For whoever shows no product: hundreds of them take longer to read than all the rest. */
export async function loadWorkspaceWithoutMenu(db: SqlHandle): Promise<WorkspaceWithoutMenu | null> {
  return mapRowsWithoutMenu(await readRowsWithoutMenu(db));
}

export async function loadLocalWorkspaceSummary(db: SqlHandle): Promise<WorkspaceSummary | null> {
  const workspace = await loadLocalWorkspace(db);
  return workspace && summarizeWorkspace(workspace);
}
