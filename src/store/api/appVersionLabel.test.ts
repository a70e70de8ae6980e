/*
 * Checks that concurrent callers share one computation of the label, and that a failing host still
 * gives one.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { getAppVersionLabel } from "./appVersion.ts";
import { initAppVersionLabel } from "./appVersionLabel.ts";

test("the label is worked out once, even when the host can't say its version", async () => {
  const info = vi.fn(() => Promise.reject(new Error("sin respuesta")));
  vi.stubGlobal("window", { tolmarDesktop: { version: 1, info } }).stubEnv("VITE_APP_VERSION", "1.2.0");
  onTestFinished(() => void vi.unstubAllGlobals().unstubAllEnvs());

  // The second call comes before the first has settled, so it must receive the same pending
  // promise.
  await Promise.all([initAppVersionLabel(), initAppVersionLabel()]);
  expect(getAppVersionLabel()).toBe("Windows · app 1.2.0");
  expect(info).toHaveBeenCalledOnce();
});
