/*
 * Opens the application's window in Electron and passes its events on to the host as
 * `WindowEvents`. `createAppWindow` makes the native window, subscribes the three relays to its
 * contents and hands back a `ShellWindow` whose methods work on that native window. Two weak maps
 * link the pair, so that a request's sender can be traced to its window and a dialog can find its
 * native parent. Where Electron waits for a verdict, on a navigation or a key, the handler in
 * `events` gives it before the listener returns.
 */
import { BrowserWindow, type WebContents } from "electron";
import type { ShellWindow, WindowEvents, WindowOptions } from "../windows.ts";

/**
 * Weak keys let an entry go together with its window, so closing needs no clean-up here.
 */
const shellWindows = new WeakMap<WebContents, ShellWindow>();
const nativeWindows = new WeakMap<ShellWindow, BrowserWindow>();

/**
 * Null for contents that `createAppWindow` didn't make, such as those of a PDF window.
 */
export const shellWindowOf = (contents: WebContents) => shellWindows.get(contents) ?? null;
export const nativeWindowOf = (window: ShellWindow | null) => (window && nativeWindows.get(window)) ?? null;

export function createAppWindow(options: WindowOptions, events: WindowEvents, preload: string): ShellWindow {
  // Electron takes `devTools` among the web preferences, the rest at the top level.
  const { devTools, ...frame } = options;
  const native = new BrowserWindow({
    ...frame,
    webPreferences: {
      preload,
      devTools,
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      webviewTag: false,
      backgroundThrottling: false,
      autoplayPolicy: "no-user-gesture-required",
    },
  });
  const contents = native.webContents;
  // Handed over without its object, so `closed` must not rely on `this`; the same goes for
  // `zoomChanged`.
  native.on("closed", events.closed);
  relayPageEvents(contents, events);
  relayNavigation(contents, events);
  relayZoom(contents, events);

  const window: ShellWindow = {
    // A failed load is reported through `loadFailed`.
    load: (url) => native.loadURL(url).catch(() => {}),
    isDestroyed: () => native.isDestroyed(),
    isMinimized: () => native.isMinimized(),
    restore: () => native.restore(),
    focus: () => native.focus(),
    resetZoom: () => contents.setZoomLevel(0),
    async insertCss(css) {
      await contents.insertCSS(css);
    },
    listPrinters: () => contents.getPrintersAsync(),
    runScript: (script) => contents.executeJavaScript(script),
    capturePng: async () => (await contents.capturePage()).toPNG(),
  };
  // Nothing is loaded before the caller has the window, so no page can send a request while the
  // maps lack it.
  shellWindows.set(contents, window);
  nativeWindows.set(window, native);
  return window;
}

function relayPageEvents(contents: WebContents, events: WindowEvents): void {
  contents.on("console-message", ({ level, message, sourceId, lineNumber }) =>
    events.consoleMessage({ level, message, source: sourceId, lineNumber }),
  );
  contents.on("render-process-gone", (_event, { reason }) => events.pageCrashed(reason));
  contents.on("did-fail-load", (_event, code, description, url) =>
    events.loadFailed({ url, description, code }),
  );
  contents.on("preload-error", (_event, path, error) => events.bridgeLayerFailed(path, error));
  contents.on("dom-ready", () => events.documentReady(contents.getURL()));
  contents.on("did-finish-load", () => events.loaded(contents.getURL()));
}

function relayNavigation(contents: WebContents, events: WindowEvents): void {
  contents.on("did-start-navigation", ({ url, isMainFrame, isSameDocument }) => {
    // A jump to an anchor or a `pushState` keeps the document alive, so it doesn't count as
    // leaving.
    if (isMainFrame && !isSameDocument) events.leavingDocument(url);
  });
  // The old page runs until the new one is committed, and may have opened a transaction meanwhile.
  contents.on("did-navigate", (_event, url) => events.leavingDocument(url));
  // Raised for navigation that the page begins, not for `loadURL`, so the host's own `load` is
  // never put to `mayNavigate`.
  contents.on("will-navigate", (event) => {
    if (!events.mayNavigate(event.url)) event.preventDefault();
  });
  contents.setWindowOpenHandler(({ url }) => {
    events.newWindowRequested(url);
    return { action: "deny" };
  });
}

function relayZoom(contents: WebContents, events: WindowEvents): void {
  // The limits belong to the page's process, which a load may replace.
  contents.on("dom-ready", () => contents.setVisualZoomLevelLimits(1, 1).catch(console.error));
  contents.on("zoom-changed", events.zoomChanged);
  contents.on("before-input-event", (event, { type, key, control, meta }) => {
    // Preventing the key here keeps it from the page and from the menu's shortcuts alike. The Meta
    // key counts as Control.
    if (type === "keyDown" && events.swallowsKey({ key, withControl: control || meta }))
      event.preventDefault();
  });
}
