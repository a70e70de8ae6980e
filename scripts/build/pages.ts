/*
 * Builds the web pages with Vite, then writes a JSON file that describes the build into the same
 * folder. The page code gets its settings as constants fixed at compile time, while the JSON
 * carries the identity, addresses, commit and build time. Both come from one BuildSettings, so
 * they agree on the API address and the product name.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { build, type InlineConfig, mergeConfig } from "vite";
import { IDENTITY_FILE, PAGES_FOLDER } from "#src/host/buildIdentity.ts";
import { APP_VERSION, PROJECT_ROOT } from "../project.ts";
import { type BuildSettings, feedUrl, selfInvoiceUrl, sourceRevision } from "./settings.ts";

/** Builds the pages and their identity file into the pages folder of `installPath`. */
export async function buildPages(installPath: string, settings: BuildSettings, extra: InlineConfig = {}) {
  // Vite empties this folder when it builds, so the identity file can only be written afterwards.
  const output = { outDir: join(installPath, PAGES_FOLDER), emptyOutDir: true };
  // `extra` is merged last, so a caller's value wins over the one set here.
  await build(mergeConfig({ ...pageConfig(settings), build: output }, extra));
  writeIdentityFile(installPath, settings);
}

export function pageConfig(settings: BuildSettings): InlineConfig {
  const env = {
    VITE_PRODUCT_NAME: settings.identity.productName,
    VITE_API_BASE_URL: settings.apiUrl,
    VITE_FALLBACK_API_BASE_URL: "",
    VITE_APP_VARIANT: settings.variant,
    VITE_APP_VERSION: APP_VERSION,
    VITE_WEBSITE_URL: settings.websiteUrl,
    VITE_SELF_INVOICE_URL: selfInvoiceUrl(settings),
  };
  // Vite pastes each value in as source text, so it must be a literal: qa has to arrive as "qa" in
  // quotes, or it would be read as a variable.
  const define = Object.entries(env).map(([name, value]) => [
    `import.meta.env.${name}`,
    JSON.stringify(value),
  ]);
  return { root: PROJECT_ROOT, logLevel: "warn", define: Object.fromEntries(define) };
}

export function writeIdentityFile(installPath: string, settings: BuildSettings): void {
  const identity = {
    ...settings.identity,
    apiUrl: settings.apiUrl,
    selfInvoiceUrl: selfInvoiceUrl(settings),
    feedUrl: feedUrl(settings),
    appCommit: sourceRevision(),
    builtAt: new Date().toISOString(),
  };
  mkdirSync(join(installPath, PAGES_FOLDER), { recursive: true });
  writeFileSync(join(installPath, PAGES_FOLDER, IDENTITY_FILE), `${JSON.stringify(identity, null, 2)}\n`);
}
