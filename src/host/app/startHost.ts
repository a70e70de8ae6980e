/*
 * Does what can't wait for the shell to be ready: registers the pages' origin, builds the host and
 * claims the data folder for this process. Only a successful claim attaches the lifecycle
 * listeners, through which the rest of the start, the second starts and the closing run; otherwise
 * the process quits without opening any data.
 */
import type { DesktopShell } from "../shell/desktopShell.ts";
import { createHost, type Host, type HostSettings, liveWindow } from "./host.ts";
import { reportStartupFailure } from "./openDataFolder.ts";
import { runReadySequence } from "./readySequence.ts";

/** What happens at load, before the shell is ready. */
export function startHost(shell: DesktopShell, settings: HostSettings): void {
  const { lifecycle, pages } = shell;
  pages.registerOrigin();
  const host = createHost(shell, settings);

  if (!claimDataFolder(host)) {
    lifecycle.quit();
    return;
  }
  pages.refuseEmbeddedViews();
  lifecycle.listen({
    secondStart: () => bringToFront(host),
    ready: () => runReadySequence(host),
    allWindowsClosed: () => lifecycle.quit(),
    beforeQuit: () => closeDatabase(host),
  });
}

/** False when another process runs on the folder or, after telling the person, when it can't be had. */
function claimDataFolder(host: Host): boolean {
  const { lifecycle } = host.shell;
  try {
    lifecycle.identify({ ...host.build, dataFolder: host.dataFolder });
    return lifecycle.requestInstanceLock();
  } catch (error) {
    reportStartupFailure(host, error);
    return false;
  }
}

function bringToFront(host: Host): void {
  const window = liveWindow(host);
  if (window?.isMinimized()) window.restore();
  window?.focus();
}

function closeDatabase(host: Host): void {
  try {
    host.database?.close();
  } catch (error) {
    console.error("[tolmar] error cerrando la base:", error);
  }
  // Runs even after a failed close, so that later requests get the plain error of db() instead of
  // a half-closed database.
  host.database = null;
}
