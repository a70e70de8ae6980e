// No screen leads here.

import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { normalizeUserBranchAccess } from "../rules/branchAccess.ts";

type UserAccess = { branchIds: string[]; preparationAreaIds: string[] };
/**
 * `createdAt` stamps the new access rows, so after a replacement it tells when the access was last
 * set, not when it was first given.
 */
type AccessOwner = { organizationId: string; userId: string; createdAt: string };

/** The selection cut down to what the workspace has; throws when the role is left without a branch. */
export function resolveUserAccess(workspace: Workspace, role: UserRole, selected: UserAccess): UserAccess {
  // An administrator role gets all the workspace's branches here, whatever was selected.
  const branchAccess = normalizeUserBranchAccess({
    role,
    selectedBranchIds: selected.branchIds,
    availableBranchIds: workspace.branches.map((branch) => branch.id),
  });
  if (!branchAccess.valid) throw new Error(branchAccess.error);

  const areaIds = new Set(workspace.preparationAreas.map((area) => area.id));
  // Repeated and unknown areas are dropped silently, and an empty result is allowed, unlike for
  // branches.
  return {
    branchIds: branchAccess.branchIds,
    preparationAreaIds: [...new Set(selected.preparationAreaIds)].filter((id) => areaIds.has(id)),
  };
}

export async function replaceUserAccess(tx: LocalTransaction, owner: AccessOwner, access: UserAccess) {
  await replaceAccessRows(tx, "user_branch_access", "branch_id", owner, access.branchIds);
  await replaceAccessRows(
    tx,
    "user_preparation_area_access",
    "preparation_area_id",
    owner,
    access.preparationAreaIds,
  );
}

async function replaceAccessRows(
  tx: LocalTransaction,
  table: "user_branch_access" | "user_preparation_area_access",
  column: "branch_id" | "preparation_area_id",
  { organizationId, userId, createdAt }: AccessOwner,
  ids: string[],
): Promise<void> {
  // Deleting first takes away whatever the new list leaves out; an empty list therefore removes
  // all rows. Both statements need the same transaction, or a failed insert would leave the
  // employee without access.
  await tx.runAsync(`DELETE FROM ${table} WHERE user_id = ?`, [userId]);
  // `json_each` yields one row per id, so a single statement stores a list of any length. Names of
  // tables and columns can't be bound as parameters, hence the literal types above.
  await tx.runAsync(
    `INSERT OR IGNORE INTO ${table} (organization_id, user_id, ${column}, created_at)
     SELECT ?, ?, value, ? FROM json_each(?)`,
    [organizationId, userId, createdAt, JSON.stringify(ids)],
  );
}
