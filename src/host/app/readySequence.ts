/*
 * Brings the application up once the shell is ready. openDataFolder comes first and decides
 * whether there is anything to start; then come the pages, the bridge, the menu and the window
 * that uses them all. Diagnostics or updates start last, depending on the build. The steps hand
 * results on through the host, which openDataFolder and createWindow fill in.
 */
import { join } from "node:path";
import { registerIpc } from "../bridge/registerIpc.ts";
import { installApiCorsShim } from "../development/apiCorsShim.ts";
import { scheduleDiagnostics } from "../development/diagnostics.ts";
import { UNENCRYPTED_SESSION_NOTICE } from "../encryption/startupError.ts";
import { serveAppFile } from "../pages/pageServer.ts";
import { listPrinters } from "../printing/windowsQueue.ts";
import { startAutoUpdater } from "../updates/autoUpdater.ts";
import { RESTART_LABEL } from "../updates/restartToUpdate.ts";
import { type Host, isAppUrl, requireWindow } from "./host.ts";
import { createWindow } from "./mainWindow.ts";
import { buildMenu } from "./menu.ts";
import { openDataFolder } from "./openDataFolder.ts";

/** The window comes after the pages and the bridge, and none of them exists without an open database. */
export function runReadySequence(host: Host): void {
  const { shell } = host;
  const database = openDataFolder(host);
  if (!database) {
    // openDataFolder has already dealt with the failure, so there is nothing more to show.
    shell.lifecycle.quit();
    return;
  }

  const site = { root: host.pagesFolder, origin: shell.pages.origin, policyOrigins: host.policyOrigins };
  shell.pages.serve((url) => serveAppFile(url, site));
  if (host.isDev) installApiCorsShim(shell.pages, host.pagesFolder);
  // The camera, for pairing by QR, is the only permission that the pages need.
  shell.pages.setPermissionRule((permission, pageUrl) => permission === "media" && isAppUrl(host, pageUrl));
  registerIpc(host);
  buildMenu(host);
  // The printers are asked for through the window, so the inventory waits for the first load.
  createWindow(host, () => logPrinterInventory(host));

  if (!database.encrypted) shell.dialogs.notify(host.build.productName, UNENCRYPTED_SESSION_NOTICE);
  if (host.isDev) scheduleDiagnostics(host);
  else startUpdates(host);
}

function startUpdates(host: Host): void {
  const { shell } = host;
  host.updater = startAutoUpdater(shell.createUpdateClient(), join(host.dataFolder, "logs"), (version) => {
    // Set before buildMenu, which reads it to add the restart item that the notice mentions.
    host.updateReadyVersion = version;
    buildMenu(host);
    shell.dialogs.notify(
      host.build.productName,
      `La version ${version} esta lista. Se instalara al cerrar la app, o elige "${RESTART_LABEL}" en el menu Tolmar.`,
    );
  });
}

/**
 * Nobody awaits this, so it has to catch its own failures. requireWindow is inside the try because
 * it throws if the window has closed.
 */
async function logPrinterInventory(host: Host): Promise<void> {
  try {
    const names = (await listPrinters(requireWindow(host))).map(({ name }) => name);
    console.log(`[tolmar] impresoras (${names.length}): ${names.join(" | ")}`);
  } catch (error) {
    console.error("[tolmar] no se pudo listar impresoras:", error);
  }
}
