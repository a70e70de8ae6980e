/*
 * Sends each message to the console first and then, if the disk allows, to a file; `bestEffort`
 * uses such a log to report a failed clean-up step in place of raising it.
 */
import { appendFileSync, mkdirSync, renameSync } from "node:fs";
import { dirname } from "node:path";
import { fileSize } from "../durableFiles.ts";
import { messageOf } from "../errors.ts";

export type DbLog = (message: string) => void;

const MAX_LOG_BYTES = 1_000_000;

export function createDbLog(file: string): DbLog {
  return (message) => {
    console.log(`[tolmar-db] ${message}`);
    try {
      mkdirSync(dirname(file), { recursive: true });
      // Checked before appending, so the last message may carry the file past the limit. The
      // rename replaces any earlier `.1`.
      if ((fileSize(file) ?? 0) > MAX_LOG_BYTES) renameSync(file, `${file}.1`);
      appendFileSync(file, `[${new Date().toISOString()}] ${message}\n`);
    } catch {
      // The log never stops the start.
    }
  };
}

/** For clean-up only: a step that may fail without deciding anything. */
export function bestEffort(log: DbLog, step: string, work: () => void): void {
  try {
    work();
  } catch (error) {
    log(
      `aviso: no se pudo ${step} (${messageOf(error)}); no afecta la base, se reintentara al abrir de nuevo`,
    );
  }
}
