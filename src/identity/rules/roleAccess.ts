import { isRole, type UserRole } from "#src/store/rules/roles.ts";
import {
  ADMIN_MODULE_IDS,
  type AdminModuleId,
  getTabRoute,
  TAB_IDS,
  type TabId,
} from "#src/store/rules/screenPaths.ts";

/** The role assumed for what is visible while nobody is signed in. */
export const NO_SESSION_FALLBACK_ROLE: UserRole = "server";

interface RoleAccess {
  /** The first one is where the role lands. */
  tabs: readonly TabId[];
  modules: readonly AdminModuleId[];
}

const ROLE_ACCESS: Record<UserRole, RoleAccess> = {
  owner: { tabs: TAB_IDS, modules: ADMIN_MODULE_IDS },
  admin: { tabs: TAB_IDS, modules: ADMIN_MODULE_IDS },
  manager: { tabs: TAB_IDS, modules: ADMIN_MODULE_IDS.filter((id) => id !== "menu" && id !== "tickets") },
  cashier: { tabs: ["pedidos", "tables", "more"], modules: ["cash", "expenses", "suppliers", "inventory"] },
  server: { tabs: ["tables", "more"], modules: [] },
  kitchen: { tabs: ["kds", "more"], modules: [] },
  kitchen_manager: { tabs: ["kds", "more"], modules: ["inventory"] },
  reportViewer: { tabs: ["reports", "more"], modules: [] },
};

function accessOf(role: string): RoleAccess {
  return isRole(role) ? ROLE_ACCESS[role] : { tabs: ["more"], modules: [] };
}

function getVisibleTabsForRole(role: string): readonly TabId[] {
  return accessOf(role).tabs;
}

export function canRoleAccessTab(role: string, tab: TabId): boolean {
  return getVisibleTabsForRole(role).includes(tab);
}

function getDefaultTabForRole(role: string): TabId {
  return getVisibleTabsForRole(role)[0] ?? "more";
}

export function getDefaultTabRouteForRole(role: string): string {
  return getTabRoute(getDefaultTabForRole(role));
}

/** @public */
export function getPostRestaurantSetupRouteForRole(role: string): string {
  return canRoleAccessTab(role, "more") ? getTabRoute("more") : getDefaultTabRouteForRole(role);
}

export function getVisibleAdminModulesForRole<Module extends { id: string }>(
  role: string,
  modules: readonly Module[],
): Module[] {
  const held: readonly string[] = accessOf(role).modules;
  return modules.filter(({ id }) => held.includes(id));
}

export function requiresEmailForUserRole(role: string): boolean {
  return role === "admin" || role === "reportViewer";
}
