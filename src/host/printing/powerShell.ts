import { runProgram, type TimeLimit } from "./runProgram.ts";
import { withScratchFile } from "./scratchFiles.ts";

/** Without it Windows PowerShell 5.1 reads a script in the system's code page. */
const BYTE_ORDER_MARK = "\uFEFF";

const POWERSHELL_ARGS = ["-NoProfile", "-NonInteractive", "-ExecutionPolicy", "Bypass", "-File"];

export interface PowerShellScript {
  filePrefix: string;
  text: string;
  describeExit(code: unknown): string;
}

/** Each run has its own script file: a shared one could be read half written, and an empty one exits 0. */
export function runPowerShell(
  program: string,
  script: PowerShellScript,
  args: string[],
  limit: TimeLimit,
): Promise<string> {
  const name = { prefix: script.filePrefix, extension: ".ps1" };
  return withScratchFile(name, BYTE_ORDER_MARK + script.text, (file) =>
    runProgram({
      program,
      args: [...POWERSHELL_ARGS, file, ...args],
      limit,
      describeExit: script.describeExit,
    }),
  );
}
