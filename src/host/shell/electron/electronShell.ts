/*
 * Puts together the Electron side of `DesktopShell` from the neighbouring adapters and a few
 * direct calls. The facts are read once, when the shell is created; the functions reach Electron
 * only when called. The lifecycle depends on order: `identify` has to come before the instance
 * lock is requested and before Electron is ready, since it moves the folder that both use.
 */
import { mkdirSync } from "node:fs";
import { hostname } from "node:os";
import { dirname, join } from "node:path";
import { app, Menu, powerSaveBlocker, safeStorage, shell } from "electron";
import type { DesktopShell, ShellLifecycle } from "../desktopShell.ts";
import { createAppWindow } from "./appWindow.ts";
import { electronDialogs } from "./dialogs.ts";
import { electronPages } from "./pages.ts";
import { createPdfRenderer } from "./pdfRenderer.ts";
import { createUpdateClient } from "./updateClient.ts";

/** `codeFolder` holds the bundled host and its preload. */
export function createElectronShell(codeFolder: string): DesktopShell {
  return {
    facts: {
      installed: app.isPackaged,
      appVersion: app.getVersion(),
      shellVersion: process.versions.electron,
      webEngineVersion: process.versions.chrome,
      hostname: hostname(),
      installPath: dirname(codeFolder),
      resourcesPath: process.resourcesPath,
      appDataPath: app.getPath("appData"),
    },
    lifecycle,
    pages: electronPages,
    dialogs: electronDialogs,
    // The synchronous calls, because the database opens synchronously, before anything else may run.
    cipher: {
      // `DesktopSecureStore` asks this before it encrypts, and refuses to store a value when the
      // answer is false.
      isAvailable: () => safeStorage.isEncryptionAvailable(),
      encrypt: (text) => safeStorage.encryptString(text),
      // `decryptString` accepts only a `Buffer`, so plain bytes are copied into one.
      decrypt: (bytes) => safeStorage.decryptString(Buffer.from(bytes)),
    },
    createWindow: (options, events) => createAppWindow(options, events, join(codeFolder, "preload.cjs")),
    createPdfRenderer,
    createUpdateClient,
    setMenu: (menus) => Menu.setApplicationMenu(Menu.buildFromTemplate(menus)),
    blockSuspension() {
      const id = powerSaveBlocker.start("prevent-app-suspension");
      // The check makes a second call harmless: the blocker with this id has stopped by then.
      return () => powerSaveBlocker.isStarted(id) && powerSaveBlocker.stop(id);
    },
    // The caller gets no promise to wait for, so a refusal ends in the console and not as an
    // unhandled rejection.
    openInBrowser: (url) => shell.openExternal(url).catch(console.error),
    openFolder: (path) => shell.openPath(path),
    userFolder: (kind) => app.getPath(kind),
  };
}

const lifecycle: ShellLifecycle = {
  identify({ productName, appId, dataFolder }) {
    app.setName(productName);
    if (process.platform === "win32") app.setAppUserModelId(appId);
    // Electron refuses a folder that doesn't exist. The instance lock and the key behind `safeStorage` lie in it.
    mkdirSync(dataFolder, { recursive: true });
    app.setPath("userData", dataFolder);
    app.setPath("sessionData", dataFolder);
  },
  // Asked before `identify`, this would take the lock of the default folder, and two starts on the
  // same data folder could miss each other.
  requestInstanceLock: () => app.requestSingleInstanceLock(),
  listen(events) {
    app.on("second-instance", events.secondStart);
    app.on("window-all-closed", events.allWindowsClosed);
    app.on("before-quit", events.beforeQuit);
    // Unlike a listener for `ready`, this promise also answers when Electron was ready before
    // `listen` was called.
    app.whenReady().then(events.ready);
  },
  quit: () => app.quit(),
};
