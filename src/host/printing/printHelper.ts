/*
 * Locates the helper executable and PowerShell, and decides which of them does a task. runHelper
 * turns a failure to start into HelperNotStartedError, and withHelperFallback takes that one error
 * as leave to use the second way. Any other failure goes straight to the caller.
 */
import { join } from "node:path";
import { codeOf, messageOf } from "../errors.ts";
import type { DesktopShell } from "../shell/desktopShell.ts";
import { helperDidNotRun, runProgram, type TimeLimit } from "./runProgram.ts";

const HELPER_EXE = "tolmar-print.exe";

/** The two programs that can reach a Windows device. */
export interface PrintPrograms {
  helper: string;
  powerShell: string;
}

class HelperNotStartedError extends Error {
  override readonly name = "HelperNotStartedError";
  readonly code: string;

  constructor(systemError: unknown) {
    const code = codeOf(systemError) ?? "UNKNOWN";
    super(`No se pudo iniciar ${HELPER_EXE} (${code}): ${messageOf(systemError)}`);
    this.code = code;
  }
}

export function findPrintPrograms(facts: DesktopShell["facts"]): PrintPrograms {
  return { helper: resolveHelperPath(facts), powerShell: "powershell.exe" };
}

function resolveHelperPath({ installed, resourcesPath, installPath }: DesktopShell["facts"]): string {
  // An installed app has the helper in bin under its resources folder, otherwise it is in
  // build/bin under the install path.
  return join(installed ? resourcesPath : join(installPath, "build"), "bin", HELPER_EXE);
}

export async function runHelper(program: string, args: string[], limit: TimeLimit): Promise<string> {
  try {
    const describeExit = (code: unknown) => `${HELPER_EXE} termino con codigo ${code}.`;
    return await runProgram({ program, args, limit, describeExit });
  } catch (error) {
    // A timeout or a failing exit code passes unchanged, so it can't set off the fallback.
    throw helperDidNotRun(error) ? new HelperNotStartedError(error) : error;
  }
}

/** A helper that ran may have printed part of the job, so only one that never started is replaced. */
export async function withHelperFallback<Result>(
  label: string,
  viaHelper: () => Promise<Result>,
  viaFallback: () => Promise<Result>,
): Promise<Result> {
  try {
    const result = await viaHelper();
    console.log(`[tolmar] ${label}: ${HELPER_EXE}`);
    return result;
  } catch (error) {
    if (!(error instanceof HelperNotStartedError)) throw error;
    console.warn(`[tolmar] ${label}: ${error.message}; usando PowerShell`);
  }
  // Runs outside the try, so an error of the fallback reaches the caller as it is.
  const result = await viaFallback();
  console.log(`[tolmar] ${label}: PowerShell (respaldo)`);
  return result;
}
