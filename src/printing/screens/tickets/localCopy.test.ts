/*
 * Checks how a logo or settings change held by the server reaches the device's database, and what
 * the user is told when that copy fails. The refresh runs through a table of pull results, each
 * against a new test restaurant that already holds an old logo. The second test makes single
 * statements fail and expects the fallback wording.
 */
import { expect, it } from "vitest";
import { EMBLEM_RASTERS } from "#dev/server/organization/logoEmblem.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { buildWorkspace, createTestRestaurant, TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import type { DeviceWorkspacePullResult } from "#src/identity/api/deviceWorkspace.ts";
import type { PrintLogo } from "#src/store/rules/printLogo.ts";
import { loadLocalPrintLogo } from "../../data/printLogoStore.ts";
import { applyRemovedLogo, applySavedSettings } from "./localCopy.ts";
import { syncLocalPrintLogoFromBackend } from "./syncLocalPrintLogo.ts";

const { organizationId } = TEST_SCOPE;
const logo = (version: string): PrintLogo => ({ version, rasters: EMBLEM_RASTERS });
/**
 * Called without an argument it leaves printLogo undefined, which the refresh takes as no news;
 * null instead clears the stored logo.
 */
const pulled = (printLogo?: PrintLogo | null) => async () =>
  ({ ok: true, workspace: { ...buildWorkspace(), printLogo } }) as DeviceWorkspacePullResult;

// The columns are the expected result, the token, the pull and the version left in the database.
// The fourth row's pull would clear the logo, so "old" surviving shows that a missing token stops
// the refresh before it.
it.each([
  ["updated", "token", pulled(logo("new")), "new"],
  ["cleared", "token", pulled(null), undefined],
  ["unchanged", "token", pulled(), "old"],
  ["unavailable", null, pulled(null), "old"],
  ["unavailable", "token", () => Promise.reject(new Error("offline")), "old"],
])("the logo's refresh ends as %s (%#)", async (result, token, pull, version) => {
  const db = await createTestRestaurant({ printLogo: logo("old") });
  const options = { pull, apiBaseUrl: "http://127.0.0.1" };

  expect(await syncLocalPrintLogoFromBackend(db, organizationId, async () => token, options)).toBe(result);
  expect((await loadLocalPrintLogo(db, organizationId))?.version).toBe(version);
});

it("a change that only the server took is a success that waits for the next sign-in", async () => {
  const db = await createTestRestaurant();
  // The functions under test open the device's database themselves, so the test's own has to be
  // installed first.
  installTestPage(db);

  // Saving empty settings runs this delete, so making it fail breaks the local copy alone.
  db.failStatement(/DELETE FROM ticket_settings/);
  const saved = await applySavedSettings({
    scopeType: "organization",
    scopeId: organizationId,
    settings: {},
  });
  expect(saved).toEqual({ tone: "success", text: expect.stringContaining("Guardado en el servidor.") });

  db.failStatement(/DELETE FROM print_logo/);
  expect((await applyRemovedLogo(organizationId)).text).toContain("Logo quitado en el servidor.");
});
