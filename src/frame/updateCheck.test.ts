import { expect, test } from "vitest";
import { cannedFetch, failingFetch } from "#dev/testing/cannedFetch.ts";
import { checkForAppUpdate, compareAppVersions } from "./updateCheck.ts";

test.each([
  ["2.0.1", "2.0", 1],
  ["1.9", "1.10", -1],
  [" 1.x", "1.0.0", 0],
])("version %s against %s compares as %i", (a, b, sign) => {
  expect(Math.sign(compareAppVersions(a, b))).toBe(sign);
});

const published = { latestVersion: "1.2.0", storeUrl: "https://store.test" };

// The installed version is 1.0.0 in each row: a minimum of 1.1.0 makes the update required, a
// missing storeUrl ends as none.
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
