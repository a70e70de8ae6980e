import { execFile } from "node:child_process";
import { codeOf } from "../errors.ts";

const OUTPUT_CAP_BYTES = 4 * 1024 * 1024;
const ERROR_MARKER = "TOLMAR_ERROR:";
const SPAWN_FAILURE_CODES = new Set(["ENOENT", "EACCES", "EPERM", "ENOEXEC", "EBUSY", "UNKNOWN"]);

export interface TimeLimit {
  ms: number;
  message: string;
}

interface ProgramRun {
  program: string;
  args: string[];
  limit: TimeLimit;
  /** The message for a program that failed without saying why. */
  describeExit(code: unknown): string;
}

/**
 * Runs a program without a shell and gives its output. A program that could not be started fails with the
 * system's own error, which `helperDidNotRun` recognises.
 */
export function runProgram({ program, args, limit, describeExit }: ProgramRun): Promise<string> {
  return new Promise((resolve, reject) => {
    const options = { windowsHide: true, maxBuffer: OUTPUT_CAP_BYTES, encoding: "utf8" } as const;
    const child = execFile(program, args, options, (error, stdout, stderr) => {
      clearTimeout(timer);
      if (!error) resolve(stdout);
      else if (helperDidNotRun(error)) reject(error);
      else reject(new Error(extractHelperError(stderr) || describeExit(error.code ?? error.signal)));
    });
    const timer = setTimeout(() => {
      child.kill("SIGKILL");
      reject(new Error(limit.message));
    }, limit.ms);
    child.stdin?.end();
  });
}

/** True only when no process was created, so that nothing can have been printed. */
export function helperDidNotRun(error: unknown): boolean {
  if (typeof error !== "object" || error === null) return false;
  const { code, killed, signal, syscall } = error as Record<string, unknown>;
  if (typeof code === "number" || killed || signal) return false;
  if (typeof syscall === "string" && syscall.startsWith("spawn")) return true;
  return SPAWN_FAILURE_CODES.has(codeOf(error) ?? "");
}

function extractHelperError(stderr: string): string {
  const marker = stderr.indexOf(ERROR_MARKER);
  const text = marker === -1 ? stderr : stderr.slice(marker + ERROR_MARKER.length);
  const [firstLine = ""] = text.trim().split(/\r?\n/);
  return firstLine.trim();
}
