/*
 * Prepares what the browser shell serves, either as built pages or from live sources. Both ways
 * use the same settings, whose API address is a placeholder, and both put the bridge script in
 * `installPath`. With live sources, Vite serves the pages and a second server carries its reload
 * socket.
 */
import { once } from "node:events";
import { Server } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { build, createServer, type InlineConfig } from "vite";
import { PRODUCTION_IDENTITY } from "#src/host/buildIdentity.ts";
import { buildPages, pageConfig, writeIdentityFile } from "../../scripts/build/pages.ts";
import type { BuildSettings } from "../../scripts/build/settings.ts";
import { PROJECT_ROOT } from "../../scripts/project.ts";
import { API_PLACEHOLDER, BRIDGE_SCRIPT_FILE } from "./browserBuild.ts";

const SETTINGS: BuildSettings = {
  identity: { channel: "dev", productName: "Tolmar Dev", appId: `${PRODUCTION_IDENTITY.appId}.dev` },
  variant: "development",
  apiUrl: API_PLACEHOLDER,
  websiteUrl: "https://tolmar.example",
  policyOrigins: { media: API_PLACEHOLDER, apis: [API_PLACEHOLDER] },
};

/** Fills `installPath` with all that the browser shell serves. */
export async function buildForBrowser(installPath: string, extra: InlineConfig = {}): Promise<void> {
  await buildPages(installPath, SETTINGS, extra);
  await buildBridgeScript(installPath);
}

/** In place of a build: serves the pages from their sources, with hot reload, and gives the address. */
export async function serveSources(installPath: string): Promise<string> {
  // The pages arrive through the shell, which accepts no socket but the bridge's.
  const reloads = new Server();
  await once(reloads.listen(0, "127.0.0.1"), "listening");
  // `clientPort` sends the page's reload client straight to this server, rather than to the port
  // the page came from.
  const ws = { server: reloads, clientPort: (reloads.address() as AddressInfo).port };
  const server = await createServer({ ...pageConfig(SETTINGS), server: { host: "127.0.0.1", ws } });
  await server.listen();
  writeIdentityFile(installPath, SETTINGS);
  await buildBridgeScript(installPath);
  // Vite fills in `resolvedUrls` once it listens, so this can't be read earlier.
  const [url] = server.resolvedUrls?.local ?? [];
  if (!url) throw new Error("The development server has no address.");
  return url;
}

async function buildBridgeScript(installPath: string): Promise<void> {
  const entry = join(import.meta.dirname, "pageBridge.ts");
  // One self-contained classic script, so it can run before the page's modules. `emptyOutDir` is
  // off because the folder already holds other files that must stay.
  await build({
    root: PROJECT_ROOT,
    configFile: false,
    publicDir: false,
    logLevel: "warn",
    build: {
      outDir: installPath,
      emptyOutDir: false,
      lib: { entry, name: "bridge", formats: ["iife"], fileName: () => BRIDGE_SCRIPT_FILE },
    },
  });
}
