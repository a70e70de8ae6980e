import { canRoleAccessTab, getDefaultTabRouteForRole } from "#src/identity/rules/roleAccess.ts";
import { isProtectedAdminRoute, resolveAllowedAdminReturnRoute } from "#src/identity/rules/routePolicy.ts";
import { requiresLocalSession, SETUP_PATHS } from "#src/store/rules/screenPaths.ts";
import type { LocalWorkspaceState } from "#src/store/workspace/workspaceState.ts";
import { type Href, PUBLIC_ORDERING_PATH, type RoutePath, tabOfPath } from "#src/ui/navigation/routes.ts";

/** Whether a screen may be mounted for a role; no role is nobody signed in. */
export function canOpenRoute(path: RoutePath, role: string | undefined): boolean {
  if (!requiresLocalSession(path)) return true;
  if (role === undefined) return false;
  if (isProtectedAdminRoute(path)) return resolveAllowedAdminReturnRoute(path, role) !== null;
  const tab = path === "/report-detail" ? "reports" : tabOfPath(path);
  return tab === undefined || canRoleAccessTab(role, tab);
}

/** Where the current route must be replaced with; null lets it stay. */
export function resolveGuardRedirect(
  path: RoutePath,
  workspaceStatus: LocalWorkspaceState["status"],
  role: string | undefined,
): Href | null {
  if (workspaceStatus === "loading") return null;
  if (workspaceStatus === "empty") {
    // A customer's browser never holds a workspace.
    return SETUP_PATHS.includes(path) || path === PUBLIC_ORDERING_PATH ? null : "/welcome";
  }
  if (canOpenRoute(path, role)) return null;
  if (role !== undefined) return getDefaultTabRouteForRole(role);
  return isProtectedAdminRoute(path) ? { pathname: "/", params: { returnTo: path } } : "/";
}
