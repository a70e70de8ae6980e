/*
 * Checks how the version label is worded and how it travels as a header.
 */
import { expect, it } from "vitest";
import {
  appVersionHeaders,
  formatAppVersionLabel,
  getAppVersionLabel,
  setAppVersionLabel,
} from "./appVersion.ts";

// Each case is spread over version 2.0, so the last one replaces it, and its 70 digits are cut to
// 64. With a desktop host the `otaId` is ignored.
it.each([
  [{ desktop: { version: "0.1.5", channel: "qa" } }, "Windows 0.1.5 · app 2.0 (qa)"],
  [{ desktop: { version: " ", channel: "prod" }, otaId: "ignored" }, "Windows · app 2.0"],
  [{ otaId: "0123456789" }, "2.0 · ota 01234567"],
  [{ appVersion: "9".repeat(70) }, "9".repeat(64)],
])("labels %j", (parts, label) => {
  expect(formatAppVersionLabel({ appVersion: "2.0", ...parts })).toBe(label);
});

it("sends the label encoded, and no header without one", () => {
  setAppVersionLabel(" Windows · app ");
  expect(appVersionHeaders()).toEqual({ "X-Tolmar-App-Version": "Windows%20%C2%B7%20app" });
  setAppVersionLabel(" ");
  expect([getAppVersionLabel(), appVersionHeaders()]).toEqual([null, {}]);
});
