import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { resolveWorkspaceBranchId, type WorkspaceWithoutMenu } from "#src/store/rules/workspace.ts";
import { loadWorkspaceWithoutMenu } from "#src/store/workspace/loadWorkspace.ts";

/** A screen that already holds the workspace passes it, even when it is null, and saves the read. */
export type WorkspaceOption<Held = WorkspaceWithoutMenu> = { workspace?: Held | null };

export async function loadOperatingWorkspace(
  db: SqlHandle,
  options: WorkspaceOption = {},
): Promise<{ workspace: WorkspaceWithoutMenu; branchId: string } | null> {
  const workspace = options.workspace === undefined ? await loadWorkspaceWithoutMenu(db) : options.workspace;
  if (!workspace) return null;
  const branchId = resolveWorkspaceBranchId(workspace);
  return branchId ? { workspace, branchId } : null;
}
