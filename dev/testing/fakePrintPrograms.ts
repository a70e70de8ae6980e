import childProcess, { type ChildProcess } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { onTestFinished, vi } from "vitest";
import { temporaryFolder } from "./temporaryFolder.ts";

interface ProgramRun {
  program: string;
  args: string[];
  /** What each argument that names a file held while the program ran, as Latin-1 text. */
  files: Record<string, string>;
}

/**
 * Small programs in place of the print helper and PowerShell. Each records its run and then does what
 * its body says, with `args`, `files`, `fs` and `fail(stderr, code)` at hand. One without a body is missing.
 */
export function fakePrintPrograms(bodies: { helper?: string; powerShell?: string }) {
  const folder = temporaryFolder();
  const runsFile = join(folder, "runs");
  const programs = { helper: join(folder, "helper.cjs"), powerShell: join(folder, "powerShell.cjs") };
  startScriptsWithNode();

  for (const [program, body] of Object.entries(bodies)) {
    const source = `
      const fs = require("node:fs");
      const args = process.argv.slice(2);
      const paths = args.filter((arg) => fs.existsSync(arg));
      const files = Object.fromEntries(paths.map((path) => [path, fs.readFileSync(path, "latin1")]));
      const fail = (stderr, code) => { fs.writeSync(2, stderr); process.exit(code); };
      fs.appendFileSync(${JSON.stringify(runsFile)}, JSON.stringify({ program: "${program}", args, files }) + "\\n");
      ${body}`;
    writeFileSync(join(folder, `${program}.cjs`), source);
  }

  function runs(): ProgramRun[] {
    const lines = existsSync(runsFile) ? readFileSync(runsFile, "utf8").trim().split("\n") : [];
    return lines.map((line) => JSON.parse(line));
  }

  /** The job files and scripts that are still on the disk. */
  const leftovers = () =>
    runs().flatMap(({ files }) => Object.keys(files).filter((path) => existsSync(path)));

  return { programs, runs, leftovers };
}

const execFile = childProcess.execFile as (...args: unknown[]) => ChildProcess;

/** Windows starts no script by itself. A missing one is still left to the system, for its own error. */
function startScriptsWithNode(): void {
  const spy = vi.spyOn(childProcess, "execFile").mockImplementation((program, args, ...rest) => {
    const command = existsSync(program) ? [process.execPath, [program, ...(args ?? [])]] : [program, args];
    return execFile(...command, ...rest);
  });
  syncBuiltinESMExports();
  onTestFinished(() => {
    spy.mockRestore();
    syncBuiltinESMExports();
  });
}
