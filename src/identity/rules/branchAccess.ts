/*
 * Decides which branches an employee has and whether he may work on a device of a given branch.
 * Administrator roles reach every branch, so their own lists don't count; other roles depend on
 * theirs. The check of a pulled record relies on that same device rule.
 */
import { isAdminRole, type UserRole } from "#src/store/rules/roles.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";

export type UserBranchAccess =
  | { valid: true; global: boolean; branchIds: string[] }
  | { valid: false; global: false; branchIds: string[]; error: string };

function requiresBranchSelection(role: UserRole): boolean {
  return !isAdminRole(role);
}

export function normalizeUserBranchAccess(input: {
  role: UserRole;
  selectedBranchIds: readonly string[];
  availableBranchIds: readonly string[];
}): UserBranchAccess {
  const { role, selectedBranchIds, availableBranchIds } = input;
  if (!requiresBranchSelection(role))
    return { valid: true, global: true, branchIds: [...availableBranchIds] };

  // With `centro` and `norte` available, a selection of `norte`, `cerrada`, `norte` leaves just
  // `norte`.
  const branchIds = [...new Set(selectedBranchIds)].filter((id) => availableBranchIds.includes(id));
  if (branchIds.length > 0) return { valid: true, global: false, branchIds };
  return { valid: false, global: false, branchIds, error: "Selecciona al menos una sucursal para este rol." };
}

export function canUserAccessDeviceBranch(input: {
  role: UserRole;
  userBranchIds: readonly string[];
  deviceBranchId: string | null | undefined;
}): boolean {
  // Comes before the role, so a device without a branch is closed to administrators too.
  if (!input.deviceBranchId) return false;
  return isAdminRole(input.role) || input.userBranchIds.includes(input.deviceBranchId);
}

/** Whether a pulled record puts this device, or the session's employee, outside the session's branch. */
export function tellsOfAnotherBranch(
  record: { aggregateType: string; aggregateId: string; payload: Record<string, unknown> },
  { userId, role, branchId: deviceBranchId }: LocalSession,
): boolean {
  // A payload without `branchId` counts as no change, since the default is the session's own
  // branch. A null one is kept and differs from it.
  const { branchId = deviceBranchId, branchIds } = record.payload;
  if (record.aggregateType === "device") return branchId !== deviceBranchId;
  if (record.aggregateType !== "user" || record.aggregateId !== userId) return false;
  // A missing or empty list is taken to say nothing about branches, not that the employee lost
  // them all.
  const listsBranches = Array.isArray(branchIds) && branchIds.length > 0;
  return listsBranches && !canUserAccessDeviceBranch({ role, userBranchIds: branchIds, deviceBranchId });
}
