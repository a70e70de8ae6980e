/*
 * Asks the person where to save, then writes the bytes there. The suggested folder and the file
 * type filter come from helpers that cope with a missing folder and an unknown extension.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { SaveFileResult } from "#src/bridge/records.ts";
import type { DesktopShell } from "../shell/desktopShell.ts";
import type { SaveDialog } from "../shell/dialogs.ts";
import type { ShellWindow } from "../shell/windows.ts";
import {
  assertSavedPathAllowed,
  extensionOf,
  SAVE_EXTENSIONS,
  type SaveFileInput,
} from "../validation/files.ts";

/** Only the path that the person chose is ever written. */
export async function saveFile(
  shell: DesktopShell,
  window: ShellWindow,
  { fileName, bytes }: SaveFileInput,
): Promise<SaveFileResult> {
  const path = await shell.dialogs.chooseSavePath(window, {
    title: "Guardar como",
    defaultPath: join(defaultFolder(shell), fileName),
    filters: saveDialogFilters(fileName),
  });
  // A cancelled dialog is a normal answer, not an error.
  if (!path) return { saved: false };
  // Checked after the dialog, because the person can change the suggested name and its extension
  // there.
  await writeFile(assertSavedPathAllowed(path), bytes);
  return { saved: true, path };
}

function saveDialogFilters(fileName: string): SaveDialog["filters"] {
  const extension = extensionOf(fileName);
  const label = SAVE_EXTENSIONS.get(extension);
  // The extension carries its dot but the dialog wants it without: ".pdf" becomes "pdf". An
  // extension with no label gives no filter.
  return label ? [{ name: label, extensions: [extension.slice(1)] }] : [];
}

function defaultFolder(shell: DesktopShell): string {
  for (const kind of ["documents", "downloads"] as const) {
    try {
      return shell.userFolder(kind);
    } catch {
      // A redirected profile may lack this folder; the next one serves as well.
    }
  }
  // Outside the `try`, so when this last choice fails too, the error reaches the caller.
  return shell.userFolder("home");
}
