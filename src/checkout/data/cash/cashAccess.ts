/*
 * Decides whose cash an employee may touch. `listAccessibleBranches` narrows the live branches to
 * those the role, the assignments and the session's branch allow, and `requireCashActor` uses it
 * after authorization to refuse an action on another branch.
 */
import { requireAuthorizedActor } from "#src/identity/data/audit.ts";
import { loadUserBranchIds } from "#src/identity/data/pinUsers.ts";
import type { AuditActor } from "#src/identity/rules/audit/auditEvent.ts";
import { getAccessibleBranchIds } from "#src/identity/rules/reachableBranches.ts";
import type { SensitiveActionRequest } from "#src/identity/rules/sensitiveActions.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { listLiveBranches } from "#src/store/workspace/liveBranches.ts";

/** The branches whose cash the employee may work, oldest first. */
export async function listAccessibleBranches(
  db: SqlHandle,
  { userId, role, branchId }: { userId: string; role: string; branchId?: string },
): Promise<{ id: string; name: string }[]> {
  const [branches, userBranchIds] = await Promise.all([listLiveBranches(db), loadUserBranchIds(db, userId)]);
  const allBranchIds = branches.map(({ id }) => id);
  const ids = getAccessibleBranchIds({ role, allBranchIds, userBranchIds, sessionBranchId: branchId });
  // Filtering the branches, instead of looking up each id, keeps their order and ignores ids of
  // branches that are no longer live.
  return branches.filter(({ id }) => ids.includes(id));
}

/** A manager's PIN lends his role, not his branches: those are the signed-in employee's. */
export async function requireCashActor(
  db: SqlHandle,
  authorizedByUserId: string,
  { branchId, ...request }: SensitiveActionRequest & { branchId: string },
): Promise<AuditActor> {
  // Authorization comes first, so a refused PIN is reported before a refused branch.
  const actor = await requireAuthorizedActor(db, authorizedByUserId, request);
  // The authorizing user's own branches count only when nobody is signed in on the device.
  const branches = await listAccessibleBranches(db, getCurrentLocalSession() ?? actor);
  if (!branches.some(({ id }) => id === branchId)) throw new Error("No tienes acceso a esta sucursal.");
  return actor;
}
