import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";

/** A screen that already holds the workspace passes it, even when it is null, and saves the read. */
export type WorkspaceOption = { workspace?: Workspace | null };

/** The branch that this device sells for; the empty text when there is none. */
function resolveWorkspaceBranchId(workspace: Workspace): string {
  return workspace.device?.branchId || workspace.branches[0]?.id || "";
}

export async function loadOperatingWorkspace(
  db: SqlHandle,
  options: WorkspaceOption = {},
): Promise<{ workspace: Workspace; branchId: string } | null> {
  const workspace = options.workspace === undefined ? await loadLocalWorkspace(db) : options.workspace;
  if (!workspace) return null;
  const branchId = resolveWorkspaceBranchId(workspace);
  return branchId ? { workspace, branchId } : null;
}
