/*
 * Writes each message of the updater as one short line to the console and to `updater.log`.
 * Failures of the file are swallowed, so a full disk or a locked log doesn't disturb the update.
 */
import { appendFileSync, mkdirSync, truncateSync } from "node:fs";
import { join } from "node:path";
import { fileSize } from "../durableFiles.ts";
import type { UpdateLogger } from "../shell/updateClient.ts";

const MAX_LOG_BYTES = 512 * 1024;
const MAX_LINE_LENGTH = 400;

export function createLogger(logFolder: string): UpdateLogger {
  const file = join(logFolder, "updater.log");
  ignoreFailure(() => {
    mkdirSync(logFolder, { recursive: true });
    // Checked only when a logger is created, so the file may outgrow the limit during a run. It is
    // emptied whole, not trimmed.
    if ((fileSize(file) ?? 0) > MAX_LOG_BYTES) truncateSync(file);
  });

  function write(level: string, parts: unknown[]): void {
    // The answer to a failed request carries long headers and traces.
    const [firstLine = ""] = parts
      .map(asText)
      .join(" ")
      .split(/[\r\n]/);
    // The limit covers the message alone; time and level come on top.
    const line = `${new Date().toISOString()} [${level}] ${firstLine.slice(0, MAX_LINE_LENGTH)}`;
    console.log(`[updater] ${line}`);
    ignoreFailure(() => appendFileSync(file, `${line}\n`));
  }

  return {
    info: (...parts) => write("info", parts),
    warn: (...parts) => write("warn", parts),
    error: (...parts) => write("error", parts),
    debug: (...parts) => write("debug", parts),
  };
}

function asText(part: unknown): string {
  // Must come first: `JSON.stringify` turns an `Error` into `{}`.
  if (part instanceof Error) return part.message;
  return typeof part === "string" ? part : JSON.stringify(part);
}

function ignoreFailure(work: () => void): void {
  try {
    work();
  } catch {
    // The console still has the line.
  }
}
