/*
 * Checks that stored settings are repaired when they are read, that the summary names what is left
 * switched on, and that card sizes round to half pixels.
 */
import { expect, test } from "vitest";
import { getKdsAlertSettingsSummary, normalizeKdsAlertSettings } from "./alertSettings.ts";
import { resolveKdsFontScale, scaleKdsSize } from "./fontScale.ts";

// An interval of 1000 is raised to the minimum, while 0 and "x" give the default. A repeat of 5
// becomes 1, not the nearest option. Names must match in case, so "XL" becomes "md".
test.each([
  ["pollingIntervalMs", [1000, 0, 4500.9, -1, "x"], [3000, 5000, 4500, 3000, 5000]],
  ["soundRepeat", [5, 0, "3", 2.9], [1, 1, 3, 2]],
  ["soundName", ["alert-14", "alert-07"], ["alert-01", "alert-07"]],
  ["fontScale", ["XL", "xl"], ["md", "xl"]],
] as const)("a stored %s is brought into range", (field, stored, expected) => {
  expect(stored.map((value) => normalizeKdsAlertSettings({ [field]: value })[field])).toEqual(expected);
});

test.each([
  [{ soundName: "alert-03", soundRepeat: 2 }, "Sonido 3 x2 + vibra"],
  [{ soundName: "alert-10", vibrationEnabled: false }, "Sonido 10"],
  [{ soundEnabled: false }, "Vibra"],
  [{ soundEnabled: false, vibrationEnabled: false }, "Silenciosas"],
  [{ enabled: false }, "Apagadas"],
])("%o reads %s", (settings, summary) => {
  expect(getKdsAlertSettingsSummary(normalizeKdsAlertSettings(settings))).toBe(summary);
});

test("card sizes scale to the half pixel", () => {
  // 13.5 × 0.88 is 11.88, and the nearest half pixel is 12.
  expect(scaleKdsSize(13.5, resolveKdsFontScale("sm"))).toBe(12);
  expect(scaleKdsSize(16, resolveKdsFontScale("xl"))).toBe(22.5);
  // A factor of 0 is unusable and counts as 1.
  expect(scaleKdsSize(14, 0)).toBe(14);
});
