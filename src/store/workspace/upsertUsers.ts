import { nowIso } from "#src/lib/dates.ts";
import type { LocalDatabase, LocalTransaction } from "../database/localDatabase.ts";
import { IN_LIST, insertRows, sqlList, upsertRows } from "../database/sql.ts";
import { withLocalTransaction } from "../database/transactions.ts";
import type { Workspace } from "../rules/workspace.ts";
import { branchAccessRows, branchIdsOf, branchRow, userRow } from "./snapshotRows.ts";

/**
 * Refreshes only who may work here: the workspace's users, their branches and this device's status.
 * Users that it doesn't list stay as they are.
 */
export async function upsertWorkspaceUsersAndAccess(db: LocalDatabase, workspace: Workspace): Promise<void> {
  const { users, device } = workspace;
  const now = nowIso();
  await withLocalTransaction(db, async (tx) => {
    const storedBranchIds = await ensureEveryUserHasABranch(tx, workspace, now);
    const userRows = users.map((user) => userRow(user, now));
    const accessRows = users.flatMap((user) => {
      const branchIds = branchIdsOf(user, workspace).filter((id) => storedBranchIds.has(id));
      return branchAccessRows(user, branchIds, now);
    });

    await upsertRows(tx, "users", userRows, { keep: ["organization_id", "created_at"] });
    const userIds = users.map((user) => user.id);
    await tx.runAsync(`DELETE FROM user_branch_access WHERE user_id ${IN_LIST}`, sqlList(userIds));
    await insertRows(tx, "user_branch_access", accessRows, "ignore");
    if (!device) return;
    const { status = "active", blockedReason = "" } = device;
    await tx.runAsync("UPDATE device_settings SET status = ?, blocked_reason = ?", [status, blockedReason]);
  });
}

/**
 * Stores the branches of users who work only in branches new to this device, and gives the ids of all
 * stored ones. Left without any access row, such a user would be let into the default branch.
 */
async function ensureEveryUserHasABranch(tx: LocalTransaction, workspace: Workspace, now: string) {
  const stored = await tx.getAllAsync<{ id: string }>("SELECT id FROM branches");
  const storedIds = new Set(stored.map((branch) => branch.id));
  const neededIds = workspace.users
    .map((user) => branchIdsOf(user, workspace))
    .filter((ids) => !ids.some((id) => storedIds.has(id)))
    .flat();

  const missing = workspace.branches.filter((branch) => neededIds.includes(branch.id));
  const missingRows = missing.map((branch) => branchRow(branch, now));
  await insertRows(tx, "branches", missingRows);
  return new Set([...storedIds, ...missing.map((branch) => branch.id)]);
}
