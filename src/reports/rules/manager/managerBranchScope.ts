import { isAdminRole, isManagerRole, type UserRole } from "#src/store/rules/roles.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { resolveWorkspaceBranchId, type Workspace } from "#src/store/rules/workspace.ts";

interface NamedBranch {
  id: string;
  name: string;
}

export interface ManagerBranchScope {
  global: boolean;
  canSwitch: boolean;
  activeBranchId: string | null;
  activeBranchName: string;
  /** The branches that the role may see. */
  branches: NamedBranch[];
}

export function canRoleUseManagerPanel(role: UserRole | null | undefined): boolean {
  return isManagerRole(role);
}

function isGlobalBranchRole(role: UserRole | null | undefined): boolean {
  return isAdminRole(role);
}

/** Shows the chosen branch, else the device's, else the first, but only ever one that the user may see. */
export function resolveManagerBranchScope(input: {
  role: UserRole;
  branches: readonly NamedBranch[];
  deviceBranchId: string | null;
  userBranchIds: readonly string[];
  activeBranchId: string | null;
}): ManagerBranchScope {
  const global = isGlobalBranchRole(input.role);
  const branches = input.branches.filter((branch) => global || input.userBranchIds.includes(branch.id));
  const allowedBranch = (id: string | null) => branches.find((branch) => branch.id === id);
  const active = allowedBranch(input.activeBranchId) ?? allowedBranch(input.deviceBranchId) ?? branches[0];
  return {
    global,
    canSwitch: branches.length > 1,
    activeBranchId: active?.id ?? null,
    activeBranchName: active?.name ?? "Sucursal",
    branches,
  };
}

/** The scope of the employee who is signed in. One unknown to the workspace sees the session's branch. */
export function resolveSessionBranchScope(
  workspace: Workspace,
  session: LocalSession,
  activeBranchId: string | null,
): ManagerBranchScope {
  const user = workspace.users.find(({ id }) => id === session.userId);
  return resolveManagerBranchScope({
    role: session.role,
    branches: workspace.branches.map(({ id, name }) => ({ id, name })),
    deviceBranchId: resolveWorkspaceBranchId(workspace),
    userBranchIds: user?.branchIds ?? [session.branchId],
    activeBranchId,
  });
}
