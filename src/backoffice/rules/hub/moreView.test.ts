/*
 * Checks the hub's rules for module order, route modes, role permissions and display texts. The
 * functions run for real, without mocks, so an edit to the module or migration tables can change
 * the results expected here.
 */
import { expect, test } from "vitest";
import { ADMIN_GROUPS, ADMIN_MODULES, getAdminModulesByGroup } from "./adminModules.ts";
import { getMobileAdminFeatureState } from "./adminRouteFlags.ts";
import { resolveAppVersionDisplay } from "./appVersionDisplay.ts";
import { resolveMoreRolePolicy, resolveMoreWorkspaceView } from "./moreView.ts";

// toEqual compares order too, so ADMIN_MODULES has to list its modules group by group, in the
// order of ADMIN_GROUPS.
test("the modules are listed by group, none twice and none left out", () => {
  expect(ADMIN_GROUPS.flatMap(getAdminModulesByGroup)).toEqual(ADMIN_MODULES);
});

// Runs with the default flags. "/admin-sync" has no switch of its own, so its "reduce" row alone
// makes it a quick action.
test("a route is full, reduced or hidden by its migration row", () => {
  const modes = ["/admin-stations", "/admin-sync", "/admin-branches"].map(
    (route) => getMobileAdminFeatureState(route).mode,
  );
  expect(modes).toEqual(["full", "quick_action", "hidden"]);
});

// The middle value follows `ready` alone, so a server gets it too. The last row shows that an
// owner gets nothing before the workspace is ready.
test.each([
  ["owner", true, [true, true, true]],
  ["manager", true, [true, true, false]],
  ["server", true, [false, true, false]],
  ["owner", false, [false, false, false]],
] as const)(
  "as %s with ready %s, linking, wiping and deleting the account are %j",
  (role, ready, allowed) => {
    const policy = resolveMoreRolePolicy({ role, ready, adminModuleCount: 0 });
    expect([
      policy.canCreateDeviceLink,
      policy.canDeleteLocalRestaurantData,
      policy.canDeleteAccount,
    ]).toEqual(allowed);
  },
);

test("a workspace that failed to load says why", () => {
  expect(resolveMoreWorkspaceView({ status: "error", error: "Base dañada" })).toMatchObject({
    ready: false,
    organizationName: "Sin restaurante configurado",
    copy: "Base dañada",
  });
});

// The first build leaves updatesEnabled undefined, which counts as off, and its blank name falls
// back to "Tolmar". In the second the leading space goes before the cut, so eight digits remain.
test.each([
  [{ appName: "  ", version: "2.0", build: 45 }, "Tolmar 2.0 (45)", "Actualizaciones OTA no disponibles"],
  [
    { updatesEnabled: true, updateId: " 0123456789" },
    "Tolmar · versión desconocida",
    "Actualización OTA: 01234567",
  ],
])("the build %j reads %s", (build, appLabel, updateLabel) => {
  expect(resolveAppVersionDisplay(build)).toEqual({ appLabel, updateLabel });
});
