export type BackOfficeModuleKey =
  "catalog" | "branches" | "customers" | "inventory" | "staff" | "cash" | "delivery" | "users";

/** What the server has switched on or off for one organization. */
export interface TenantFeatureFlags {
  webAdminEnabled: boolean;
  moduleReadonly: Partial<Record<BackOfficeModuleKey, boolean>>;
  moduleHidden: Partial<Record<BackOfficeModuleKey, boolean>>;
  fetchedAt: string;
}
