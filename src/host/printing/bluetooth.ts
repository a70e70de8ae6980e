/*
 * Lists the paired Bluetooth printers and sends print jobs to the serial port that Windows gives
 * one. Both start the helper program first and turn to PowerShell only when the helper could not
 * start. A job is checked and decoded, waits its turn among the jobs of its address, looks up the
 * port, and then waits for that port before its bytes go out through a scratch file.
 */
import { BT_NOT_PAIRED, BT_PRINT_FAILED } from "#src/bridge/bluetoothMarkers.ts";
import type { PairedBluetoothPrinter } from "#src/bridge/records.ts";
import { createJobQueues } from "#src/lib/jobQueues.ts";
import { singleSpaced } from "#src/lib/text.ts";
import { messageOf } from "../errors.ts";
import { assertBluetoothMac, assertComPort } from "../validation/printers.ts";
import { buildBluetoothList, parsePnpJson } from "./bluetoothList.ts";
import { decodeBase64 } from "./jobBytes.ts";
import { runPowerShell } from "./powerShell.ts";
import { type PrintPrograms, runHelper, withHelperFallback } from "./printHelper.ts";
import { helperDidNotRun, type TimeLimit } from "./runProgram.ts";
import { withScratchFile } from "./scratchFiles.ts";
import { BLUETOOTH_LIST_SCRIPT, SERIAL_PRINT_SCRIPT } from "./scripts.ts";

const BT_LIST_TIMEOUT_MS = 15_000;
const BT_PRINT_TIMEOUT_MS = 20_000;
const BT_TIMEOUT_MESSAGE = "tiempo de espera agotado";
const LIST_LIMIT: TimeLimit = { ms: BT_LIST_TIMEOUT_MS, message: BT_TIMEOUT_MESSAGE };
/**
 * Each limit covers one program run. A print job runs a listing first, so its two programs may
 * take 15 s and 20 s, 35 s in all, besides any wait in the queues.
 */
const PRINT_LIMIT: TimeLimit = { ms: BT_PRINT_TIMEOUT_MS, message: BT_TIMEOUT_MESSAGE };
const MAX_DETAIL_LENGTH = 160;

/** Keeps a printer's jobs in issue order, however long each one's listing takes. */
const serializeByMac = createJobQueues();
/** Two writers on one serial port would mix their bytes. */
const serializeByPort = createJobQueues();

/** For a person to read: where neither program starts, the system's own error would tell them nothing. */
export function listBluetoothPrinters(programs: PrintPrograms): Promise<PairedBluetoothPrinter[]> {
  // Translated here and not in readPairedPrinters, because the print path uses that function too
  // and puts the system's error behind its own marker.
  return readPairedPrinters(programs).catch((cause: unknown) => {
    if (!helperDidNotRun(cause)) throw cause;
    throw new Error("No se pudo leer las impresoras Bluetooth de Windows.", { cause });
  });
}

async function readPairedPrinters(programs: PrintPrograms): Promise<PairedBluetoothPrinter[]> {
  const output = await withHelperFallback(
    "listar Bluetooth",
    () => runHelper(programs.helper, ["bt-list"], LIST_LIMIT),
    () => runPowerShell(programs.powerShell, BLUETOOTH_LIST_SCRIPT, [], LIST_LIMIT),
  );
  // The helper and the script share this parser, so both must print the same JSON shape.
  return buildBluetoothList(parsePnpJson(output));
}

export async function printBluetooth(programs: PrintPrograms, mac: string, base64: unknown): Promise<void> {
  // Both checks come before the queue, so a bad job fails without waiting. The address is later
  // compared exactly with listed ones, so it must have the form that formatMac gives.
  const address = assertBluetoothMac(mac);
  const bytes = decodeBase64(base64);
  await serializeByMac(address, async () => {
    const port = await findOutgoingPort(programs, address);
    // The port is known only after the lookup, so its queue nests inside the address queue. Keep
    // that order: jobs that took the two the other way round could wait for each other forever.
    await serializeByPort(port, () => writeToPort(programs, port, bytes).catch(failWithMarker));
  });
}

/** Looked up for every job, because Windows may give a printer another port when it is paired again. */
async function findOutgoingPort(programs: PrintPrograms, mac: string): Promise<string> {
  const printers = await readPairedPrinters(programs).catch(failWithMarker);
  const printer = printers.find((candidate) => candidate.mac === mac);
  // Thrown outside the catch above, so this marker arrives without the BT_PRINT_FAILED prefix.
  if (!printer) throw new Error(BT_NOT_PAIRED);
  return assertComPort(printer.port);
}

function writeToPort(programs: PrintPrograms, port: string, bytes: Uint8Array): Promise<string> {
  return withScratchFile({ prefix: "bt-job", extension: ".bin" }, bytes, (file) =>
    withHelperFallback(
      "imprimir Bluetooth",
      () => runHelper(programs.helper, ["bt-print", port, file], PRINT_LIMIT),
      () =>
        runPowerShell(programs.powerShell, SERIAL_PRINT_SCRIPT, ["-Port", port, "-Path", file], PRINT_LIMIT),
    ),
  );
}

function failWithMarker(error: unknown): never {
  throw btFailure(error);
}

function btFailure(error: unknown): Error {
  // The cap counts the detail alone: a message of 200 characters keeps 160, and the marker and a
  // space come on top.
  const detail = singleSpaced(messageOf(error)).slice(0, MAX_DETAIL_LENGTH);
  return new Error(`${BT_PRINT_FAILED} ${detail}`);
}
