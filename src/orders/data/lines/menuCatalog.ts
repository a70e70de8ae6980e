/*
 * Builds the menu catalog for the branch of a workspace, or gives null when there is no workspace
 * or it resolves to no branch.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { resolveWorkspaceBranchId, type Workspace } from "#src/store/rules/workspace.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { buildPosMenuCatalog, type PosMenuCatalog } from "../../rules/menu/posMenuCatalog.ts";
import type { WorkspaceOption } from "../operatingWorkspace.ts";

export async function loadPosMenuCatalog(
  db: SqlHandle,
  options: WorkspaceOption<Workspace> = {},
): Promise<PosMenuCatalog | null> {
  // Only undefined leads to a load from the database. An explicit null means that there is no
  // workspace, and ends in null.
  const workspace = options.workspace === undefined ? await loadLocalWorkspace(db) : options.workspace;
  if (!workspace) return null;
  const branchId = resolveWorkspaceBranchId(workspace);
  return branchId ? buildPosMenuCatalog(workspace, branchId) : null;
}
