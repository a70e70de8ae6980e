import { defineConfig } from "@playwright/test";
import { findChromium } from "#dev/chromium.ts";

// The stand-in server and the hosts must keep the same days as the pages.
process.env.TZ = "America/Mexico_City";
// Each run has a folder of its own, which its workers inherit, so that several runs can share a checkout.
process.env.TOLMAR_E2E_RUN ??= `run-${process.pid}`;

/** A service keeps three windows and three hosts busy at once, so on a loaded machine any step may crawl. */
export const SERVICE_PATIENCE = {
  timeout: 1_800_000,
  expect: { timeout: 90_000 },
  use: { actionTimeout: 90_000 },
};

export default defineConfig({
  testDir: "e2e",
  testMatch: "*.e2e.ts",
  outputDir: `test-results/${process.env.TOLMAR_E2E_RUN}`,
  globalSetup: "./e2e/support/globalSetup.ts",
  fullyParallel: true,
  forbidOnly: true,
  workers: "50%",
  // A journey that passes only when repeated is listed as flaky in the report.
  retries: process.env.CI ? 2 : 0,
  timeout: 300_000,
  expect: { timeout: 15_000 },
  reporter: "list",
  use: {
    launchOptions: { executablePath: findChromium() },
    actionTimeout: 15_000,
    screenshot: "only-on-failure",
  },
  projects: [
    // First, since it takes longest.
    { name: "service", testMatch: "service.e2e.ts", ...SERVICE_PATIENCE },
    { name: "journeys", testIgnore: "service.e2e.ts" },
  ],
});
