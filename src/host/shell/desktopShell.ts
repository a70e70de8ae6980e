import type { BridgeChannel, BridgeEnvelope } from "#src/bridge/channels.ts";
import type { KeyCipher } from "../secrets/keyCipher.ts";
import type { ShellDialogs, ShellMenu } from "./dialogs.ts";
import type { UpdateClient } from "./updateClient.ts";
import type { PdfRenderer, ShellWindow, WindowEvents, WindowOptions } from "./windows.ts";

/**
 * What the host needs of a desktop. Every decision (what is allowed, in what order, with which text) is
 * the host's; an adapter only translates.
 */
export interface DesktopShell {
  facts: ShellFacts;
  lifecycle: ShellLifecycle;
  pages: ShellPages;
  dialogs: ShellDialogs;
  cipher: KeyCipher;
  createWindow(options: WindowOptions, events: WindowEvents): ShellWindow;
  /** A partition held in memory, with no permissions, that may load only what `isAllowed` accepts. */
  createPdfRenderer(partition: string, isAllowed: (url: string) => boolean): PdfRenderer;
  createUpdateClient(): UpdateClient;
  /** Replaces the whole menu bar. */
  setMenu(menus: ShellMenu[]): void;
  /** Keeps the system from suspending the application, until the returned function is called. */
  blockSuspension(): () => void;
  openInBrowser(url: string): void;
  openFolder(path: string): void;
  /** Fails when the system can't give that folder. */
  userFolder(kind: "documents" | "downloads" | "home"): string;
}

interface ShellFacts {
  /** False in a development build. */
  installed: boolean;
  appVersion: string;
  shellVersion: string;
  webEngineVersion: string;
  hostname: string;
  /** The folder above the host's own code; it holds `app-dist` and `build`. */
  installPath: string;
  /** Where an installed build keeps the programs that come with it. */
  resourcesPath: string;
  /** The per-user application-data folder. */
  appDataPath: string;
}

export interface ShellLifecycle {
  /** Fails when the shell needs the data folder at once and can't create it. */
  identify(identity: { productName: string; appId: string; dataFolder: string }): void;
  /** False when another process already runs on the same data folder. */
  requestInstanceLock(): boolean;
  listen(events: LifecycleEvents): void;
  quit(): void;
}

export interface LifecycleEvents {
  ready(): void;
  secondStart(): void;
  allWindowsClosed(): void;
  beforeQuit(): void;
}

export interface ShellPages {
  /** The origin of the application's pages, without a final slash. */
  origin: string;
  /** Makes the origin usable for pages. Only possible before the shell is ready. */
  registerOrigin(): void;
  serve(respond: (url: string) => Promise<Response>): void;
  /** Keeps every page, present and future, from embedding another one. */
  refuseEmbeddedViews(): void;
  setPermissionRule(isGranted: (permission: string, pageUrl: string) => boolean): void;
  rewriteHeaders(urlPattern: string, rewriter: HeaderRewriter): void;
  handle(channel: BridgeChannel, respond: BridgeResponder): void;
}

export type BridgeResponder = (sender: BridgeSender, args: unknown[]) => Promise<BridgeEnvelope>;

export interface BridgeSender {
  /** The window whose own page sent the request, or null for any other page. */
  window: ShellWindow | null;
  isMainFrame: boolean;
  frameUrl: string | undefined;
}

export interface HeaderRewriter {
  request(headers: Record<string, string>): Record<string, string>;
  response(
    method: string,
    headers: Record<string, string[]>,
  ): { responseHeaders: Record<string, string[]>; statusLine?: string };
}
