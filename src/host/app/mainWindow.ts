/*
 * Creates the main window and decides how it answers its events. Three helpers each give a part of
 * the handlers, and createWindow spreads them into one object beside its own loaded and closed.
 * The handlers look up the window and the database on the host when an event comes, so one that
 * arrives after either is gone does nothing to it.
 */
import { join } from "node:path";
import { logFailedRollback } from "../database/desktopDatabase.ts";
import { TOUCH_CSS } from "../pages/touchCss.ts";
import type { WindowEvents, WindowOptions } from "../shell/windows.ts";
import { type Host, homeUrl, isAppUrl, liveWindow } from "./host.ts";

/**
 * Matched against the event's key, so the shifted "+" and "_" need entries of their own beside "="
 * and "-".
 */
const ZOOM_KEYS = new Set(["=", "+", "-", "_", "0", "Add", "Subtract", "Zoom"]);

export function createWindow(host: Host, onFirstLoad: () => void): void {
  // A suspension would cut the sync and the arrival of orders.
  const allowSuspension = host.shell.blockSuspension();
  let hasLoaded = false;

  host.mainWindow = host.shell.createWindow(windowOptions(host), {
    ...pageLogging(host),
    ...navigationRules(host),
    ...touchRules(host),
    loaded(url) {
      console.log(`[tolmar] pagina cargada: ${url}`);
      // The event comes again on a reload, and the first-load work must not be repeated.
      if (!hasLoaded) onFirstLoad();
      hasLoaded = true;
    },
    closed() {
      host.mainWindow = null;
      // Undoes blockSuspension; without this call the computer would be kept awake with no window
      // open.
      allowSuspension();
    },
  });
  host.mainWindow.load(homeUrl(host));
}

function windowOptions({ build, shell, isDev }: Host): WindowOptions {
  return {
    width: 1366,
    height: 860,
    minWidth: 900,
    minHeight: 600,
    backgroundColor: "#0B0B0B",
    title: build.productName,
    icon: join(shell.facts.installPath, "build", "icon.png"),
    devTools: isDev,
  };
}

function pageLogging(host: Host) {
  return {
    consoleMessage({ level, message, source, lineNumber }) {
      const file = isAppUrl(host, source) ? source.slice(homeUrl(host).length) : source;
      console.log(`[renderer:${level}] ${message}${source ? ` (${file}:${lineNumber})` : ""}`);
    },
    pageCrashed: (reason) => console.error(`[renderer] proceso caido: ${reason}`),
    loadFailed: ({ url, description, code }) =>
      console.error(`[renderer] fallo carga ${url}: ${description} (${code})`),
    bridgeLayerFailed: (path, error) =>
      console.error(`[renderer] error del puente ${path}: ${error.message}`),
  } satisfies Partial<WindowEvents>;
}

function navigationRules(host: Host) {
  function openOutside(url: string): void {
    // Links with any other scheme, http and file included, are dropped without a message.
    if (url.startsWith("https://")) host.shell.openInBrowser(url);
  }
  return {
    leavingDocument(url) {
      // A navigation anywhere else is about to be cancelled: the page lives on, and so does its transaction.
      if (isAppUrl(host, url)) host.database?.abort("navegacion de la ventana").catch(logFailedRollback);
    },
    // False cancels the navigation in the window; an https address then opens in the browser
    // instead.
    mayNavigate(url) {
      if (isAppUrl(host, url)) return true;
      openOutside(url);
      return false;
    },
    newWindowRequested: openOutside,
  } satisfies Partial<WindowEvents>;
}

function touchRules(host: Host) {
  return {
    documentReady(url) {
      if (!isAppUrl(host, url)) return;
      liveWindow(host)
        ?.insertCss(TOUCH_CSS)
        .catch((error) => console.error("[tolmar] no se pudo insertar el CSS tactil:", error));
    },
    // Development builds keep their zoom. Without Ctrl the same keys are ordinary typing and must
    // reach the page.
    swallowsKey: ({ key, withControl }) => !host.isDev && withControl && ZOOM_KEYS.has(key),
    // Puts back a zoom that came about without one of the swallowed keys.
    zoomChanged() {
      if (!host.isDev) liveWindow(host)?.resetZoom();
    },
  } satisfies Partial<WindowEvents>;
}
