/*
 * Lists the installed printers and sends raw jobs to a Windows print queue. A job is checked,
 * decoded and put in a scratch file, which the helper or, if that can't start, PowerShell passes
 * to the spooler.
 */
import type { InstalledPrinter } from "#src/bridge/records.ts";
import type { ShellWindow } from "../shell/windows.ts";
import { assertPrinterName } from "../validation/printers.ts";
import { decodeBase64 } from "./jobBytes.ts";
import { runPowerShell } from "./powerShell.ts";
import { type PrintPrograms, runHelper, withHelperFallback } from "./printHelper.ts";
import type { TimeLimit } from "./runProgram.ts";
import { withScratchFile } from "./scratchFiles.ts";
import { RAW_PRINT_SCRIPT } from "./scripts.ts";

const RAW_TIMEOUT_MS = 30_000;
const RAW_TIMEOUT_MESSAGE = "Tiempo de espera agotado al imprimir.";
/**
 * Applies to each program run, not to the job as a whole.
 */
const RAW_LIMIT: TimeLimit = { ms: RAW_TIMEOUT_MS, message: RAW_TIMEOUT_MESSAGE };

export async function listPrinters(window: ShellWindow): Promise<InstalledPrinter[]> {
  const printers = await window.listPrinters();
  // Picks three fields by name, so anything else the window reports about a printer stays behind.
  return printers.map(({ name, displayName, description }) => ({ name, displayName, description }));
}

/** Sends the bytes unchanged to a Windows print queue, as one RAW document. */
export async function printRaw(programs: PrintPrograms, printerName: string, base64: unknown): Promise<void> {
  assertPrinterName(printerName);
  const bytes = decodeBase64(base64);
  // The file outlives both attempts, so the fallback reads the same bytes the helper was offered.
  await withScratchFile({ prefix: "job", extension: ".bin" }, bytes, (file) =>
    withHelperFallback(
      "impresion RAW",
      () => runHelper(programs.helper, ["raw", printerName, file], RAW_LIMIT),
      () => printRawPowerShell(programs, printerName, file),
    ),
  );
}

function printRawPowerShell({ powerShell }: PrintPrograms, printerName: string, file: string) {
  // The names must match the script's param block. The printer name is an argument of its own, so
  // it needs no quoting.
  return runPowerShell(powerShell, RAW_PRINT_SCRIPT, ["-Printer", printerName, "-Path", file], RAW_LIMIT);
}
