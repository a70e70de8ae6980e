/*
 * Gives the host its dialogs without a desktop: messages are printed, and an answer is read from
 * standard input. Both message functions end in `ask`, which blocks the process until a line
 * comes, even behind the async one.
 */
import { mkdirSync, readSync } from "node:fs";
import { basename, join } from "node:path";
import type { MessageBox, ShellDialogs } from "#src/host/shell/dialogs.ts";

/** Questions are asked on the terminal, and Save-as always chooses the downloads folder. */
export function createTerminalDialogs(downloadsFolder: string): ShellDialogs {
  return {
    showMessage: async (_parent, box) => ask(box),
    showMessageBlocking: ask,
    showErrorBlocking: (title, text) => console.error(`\n${title}\n${text}\n`),
    notify: (title, body) => console.log(`${title}: ${body}`),
    async chooseSavePath(_parent, { defaultPath }) {
      mkdirSync(downloadsFolder, { recursive: true });
      const path = join(downloadsFolder, basename(defaultPath));
      console.log(`[shell] guardando ${path}`);
      return path;
    },
  };
}

/** Anything but a button's number, or no terminal at all, cancels. */
function ask({ message, detail, buttons = [], cancelId = 0 }: MessageBox): number {
  console.log(["", message, detail, ...buttons.map((label, index) => `  ${index + 1}. ${label}`)].join("\n"));
  // A box with one button or none has nothing to decide, so it returns 0 without waiting.
  if (buttons.length < 2) return 0;
  const choice = Number.parseInt(readLine(), 10) - 1;
  // Typing 2 gives index 1. Typing 0 gives -1 and a word gives NaN; neither is an index of
  // `buttons`, so both cancel.
  return choice in buttons ? choice : cancelId;
}

function readLine(): string {
  const line = Buffer.alloc(64);
  try {
    return line.toString("utf8", 0, readSync(0, line));
  } catch {
    return "";
  }
}
