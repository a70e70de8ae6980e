/*
 * Covers the app version label, which the host's failure must not prevent, and then the comparison
 * of versions and the decision that the update check draws from a server's answer.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { cannedFetch, failingFetch } from "#dev/testing/cannedFetch.ts";
import { getAppVersionLabel } from "#src/store/api/appVersion.ts";
import { initAppVersionLabel } from "./appVersionLabel.ts";
import { checkForAppUpdate, compareAppVersions } from "./updateCheck.ts";

test("the label is worked out once, even when the host can't say its version", async () => {
  const info = vi.fn(() => Promise.reject(new Error("sin respuesta")));
  // The host's info rejects, so the number in the expected label can come only from
  // VITE_APP_VERSION.
  vi.stubGlobal("window", { tolmarDesktop: { version: 1, info } }).stubEnv("VITE_APP_VERSION", "1.2.0");
  onTestFinished(() => void vi.unstubAllGlobals().unstubAllEnvs());

  // Both calls start before either settles, so the single call to info shows that they share one
  // piece of work.
  await Promise.all([initAppVersionLabel(), initAppVersionLabel()]);
  expect(getAppVersionLabel()).toBe("Windows · app 1.2.0");
  expect(info).toHaveBeenCalledOnce();
});

test.each([
  ["2.0.1", "2.0", 1],
  ["1.9", "1.10", -1],
  [" 1.x", "1.0.0", 0],
])("version %s against %s compares as %i", (a, b, sign) => {
  expect(Math.sign(compareAppVersions(a, b))).toBe(sign);
});

const published = { latestVersion: "1.2.0", storeUrl: "https://store.test" };

test.each([
  ["required", cannedFetch(200, { ios: { ...published, minimumVersion: "1.1.0" } })],
  ["optional", cannedFetch(200, { ios: published })],
  ["none", cannedFetch(200, { ios: { ...published, latestVersion: "1.0" } })],
  ["none", cannedFetch(200, { ios: { latestVersion: "1.2.0" } })],
  ["none", cannedFetch(500, { ios: published })],
  ["none", failingFetch("sin red")],
])("update check %#: %s", async (kind, fetchImpl) => {
  const check = { platform: "ios", currentVersion: "1.0.0", apiBaseUrl: "https://api.test", fetchImpl };
  expect(await checkForAppUpdate(check)).toMatchObject({ kind });
});
