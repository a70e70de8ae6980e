import { ADMIN_MODULE_IDS, ADMIN_MODULE_PATHS, type AdminModuleId } from "#src/store/rules/screenPaths.ts";
import { getVisibleAdminModulesForRole } from "./roleAccess.ts";

const PROTECTED_ADMIN_ROUTES = new Map<string, AdminModuleId>([
  ...ADMIN_MODULE_IDS.map((id) => [ADMIN_MODULE_PATHS[id], id] as const),
  ["/admin-recipes", "menu"],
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
