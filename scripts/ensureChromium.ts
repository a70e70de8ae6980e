// The journeys run in Chromium: the system's if there is one, else whichever can be installed.
import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { chromium } from "@playwright/test";
import { findChromium } from "#dev/chromium.ts";

/**
 * Windows has no getuid, so the optional call gives undefined there and apt is ruled out.
 */
const MAY_USE_APT = process.getuid?.() === 0 && existsSync("/usr/bin/apt-get");

const INSTALLERS = [
  ...(MAY_USE_APT ? ["apt-get update -qq && apt-get install -y -qq chromium"] : []),
  "playwright install chromium",
];

/**
 * Playwright names the path where its own browser would be, installed or not, so the file itself
 * has to be looked for.
 */
function hasChromium(): boolean {
  return existsSync(findChromium() ?? chromium.executablePath());
}

// A failed installer doesn't throw and its status isn't read. The next round looks again and tries
// the next one, and the check after the loop decides.
for (const installer of INSTALLERS) {
  if (hasChromium()) break;
  console.log(`Installing Chromium: ${installer}`);
  spawnSync(installer, {
    shell: true,
    stdio: "inherit",
    env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
  });
}

if (!hasChromium()) {
  console.error("The tests need Chromium or Chrome: install one, or set TOLMAR_CHROMIUM to its path.");
  process.exit(1);
}
