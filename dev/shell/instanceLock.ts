import { mkdirSync } from "node:fs";
import { join } from "node:path";
import Database from "better-sqlite3-multiple-ciphers";
import { codeOf } from "#src/host/errors.ts";

/** Kept for the life of the process, since a collected connection would give its lock back. */
const heldLocks: unknown[] = [];

/** Borrows SQLite's file lock, which the system releases however the process ends. */
export function takeInstanceLock(dataFolder: string): boolean {
  mkdirSync(dataFolder, { recursive: true });
  try {
    const lock = new Database(join(dataFolder, "instance.lock"), { timeout: 0 });
    heldLocks.push(lock.exec("PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE"));
    return true;
  } catch (error) {
    if (codeOf(error) === "SQLITE_BUSY") return false;
    throw error;
  }
}
