import { join } from "node:path";

export interface ShellOptions {
  /** What `buildForBrowser` filled. */
  installPath: string;
  /** This device's own disk: its data folder, its downloads and the key that protects its secrets. */
  deviceFolder: string;
  hostname: string;
  apiUrl: string;
  /** A development server to take the pages from, in place of the built ones. */
  sourcesUrl?: string;
}

/** What the host's process tells its parent once the window can be opened. */
export interface ShellAddresses {
  origin: string;
  /** Opens the window. It carries the launch's secret; a page reached any other way has no bridge. */
  openUrl: string;
  dataFolder: string;
}

export function downloadsFolderOf(deviceFolder: string): string {
  return join(deviceFolder, "downloads");
}
