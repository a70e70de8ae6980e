import { closeSync, copyFileSync, fsyncSync, openSync, renameSync, rmSync, writeFileSync } from "node:fs";

/** After a power cut the file holds either its old or its new content, never a part. Owner-only. */
export function writeSecretFile(file: string, content: string | Uint8Array): void {
  const temporary = `${file}.tmp`;
  // The mode applies only to a file that is being created.
  rmSync(temporary, { force: true });
  writeFileSync(temporary, content, { mode: 0o600 });
  flushToDisk(temporary);
  renameSync(temporary, file);
}

export function copyDurable(from: string, to: string): void {
  copyFileSync(from, to);
  flushToDisk(to);
}

function flushToDisk(file: string): void {
  // Windows flushes only a handle that may write.
  const descriptor = openSync(file, "r+");
  try {
    fsyncSync(descriptor);
  } finally {
    closeSync(descriptor);
  }
}
