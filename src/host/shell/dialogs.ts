import type { ShellWindow } from "./windows.ts";

export interface MessageBox {
  type: "info" | "question" | "warning" | "error";
  title?: string;
  message: string;
  detail?: string;
  buttons?: string[];
  defaultId?: number;
  cancelId?: number;
  /** Plain buttons in place of Windows' command links. */
  noLink?: boolean;
}

export interface SaveDialog {
  title: string;
  defaultPath: string;
  filters: { name: string; extensions: string[] }[];
}

export interface ShellDialogs {
  /** Gives the index of the chosen button. */
  showMessage(parent: ShellWindow | null, box: MessageBox): Promise<number>;
  /** As `showMessage`, but the whole host waits. */
  showMessageBlocking(box: MessageBox): number;
  /** The one box that can be shown before the shell is ready. */
  showErrorBlocking(title: string, text: string): void;
  /** Gives the chosen path, or null when the person cancelled. */
  chooseSavePath(parent: ShellWindow, dialog: SaveDialog): Promise<string | null>;
  /** Shows nothing on a system without notifications. */
  notify(title: string, body: string): void;
}

type MenuRole = "reload" | "forceReload" | "togglefullscreen" | "toggleDevTools" | "quit";

export type MenuItem =
  | { type: "separator" }
  | { label: string; role: MenuRole; accelerator?: string }
  | { label: string; click: () => void };

export interface ShellMenu {
  label: string;
  submenu: MenuItem[];
}
