// `npm run dist`: the Windows installer of one channel, with the files of its update feed.
import { build, Platform } from "electron-builder";
import { buildDesktop } from "./build/desktop.ts";
import { installerConfig } from "./build/installer.ts";
import { feedUrl, releaseSettings, unsetAddressVariables } from "./build/settings.ts";
import { PROJECT_ROOT } from "./project.ts";

/**
 * Checked before the settings are read, because releaseSettings would quietly fill in the defaults
 * and the installer would carry them.
 */
const unset = unsetAddressVariables();
if (unset.length > 0) {
  console.error(`An installer needs its real addresses: set ${unset.join(", ")}.`);
  process.exit(1);
}

const settings = releaseSettings();
// The installer packs what lies in dist/, so this has to finish first.
await buildDesktop(settings);
await build({
  projectDir: PROJECT_ROOT,
  targets: Platform.WINDOWS.createTarget(),
  config: installerConfig(settings),
  publish: "never",
});
// latest.yml tells installed copies which file to fetch; uploaded early, it would point to an
// installer that isn't there yet.
console.log(
  `To release it, upload release/${settings.identity.channel}/ to ${feedUrl(settings)}, latest.yml last.`,
);
