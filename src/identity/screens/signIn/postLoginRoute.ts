import { getDefaultTabRouteForRole } from "../../rules/roleAccess.ts";
import type { Role } from "../../rules/roles.ts";
import { resolveAllowedAdminReturnRoute } from "../../rules/routePolicy.ts";

/** Where an employee lands after signing in. Never fails. */
export async function resolvePostLoginRoute(
  role: Role,
  _branchId: string | null,
  _userId: string,
  returnTo?: string,
): Promise<string> {
  return resolveAllowedAdminReturnRoute(returnTo, role) ?? getDefaultTabRouteForRole(role);
}
