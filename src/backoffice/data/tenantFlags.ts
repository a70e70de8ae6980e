/*
 * Keeps the tenant's flags in the local database for a short while. One function fetches and
 * stores them, the other reads them back and treats them as absent once they are too old. The two
 * meet only in the cache, so a load never starts a fetch.
 */
import { MINUTE_MS } from "#src/lib/dates.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { TenantFeatureFlags } from "#src/store/rules/tenantFlags.ts";
import {
  getTenantFeatureFlagsCache,
  upsertTenantFeatureFlagsCache,
} from "#src/store/workspace/tenantFlagsCache.ts";
import { fetchTenantFeatureFlags, type TenantFlagsRequest } from "../api/tenantFlagsApi.ts";

const CACHE_LIFETIME_MS = 5 * MINUTE_MS;

/** The desktop never calls this: any cached flags would hide "Gastos" and "Proveedores". */
export async function syncTenantFeatureFlags({
  db,
  orgId,
  ...request
}: TenantFlagsRequest & { db: SqlHandle; orgId: string }): Promise<TenantFeatureFlags> {
  // The fetch comes first, so when it fails the error leaves from here and the cached flags stay
  // as they were.
  const flags = await fetchTenantFeatureFlags(request);
  await upsertTenantFeatureFlagsCache(db, orgId, flags);
  return flags;
}

export async function loadCachedTenantFeatureFlags(
  db: SqlHandle,
  organizationId: string,
): Promise<TenantFeatureFlags | null> {
  const flags = await getTenantFeatureFlagsCache(db, organizationId);
  // The limit itself still counts as fresh. A `fetchedAt` that can't be parsed gives NaN, which
  // fails the comparison, so the result is null.
  return flags && Date.now() - Date.parse(flags.fetchedAt) <= CACHE_LIFETIME_MS ? flags : null;
}
