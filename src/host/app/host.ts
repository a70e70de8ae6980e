/*
 * Builds the one record that the startup code passes around, and reads it for the rest of the
 * host. createHost settles the paths, the build identity and the development flag from the shell's
 * facts, and leaves the window, database, secure store and updater null for later steps to fill
 * in. The readers differ in how they meet a null: db, secure and requireWindow throw, while
 * liveWindow hands it on to callers that can do without a window.
 */
import { join, resolve } from "node:path";
import { type BuildIdentity, PAGES_FOLDER, readBuildMeta } from "../buildIdentity.ts";
import type { DesktopDatabase } from "../database/desktopDatabase.ts";
import type { PolicyOrigins } from "../pages/contentSecurityPolicy.ts";
import { findPrintPrograms, type PrintPrograms } from "../printing/printHelper.ts";
import type { DesktopSecureStore } from "../secrets/secureStore.ts";
import type { DesktopShell } from "../shell/desktopShell.ts";
import type { ShellWindow } from "../shell/windows.ts";
import type { AutoUpdater } from "../updates/autoUpdater.ts";

export interface HostSettings {
  policyOrigins: PolicyOrigins;
  env: NodeJS.ProcessEnv;
}

/** Everything that the host owns for the life of the process. */
export interface Host {
  readonly shell: DesktopShell;
  readonly build: BuildIdentity;
  readonly isDev: boolean;
  /** The environment of a development build; empty in an installed one, which obeys no variable. */
  readonly devEnv: NodeJS.ProcessEnv;
  readonly policyOrigins: PolicyOrigins;
  readonly pagesFolder: string;
  readonly dataFolder: string;
  readonly printPrograms: PrintPrograms;
  /**
   * Null until a startup step sets it, and null again once the window has closed; database follows
   * the same pattern.
   */
  mainWindow: ShellWindow | null;
  database: DesktopDatabase | null;
  secureStore: DesktopSecureStore | null;
  updater: AutoUpdater | null;
  /**
   * The menu shows this version but doesn't watch it, so buildMenu has to run after a change.
   */
  updateReadyVersion: string | null;
}

export function createHost(shell: DesktopShell, settings: HostSettings): Host {
  const isDev = !shell.facts.installed;
  const devEnv = isDev ? settings.env : {};
  const pagesFolder = join(shell.facts.installPath, PAGES_FOLDER);
  const build = readBuildMeta(pagesFolder);
  // Named after the product, so that two channels on one computer share neither data nor instance lock.
  const dataFolder = resolve(devEnv.TOLMAR_USER_DATA_DIR || join(shell.facts.appDataPath, build.productName));
  return {
    shell,
    build,
    isDev,
    devEnv,
    policyOrigins: settings.policyOrigins,
    pagesFolder,
    dataFolder,
    printPrograms: findPrintPrograms(shell.facts),
    mainWindow: null,
    database: null,
    secureStore: null,
    updater: null,
    updateReadyVersion: null,
  };
}

export function db({ database }: Host): DesktopDatabase {
  if (!database) throw new Error("La base local no esta abierta.");
  return database;
}

export function secure({ secureStore }: Host): DesktopSecureStore {
  if (!secureStore) throw new Error("El almacen seguro no esta inicializado.");
  return secureStore;
}

/**
 * The closed event is what clears mainWindow, so a destroyed window may still be referenced here;
 * it counts as none.
 */
export function liveWindow({ mainWindow }: Host): ShellWindow | null {
  return mainWindow && !mainWindow.isDestroyed() ? mainWindow : null;
}

export function requireWindow(host: Host): ShellWindow {
  const window = liveWindow(host);
  if (!window) throw new Error("No hay ventana principal.");
  return window;
}

export function homeUrl({ shell }: Host): string {
  return `${shell.pages.origin}/`;
}

export function isAppUrl(host: Host, url: string | undefined): boolean {
  return url?.startsWith(homeUrl(host)) ?? false;
}
