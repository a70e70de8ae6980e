import { withoutAccents } from "#src/lib/text.ts";
import { isAdminRole, isManagerRole } from "#src/store/rules/roles.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import type { Workspace, WorkspaceBranch } from "#src/store/rules/workspace.ts";

const SERVICE_CATEGORIES = [
  "renta",
  "servicios",
  "luz",
  "agua",
  "gas",
  "internet",
  "telefono",
  "sueldos",
  "nomina",
  "impuestos",
  "publicidad",
  "mantenimiento",
];
const GOODS_CATEGORIES = [
  "verdura",
  "proteina",
  "carne",
  "abarrotes",
  "refresco",
  "bebidas",
  "insumos",
  "desechables",
];

export function canManageExpenses(role: string): boolean {
  return isManagerRole(role) || role === "cashier";
}

/** An expense of the whole organization can name only a supplier of the whole organization. */
export function isExpenseSupplierAvailableForBranch(
  supplierBranchId: string | null,
  expenseBranchId: string | null,
): boolean {
  return supplierBranchId === null || supplierBranchId === expenseBranchId;
}

/** Whether a category suggests goods for the storeroom; for a service the question isn't even asked. */
export function defaultInventoryPurchase(category: string): {
  isInventoryPurchase: boolean;
  hidden: boolean;
} {
  const word = withoutAccents(category).trim().toLowerCase();
  return { isInventoryPurchase: GOODS_CATEGORIES.includes(word), hidden: SERVICE_CATEGORIES.includes(word) };
}

/** The user's own branches, or all of them for an administrator and for a user who has none here. */
export function expenseBranches({ branches, users }: Workspace, session: LocalSession): WorkspaceBranch[] {
  const ownIds = users.find(({ id }) => id === session.userId)?.branchIds ?? [];
  const own = branches.filter(({ id }) => ownIds.includes(id));
  return isAdminRole(session.role) || own.length === 0 ? branches : own;
}
