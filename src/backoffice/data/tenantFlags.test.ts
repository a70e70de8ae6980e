/*
 * Takes the flags along their whole path: a canned reply is fetched, cached in a test database,
 * read back and used to filter a cashier's modules. The steps of the test must stay in order, as
 * each relies on what the cache holds by then: nothing after the failed fetch, then fresh flags,
 * then the same flags grown too old.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { cannedFetch } from "#dev/testing/cannedFetch.ts";
import { createTestRestaurant, TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import { getVisibleAdminModulesForRole } from "#src/identity/rules/roleAccess.ts";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { ADMIN_MODULES } from "../rules/hub/adminModules.ts";
import { filterAdminModulesByTenantFlags } from "../rules/hub/adminRouteFlags.ts";
import { loadCachedTenantFeatureFlags, syncTenantFeatureFlags } from "./tenantFlags.ts";

test("fetched flags hide modules for five minutes; a failed fetch hides none", async () => {
  const db = await createTestRestaurant();
  // Only `Date` is faked, since the age of the cache is measured with it; real timers keep running
  // for asynchronous work that waits on them.
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const request = { db, orgId: TEST_SCOPE.organizationId, apiBaseUrl: "https://api.test", accessToken: "t" };
  async function cashierModules(): Promise<string[]> {
    const flags = await loadCachedTenantFeatureFlags(db, request.orgId);
    return filterAdminModulesByTenantFlags(
      getVisibleAdminModulesForRole("cashier", ADMIN_MODULES),
      flags,
    ).map(({ title }) => title);
  }
  const all = ["Caja", "Gastos", "Inventario", "Proveedores"];

  // The failed fetch throws before the cache is written, so the load that follows finds no flags
  // and the filter hides nothing.
  await expect(syncTenantFeatureFlags({ ...request, fetchImpl: cannedFetch(403) })).rejects.toThrow(
    "tenant-flags fetch failed: 403",
  );
  expect(await cashierModules()).toEqual(all);

  // The string "true" must not count as on, the repeated inventory key must end with its later
  // value, and "payments" must not reach the result.
  const flags = [
    { key: "web_admin_enabled", value: "true" },
    { key: "mobile_module_hidden:payments", value: true },
    { key: "mobile_module_hidden:inventory", value: false },
    { key: "mobile_module_hidden:inventory", value: true },
    { key: "mobile_module_readonly:cash", value: true },
  ];
  expect(await syncTenantFeatureFlags({ ...request, fetchImpl: cannedFetch(200, { flags }) })).toEqual({
    webAdminEnabled: false,
    moduleHidden: { inventory: true },
    moduleReadonly: { cash: true },
    fetchedAt: new Date().toISOString(),
  });
  vi.advanceTimersByTime(5 * MINUTE_MS);
  // An age of exactly five minutes is still fresh. "Gastos" and "Proveedores" go too, though the
  // reply hid only the inventory.
  expect(await cashierModules()).toEqual(["Caja"]);
  // One more millisecond passes the limit, and the flags count as absent again.
  vi.advanceTimersByTime(1);
  expect(await cashierModules()).toEqual(all);
});
