import { spawn } from "node:child_process";
import { join } from "node:path";
import { findChromium } from "../chromium.ts";

/** Opens the address as a window of its own, where there is a display and a Chromium to draw it. */
export function openWindow(url: string, deviceFolder: string): void {
  const browser = findChromium();
  if (!browser || !hasDisplay()) return;
  const args = [
    `--app=${url}`,
    `--user-data-dir=${join(deviceFolder, "browser")}`,
    "--window-size=1366,860",
    "--no-first-run",
    "--autoplay-policy=no-user-gesture-required",
    "--disable-background-timer-throttling",
  ];
  const window = spawn(browser, args, { stdio: "ignore" });
  window.on("error", () => console.log("No window could be opened: open the address in a browser."));
  process.on("exit", () => window.kill());
}

function hasDisplay(): boolean {
  const { CI, DISPLAY, WAYLAND_DISPLAY } = process.env;
  return !CI && (process.platform !== "linux" || Boolean(DISPLAY || WAYLAND_DISPLAY));
}
