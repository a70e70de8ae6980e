import { type AdminModuleId, getVisibleAdminModulesForRole } from "./roleAccess.ts";

const PROTECTED_ADMIN_ROUTES = new Map<string, AdminModuleId>([
  ["/admin-cash", "cash"],
  ["/admin-menu", "menu"],
  ["/admin-recipes", "menu"],
  ["/admin-employees", "employees"],
  ["/admin-devices", "devices"],
  ["/admin-tables", "tables"],
  ["/admin-stations", "stations"],
  ["/admin-tickets", "tickets"],
  ["/admin-expenses", "expenses"],
  ["/admin-suppliers", "suppliers"],
  ["/admin-order-recovery", "order-recovery"],
  ["/printer-status", "printer-status"],
  ["/admin-inventory", "inventory"],
  ["/admin-sync", "sync"],
]);

type Path = string | null | undefined;

function moduleOfPath(path: Path): AdminModuleId | undefined {
  return PROTECTED_ADMIN_ROUTES.get((path ?? "").replace(/\?.*/s, ""));
}

export function isProtectedAdminRoute(path: Path): boolean {
  return moduleOfPath(path) !== undefined;
}

/** The path itself, query included, when it is an admin route that the role may open. */
export function resolveAllowedAdminReturnRoute(path: Path, role: string): string | null {
  const id = moduleOfPath(path);
  return path && id && getVisibleAdminModulesForRole(role, [{ id }]).length > 0 ? path : null;
}
