import {
  closeSync,
  copyFileSync,
  fsyncSync,
  openSync,
  renameSync,
  rmSync,
  statfsSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { codeOf, isMissingFileError } from "./errors.ts";

const HELD_LIMIT_MS = 1000;
const FULL_BELOW_BYTES = 1024 * 1024;
const HELD_CODES = ["EPERM", "EBUSY"];

/** After a power cut the file holds either its old or its new content, never a part. Owner-only. */
export function writeSecretFile(file: string, content: string | Uint8Array): void {
  const temporary = `${file}.tmp`;
  // The mode applies only to a file that is being created.
  rmSync(temporary, { force: true });
  writeFileSync(temporary, content, { mode: 0o600 });
  flushToDisk(temporary);
  moveFile(temporary, file);
}

/** Windows refuses to rename a file while a virus scanner reads it, which takes a moment. */
export function moveFile(from: string, to: string): void {
  const deadline = Date.now() + HELD_LIMIT_MS;
  for (;;) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      if (!HELD_CODES.includes(codeOf(error) ?? "") || Date.now() > deadline) throw error;
    }
  }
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

/** Null only for a file that does not exist: a locked or forbidden one is never taken for absent. */
export function fileSize(file: string): number | null {
  try {
    return statSync(file).size;
  } catch (error) {
    if (isMissingFileError(error)) return null;
    throw error;
  }
}

/** Whether the folder's disk has no room for the database to work, which its engine reports as any I/O error. */
export function isDiskFull(folder: string): boolean {
  try {
    const { bavail, bsize } = statfsSync(folder);
    return bavail * bsize < FULL_BELOW_BYTES;
  } catch {
    return false;
  }
}
