/*
 * Reads from the local tables who may use a PIN and where he may work. The user lookup yields a
 * session without its branch, because the branch belongs to the device and is added by the caller.
 * The branch check loads the user's branches and leaves the verdict to the shared access rule.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { canUserAccessDeviceBranch } from "../rules/branchAccess.ts";

export const DEVICE_BLOCKED_MESSAGE = "Este dispositivo esta bloqueado para operar.";
export const OTHER_BRANCH_MESSAGE = "Este usuario no tiene acceso a la sucursal de este dispositivo.";

type PinUser = Omit<LocalSession, "branchId">;

/** The employee, as long as he is active and his PIN is switched on. */
export function loadActivePinUser(db: SqlHandle, userId: string): Promise<PinUser | null> {
  // A user whose status is NULL counts as active, whereas a NULL in pin_enabled doesn't match 1
  // and keeps him out.
  return db.getFirstAsync<PinUser>(
    `SELECT id AS userId, organization_id AS organizationId, display_name AS displayName, role
     FROM users WHERE id = ? AND pin_enabled = 1 AND COALESCE(status, 'active') = 'active'`,
    [userId],
  );
}

export async function loadUserBranchIds(db: SqlHandle, userId: string): Promise<string[]> {
  // Deleted branches are left out, so an access row that still points to one grants nothing. The
  // oldest branch comes first.
  const branches = await db.getAllAsync<{ id: string }>(
    `SELECT branch.id FROM user_branch_access access
     JOIN branches branch ON branch.id = access.branch_id
     WHERE access.user_id = ? AND branch.deleted_at IS NULL
     ORDER BY branch.created_at`,
    [userId],
  );
  return branches.map((branch) => branch.id);
}

/** Asked of whoever signs in on the device, and of whoever authorizes something there. */
export async function mayWorkInBranch(
  db: SqlHandle,
  { userId, role }: PinUser,
  deviceBranchId: string,
): Promise<boolean> {
  // Read afresh on each call, so a change in the access rows takes effect at the next PIN.
  const userBranchIds = await loadUserBranchIds(db, userId);
  return canUserAccessDeviceBranch({ role, userBranchIds, deviceBranchId });
}
