/*
 * Fetches the tenant's feature flags and turns the reply's list of key and value entries into one
 * switch and two maps by module. The reading is lenient: a `flags` field that isn't a list counts
 * as an empty one, while a response that isn't ok throws before its body is read. The result is
 * stamped with the local time, from which its age can be told later.
 */
import { nowIso } from "#src/lib/dates.ts";
import * as read from "#src/lib/readers.ts";
import { type HttpFunction, platformFetch } from "#src/store/api/http.ts";
import type { TenantFeatureFlags } from "#src/store/rules/tenantFlags.ts";
import { BACK_OFFICE_MODULE_KEYS } from "../rules/hub/adminRouteFlags.ts";

export interface TenantFlagsRequest {
  apiBaseUrl: string;
  accessToken: string;
  fetchImpl?: HttpFunction;
}

function readTenantFlags(body: unknown): TenantFeatureFlags {
  const { flags } = read.recordOrEmpty(body);
  const entries = (Array.isArray(flags) ? flags : []).map((entry) => read.recordOrEmpty(entry));
  // Only a literal `true` turns a flag on, so the string "true" counts as false. When a key comes
  // twice, the later entry wins.
  const values = new Map(entries.map(({ key, value }) => [key, value === true]));
  // A module that the reply doesn't mention is left out of the map, not set to false, and keys for
  // unknown modules are dropped.
  const byModule = (prefix: string) =>
    Object.fromEntries(
      BACK_OFFICE_MODULE_KEYS.filter((key) => values.has(prefix + key)).map((key) => [
        key,
        values.get(prefix + key),
      ]),
    );
  return {
    webAdminEnabled: values.get("web_admin_enabled") ?? false,
    moduleReadonly: byModule("mobile_module_readonly:"),
    moduleHidden: byModule("mobile_module_hidden:"),
    fetchedAt: nowIso(),
  };
}

export async function fetchTenantFeatureFlags(request: TenantFlagsRequest): Promise<TenantFeatureFlags> {
  const { apiBaseUrl, accessToken, fetchImpl = platformFetch } = request;
  const response = await fetchImpl(`${apiBaseUrl}/v1/admin/tenant-flags`, {
    headers: { Authorization: `Bearer ${accessToken}`, "Content-Type": "application/json" },
  });
  if (!response.ok) throw new Error(`tenant-flags fetch failed: ${response.status}`);
  return readTenantFlags(await response.json());
}
