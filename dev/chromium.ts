/*
 * Finds an installed Chromium-family browser by testing candidate paths on disk, without launching
 * any.
 */
import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const PROGRAM_NAMES = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable"];

const USUAL_PLACES = [
  "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
  "/Applications/Chromium.app/Contents/MacOS/Chromium",
  "C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe",
  "C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe",
];

/** The browser named by `TOLMAR_CHROMIUM`, else the system's. Without one Playwright uses its own. */
export function findChromium(): string | undefined {
  const onPath = (process.env.PATH ?? "")
    .split(delimiter)
    .flatMap((folder) => PROGRAM_NAMES.map((name) => join(folder, name)));
  // An empty variable counts as unset, and a path it names is returned without checking that it
  // exists. Folder order in PATH outranks the order of program names.
  return process.env.TOLMAR_CHROMIUM || [...onPath, ...USUAL_PLACES].find((path) => existsSync(path));
}
