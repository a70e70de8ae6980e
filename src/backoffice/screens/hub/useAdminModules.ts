/*
 * Narrows the admin modules first by role and then by the organization's cached feature flags.
 */
import { getVisibleAdminModulesForRole } from "#src/identity/rules/roleAccess.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { loadCachedTenantFeatureFlags } from "../../data/tenantFlags.ts";
import { ADMIN_MODULES, type AdminModule } from "../../rules/hub/adminModules.ts";
import { filterAdminModulesByTenantFlags } from "../../rules/hub/adminRouteFlags.ts";

/** The modules that the role may use. Flags that cannot be read hide nothing. */
export function useAdminModules(role: string, organizationId: string | undefined): readonly AdminModule[] {
  // Without an organization there are no flags to read, so null takes the reader's place.
  const readFlags = organizationId
    ? async () => loadCachedTenantFeatureFlags(await getLocalDatabase(), organizationId)
    : null;
  // Only another organization reads the flags again; a change of role just filters anew.
  const flags = useLoad(readFlags, [organizationId], { onFocus: false });
  return filterAdminModulesByTenantFlags(getVisibleAdminModulesForRole(role, ADMIN_MODULES), flags.data);
}
