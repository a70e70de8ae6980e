import { isAdminRole, type UserRole } from "./roles.ts";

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

  const branchIds = [...new Set(selectedBranchIds)].filter((id) => availableBranchIds.includes(id));
  if (branchIds.length > 0) return { valid: true, global: false, branchIds };
  return { valid: false, global: false, branchIds, error: "Selecciona al menos una sucursal para este rol." };
}

export function canUserAccessDeviceBranch(input: {
  role: UserRole;
  userBranchIds: readonly string[];
  deviceBranchId: string | null | undefined;
}): boolean {
  if (!input.deviceBranchId) return false;
  return isAdminRole(input.role) || input.userBranchIds.includes(input.deviceBranchId);
}
