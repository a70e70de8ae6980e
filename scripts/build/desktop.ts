import { cpSync, rmSync } from "node:fs";
import { join } from "node:path";
import { build } from "vite";
import { PROJECT_ROOT } from "../project.ts";
import { buildPages } from "./pages.ts";
import type { BuildSettings } from "./settings.ts";

const DIST = join(PROJECT_ROOT, "dist");

/** Fills the folder with all of ours that the desktop application is made of: pages, host, preload and icon. */
export async function buildDesktop(settings: BuildSettings, folder = DIST): Promise<void> {
  rmSync(folder, { recursive: true, force: true });
  await buildPages(folder, settings);
  const dir = join(folder, "host");
  await bundle("src/host/main.ts", { dir, format: "es", entryFileNames: "main.js" }, settings);
  // A sandboxed preload can be neither a module nor more than one file.
  await bundle(
    "src/host/shell/electron/preload.ts",
    { dir, format: "cjs", entryFileNames: "preload.cjs" },
    settings,
  );
  // The icon, and the print helper where there is one.
  cpSync(join(PROJECT_ROOT, "build"), join(folder, "build"), { recursive: true });
}

/** Packages stay outside the bundle: one is native, and Electron provides itself. */
async function bundle(
  entry: string,
  { dir, ...output }: { dir: string; format: "es" | "cjs"; entryFileNames: string },
  { policyOrigins }: BuildSettings,
): Promise<void> {
  await build({
    root: PROJECT_ROOT,
    configFile: false,
    publicDir: false,
    logLevel: "warn",
    define: { POLICY_ORIGINS: JSON.stringify(policyOrigins) },
    build: { ssr: entry, outDir: dir, emptyOutDir: false, rolldownOptions: { output } },
  });
}
