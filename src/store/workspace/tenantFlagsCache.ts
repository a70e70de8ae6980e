/*
 * Keeps one organization's feature flags as JSON text in a local table, so that they can be read
 * back by organization id. The write stores the whole flags object as the payload, and the read
 * rebuilds the flags from that payload alone.
 */
import { parseJson } from "#src/lib/readers.ts";
import type { SqlHandle } from "../database/localDatabase.ts";
import { insertRow, selectValue } from "../database/sql.ts";
import type { TenantFeatureFlags } from "../rules/tenantFlags.ts";

export async function upsertTenantFeatureFlagsCache(
  db: SqlHandle,
  organizationId: string,
  flags: TenantFeatureFlags,
): Promise<void> {
  const row = {
    organization_id: organizationId,
    payload: JSON.stringify(flags),
    fetched_at: flags.fetchedAt,
  };
  await insertRow(db, "tenant_feature_flags_cache", row, "replace");
}

/** Null when nothing is cached, or what is cached cannot be parsed. */
export async function getTenantFeatureFlagsCache(
  db: SqlHandle,
  organizationId: string,
): Promise<TenantFeatureFlags | null> {
  const payload = await selectValue<string>(
    db,
    "SELECT payload FROM tenant_feature_flags_cache WHERE organization_id = ?",
    organizationId,
  );
  // The cast checks nothing: a payload stored with an older shape comes back as it was written.
  return parseJson(payload) as TenantFeatureFlags | null;
}
