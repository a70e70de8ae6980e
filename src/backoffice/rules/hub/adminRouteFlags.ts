/*
 * Decides whether an admin route shows on mobile, and whether in full or as quick actions. The
 * route's migration row and the mobile flags give a first state; a tenant's flags can then hide
 * the route or set it to quick actions. Migration rows are looked up by route and tenant flags by
 * module key, so the module table joins the two steps. Nothing is kept between calls.
 */
import type { BackOfficeModuleKey, TenantFeatureFlags } from "#src/store/rules/tenantFlags.ts";
import { type AdminMigrationRoute, getAdminMobileMigrationRoute } from "./adminMigrationRoutes.ts";

/**
 * The Record type makes the compiler demand a route for each module key. No route occurs twice, so
 * applyFlagsToRouteState can also read the table backwards, from route to key.
 */
const MODULE_ROUTES: Record<BackOfficeModuleKey, string> = {
  catalog: "/admin-menu",
  branches: "/admin-branches",
  customers: "/admin-customers",
  inventory: "/admin-inventory",
  staff: "/admin-staff",
  cash: "/admin-cash",
  delivery: "/admin-delivery",
  users: "/admin-users",
};

export const BACK_OFFICE_MODULE_KEYS = Object.keys(MODULE_ROUTES) as BackOfficeModuleKey[];

const DEFAULT_MOBILE_ADMIN_FEATURE_FLAGS = {
  reduceCatalog: true,
  reduceCustomers: true,
  reduceInventory: true,
  hideRemovedBackOffice: true,
};

type AdminFeatureFlags = typeof DEFAULT_MOBILE_ADMIN_FEATURE_FLAGS;

interface AdminRouteFeatureState {
  route: string;
  visible: boolean;
  mode: "full" | "quick_action" | "hidden";
  migration: AdminMigrationRoute | null;
}

/**
 * Only a literal true hides a module; a key missing from the flags leaves it shown.
 */
function isModuleHidden(flags: TenantFeatureFlags, key: BackOfficeModuleKey): boolean {
  return flags.moduleHidden[key] === true;
}

function isModuleReadonly(flags: TenantFeatureFlags, key: BackOfficeModuleKey): boolean {
  return flags.moduleReadonly[key] === true;
}

/**
 * Three routes have a switch of their own. Any other route that its migration row marks as
 * "reduce" stays reduced whatever the flags say.
 */
function isReduced(route: string, flags: AdminFeatureFlags): boolean {
  if (route === MODULE_ROUTES.catalog) return flags.reduceCatalog;
  if (route === MODULE_ROUTES.customers) return flags.reduceCustomers;
  if (route === MODULE_ROUTES.inventory) return flags.reduceInventory;
  return true;
}

/**
 * Removal is tested first. With hideRemovedBackOffice off, a "remove" route falls through and
 * comes out visible and "full", because its state isn't "reduce". A route without a migration row
 * is full too.
 */
export function getMobileAdminFeatureState(
  route: string,
  flags = DEFAULT_MOBILE_ADMIN_FEATURE_FLAGS,
): AdminRouteFeatureState {
  const migration = getAdminMobileMigrationRoute(route);
  if (migration?.state === "remove" && flags.hideRemovedBackOffice) {
    return { route, visible: false, mode: "hidden", migration };
  }
  const reduced = migration?.state === "reduce" && isReduced(route, flags);
  return { route, visible: true, mode: reduced ? "quick_action" : "full", migration };
}

/**
 * A route outside the module table, or null flags, passes its state through unchanged. Hidden is
 * tested before readonly, so it wins when both are set. Readonly changes the mode alone, so a
 * route that is already invisible stays so.
 */
function applyFlagsToRouteState(
  state: AdminRouteFeatureState,
  flags: TenantFeatureFlags | null,
): AdminRouteFeatureState {
  const key = BACK_OFFICE_MODULE_KEYS.find((candidate) => MODULE_ROUTES[candidate] === state.route);
  if (!flags || !key) return state;
  if (isModuleHidden(flags, key)) return { ...state, visible: false, mode: "hidden" };
  return isModuleReadonly(flags, key) ? { ...state, mode: "quick_action" } : state;
}

/** @public */
export function getVisibleMobileAdminRoutes(
  routes: readonly string[],
  flags = DEFAULT_MOBILE_ADMIN_FEATURE_FLAGS,
): string[] {
  return routes.filter((route) => getMobileAdminFeatureState(route, flags).visible);
}

/** Any flags at all, even empty ones, also hide the modules that are left to the web back office. */
export function filterAdminModulesByTenantFlags<Module extends { route?: string }>(
  modules: readonly Module[],
  flags: TenantFeatureFlags | null = null,
): readonly Module[] {
  if (!flags) return modules;
  // A module without a route has neither a migration row nor a key to look up, so it is kept.
  return modules.filter(
    ({ route }) => !route || applyFlagsToRouteState(getMobileAdminFeatureState(route), flags).visible,
  );
}
