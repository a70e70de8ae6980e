/*
 * Names the files that accompany a database, and moves or removes a database together with its
 * side files, so that no leftover log meets a different database under the same name.
 */
import { rmSync } from "node:fs";
import { fileSize, moveFile } from "../durableFiles.ts";

export const BAK_SUFFIX = ".pre-encryption.bak";
export const WORK_SUFFIX = ".encrypting";
export const STAGE_SUFFIX = ".restoring";
export const SIDE_FILES = ["-wal", "-shm", "-journal"];

export function asidePath(file: string, stamp: number): string {
  return `${file}.unreadable-${stamp}`;
}

/** A database that has to make room is never deleted: support may still get something out of it. */
export function moveAside(file: string, aside: string): void {
  for (const suffix of ["", ...SIDE_FILES]) {
    // Side files often don't exist, and renaming an absent one would throw.
    if (fileSize(file + suffix) !== null) moveFile(file + suffix, aside + suffix);
  }
}

export function removeWithSides(file: string): void {
  removeFiles(file, ["", ...SIDE_FILES]);
}

export function removeFiles(file: string, suffixes: string[]): void {
  // With `force` an absent file is no error, so a removal can be repeated.
  for (const suffix of suffixes) rmSync(file + suffix, { force: true });
}

export function hasNonEmptyWal(file: string): boolean {
  return (fileSize(`${file}-wal`) ?? 0) > 0;
}
