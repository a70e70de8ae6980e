import { isAdminRole, isManagerRole } from "#src/store/rules/roles.ts";

export function canManageSuppliers(role: string): boolean {
  return isManagerRole(role) || role === "cashier";
}

export function canChooseOrganizationWideSupplier(role: string): boolean {
  return isAdminRole(role);
}

/** A supplier of the whole organization is never a single branch's to change. */
export function canMutateSupplier(
  role: string,
  supplierBranchId: string | null,
  userBranchIds: readonly string[],
): boolean {
  return isAdminRole(role) || (supplierBranchId !== null && userBranchIds.includes(supplierBranchId));
}

/** A supplier that has a branch delivers only there. */
export function getSupplierPurchaseBranchId(
  sessionBranchId: string,
  supplierBranchId: string | null,
): string {
  return supplierBranchId ?? sessionBranchId;
}
