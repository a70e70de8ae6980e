import { existsSync } from "node:fs";
import { join } from "node:path";
import type { Configuration } from "electron-builder";
import { PROJECT_ROOT } from "../project.ts";
import { type BuildSettings, feedUrl } from "./settings.ts";

const ENGINE = "node_modules/better-sqlite3-multiple-ciphers";

/** The print helper is a separate program. Without it in this folder the host prints through PowerShell. */
const HELPER_FOLDER = "build/bin";

/** One installer for each channel; two channels can be installed side by side. */
export function installerConfig(settings: BuildSettings): Configuration {
  const { channel, productName, appId } = settings.identity;
  const name = `tolmar-${channel}`;
  return {
    appId,
    productName,
    // The installation's folder and the updater's cache are named after the package.
    extraMetadata: { name, productName },
    artifactName: `${name}-\${version}.\${ext}`,
    directories: { output: `release/${channel}`, buildResources: "build" },
    files: [
      "dist/**",
      `!dist/${HELPER_FOLDER}/**`,
      `!${ENGINE}/{deps,src}/**`,
      `!${ENGINE}/prebuilds/{darwin,linux}*`,
      "!node_modules/node-addon-api/**",
    ],
    // The engine ships a binary that suits any Electron, but Windows can't load one from inside an archive.
    npmRebuild: false,
    asarUnpack: [`${ENGINE}/prebuilds/**`],
    extraResources: existsSync(join(PROJECT_ROOT, HELPER_FOLDER)) ? [{ from: HELPER_FOLDER, to: "bin" }] : [],
    win: {
      target: [{ target: "nsis", arch: "x64" }],
      icon: "build/icon.png",
      verifyUpdateCodeSignature: true,
    },
    // Installed for the user, so that an update needs no administrator. The data folder outlives an uninstall.
    nsis: {
      oneClick: true,
      perMachine: false,
      deleteAppDataOnUninstall: false,
      installerLanguages: ["es_ES"],
    },
    publish: { provider: "generic", url: feedUrl(settings) },
  };
}
