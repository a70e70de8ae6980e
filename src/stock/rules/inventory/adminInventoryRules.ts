import { isManagerRole } from "#src/store/rules/roles.ts";

type LoadError = string | null;

export function canManageInventory(role: string): boolean {
  return isManagerRole(role) || role === "cashier" || role === "kitchen_manager";
}

/** Who may capture adjustments and waste. */
export function canAdjustInventory(role: string): boolean {
  return isManagerRole(role);
}

export function canCreateInventoryPurchase(suppliersError: LoadError, articlesError: LoadError): boolean {
  return !suppliersError && !articlesError;
}

export function canOpenInventoryPurchaseHistory(suppliersError: LoadError): boolean {
  return !suppliersError;
}

/** Without the catalogue no unit can be vouched for, except the one that an article already has. */
export function canSaveInventoryItemWithUnitCatalog(
  unitsError: LoadError,
  savedUnit: string | null,
  chosenUnit: string,
): boolean {
  return !unitsError || savedUnit === chosenUnit;
}
