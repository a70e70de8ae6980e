import { isAdminRole } from "#src/store/rules/roles.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import type { Workspace, WorkspaceBranch } from "#src/store/rules/workspace.ts";

export interface BranchReach {
  role: string;
  allBranchIds: readonly string[];
  userBranchIds: readonly string[];
  sessionBranchId: string | null | undefined;
}

/** Owners and administrators reach every branch; the others their own, or else the one they signed in at. */
export function getAccessibleBranchIds(reach: BranchReach): string[] {
  if (isAdminRole(reach.role)) return [...reach.allBranchIds];
  const own = reach.userBranchIds.length > 0 ? reach.userBranchIds : [reach.sessionBranchId];
  return reach.allBranchIds.filter((id) => own.includes(id));
}

/** The device's own branch when it can be reached, else the first that can, else the empty text. */
export function getDefaultBranchId(
  accessibleIds: readonly string[],
  deviceBranchId: string | null | undefined,
): string {
  return accessibleIds.find((id) => id === deviceBranchId) ?? accessibleIds[0] ?? "";
}

/** The branches that the signed-in employee may administer, in the workspace's order. */
export function reachableBranches(
  workspace: Workspace | null,
  session: LocalSession | null,
): WorkspaceBranch[] {
  if (!workspace || !session) return [];
  const ids = getAccessibleBranchIds({
    role: session.role,
    allBranchIds: workspace.branches.map(({ id }) => id),
    userBranchIds: workspace.users.find(({ id }) => id === session.userId)?.branchIds ?? [],
    sessionBranchId: session.branchId,
  });
  return workspace.branches.filter(({ id }) => ids.includes(id));
}

export function branchNameOf(
  branches: readonly { id: string; name: string }[],
  branchId: string | null | undefined,
): string | undefined {
  return branches.find(({ id }) => id === branchId)?.name;
}
