/*
 * Prints documents to PDF in hidden windows that share one partition, apart from the application's
 * session. The partition's network and permission rules are set before the renderer is returned,
 * so no window opens without them.
 */
import { BrowserWindow, session, type WebPreferences } from "electron";
import type { PdfRenderer } from "../windows.ts";

const LOCKED_DOWN: WebPreferences = {
  contextIsolation: true,
  nodeIntegration: false,
  sandbox: true,
  javascript: false,
  webviewTag: false,
  devTools: false,
  plugins: false,
  spellcheck: false,
};

export function createPdfRenderer(partition: string, isAllowed: (url: string) => boolean): PdfRenderer {
  blockPdfNetwork(partition, isAllowed);
  return {
    openWindow(size) {
      const window = new BrowserWindow({
        ...size,
        show: false,
        webPreferences: { ...LOCKED_DOWN, partition },
      });
      const contents = window.webContents;
      contents.setWindowOpenHandler(() => ({ action: "deny" }));
      // `print` isn't affected, because `loadURL` doesn't raise this event.
      contents.on("will-navigate", (event) => event.preventDefault());
      // This one is raised for embedded frames too, which may go where `isAllowed` agrees.
      contents.on("will-frame-navigate", (event) => {
        if (!isAllowed(event.url)) event.preventDefault();
      });
      return {
        async print(url, pageSize) {
          // Resolves when the page has finished loading and rejects when it fails, so a failed
          // load never yields a PDF.
          await window.loadURL(url);
          return contents.printToPDF({ pageSize, printBackground: true });
        },
        destroy() {
          if (!window.isDestroyed()) window.destroy();
        },
      };
    },
  };
}

function blockPdfNetwork(partition: string, isAllowed: (url: string) => boolean): void {
  // A name without the prefix "persist:" keeps the partition in memory.
  const pdfSession = session.fromPartition(partition);
  // The document itself passes through here as well: a `url` given to `print` that `isAllowed`
  // refuses doesn't load.
  pdfSession.webRequest.onBeforeRequest(({ url }, decide) => decide({ cancel: !isAllowed(url) }));
  pdfSession.setPermissionRequestHandler((_contents, _permission, decide) => decide(false));
  // Pages can query a permission without requesting it; that takes a handler of its own.
  pdfSession.setPermissionCheckHandler(() => false);
}
