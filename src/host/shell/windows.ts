import type { InstalledPrinter, PdfPageSize } from "#src/bridge/records.ts";

interface WindowSize {
  width: number;
  height: number;
}

/**
 * Besides these, the application's window is always sandboxed, has the bridge and no host runtime, no
 * pinch zoom, timers that keep their pace when it is covered, and sounds that need no gesture.
 */
export interface WindowOptions extends WindowSize {
  minWidth: number;
  minHeight: number;
  backgroundColor: string;
  title: string;
  icon: string;
  devTools: boolean;
}

export interface WindowEvents {
  consoleMessage(line: { level: string; message: string; source: string; lineNumber: number }): void;
  pageCrashed(reason: string): void;
  loadFailed(failure: { url: string; description: string; code: number }): void;
  bridgeLayerFailed(path: string, error: Error): void;
  documentReady(url: string): void;
  loaded(url: string): void;
  /** The main frame sets out for another document. It may be reported before `mayNavigate` is asked. */
  leavingDocument(url: string): void;
  mayNavigate(url: string): boolean;
  /** The new window itself is always refused. */
  newWindowRequested(url: string): void;
  swallowsKey(press: { key: string; withControl: boolean }): boolean;
  zoomChanged(): void;
  closed(): void;
}

export interface ShellWindow {
  load(url: string): void;
  isDestroyed(): boolean;
  isMinimized(): boolean;
  restore(): void;
  focus(): void;
  resetZoom(): void;
  /** An inserted sheet is not subject to the page's content security policy. */
  insertCss(css: string): Promise<void>;
  listPrinters(): Promise<InstalledPrinter[]>;
  runScript(script: string): Promise<unknown>;
  capturePng(): Promise<Uint8Array>;
}

export interface PdfRenderer {
  /** A hidden window without scripts or bridge, which opens no other window and follows no link. */
  openWindow(size: WindowSize): PdfWindow;
}

interface PdfWindow {
  /** Loads the document and prints it with its backgrounds. */
  print(url: string, pageSize: PdfPageSize): Promise<Uint8Array>;
  destroy(): void;
}
