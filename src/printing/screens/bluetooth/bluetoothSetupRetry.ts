/*
 * Turns the pairing errors of a print run into a question, and on a yes prepares the printers and
 * runs their jobs again. The run's errors are grouped by printer, each group is prepared in turn,
 * and the job ids of the groups that succeeded are queued again before the queue is processed. The
 * returned status tells the caller how far this came, and the message is ready to be shown.
 */
import { errorMessage } from "#src/lib/errorMessage.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { askConfirmation } from "#src/ui/overlays/dialogs.ts";
import { ensureBluetoothPrinterReady } from "../../data/bluetoothReadiness.ts";
import { type PrintRunOptions, processPendingPrintJobs } from "../../data/printJobAgent.ts";
import { requeuePrintJobsAfterBluetoothSetup } from "../../data/printQueue.ts";
import type { BluetoothSetupOffer } from "../../rules/bluetooth/bluetoothSetupPrompt.ts";
import {
  type BluetoothSetupGroup,
  buildBluetoothSetupPrompt,
  describeBluetoothRetry,
  groupBluetoothSetupErrors,
} from "../../rules/bluetooth/bluetoothSetupPrompt.ts";
import type { PrintRunResult } from "../../rules/jobs/printJobs.ts";

const LEFT_PENDING =
  "La impresión quedó pendiente porque la impresora no está vinculada con este equipo. Revisa la cola de impresión de este equipo.";
/**
 * The leading space lets it follow another sentence directly.
 */
const OTHER_PRINTER_FAILED =
  " Además, otra impresora no respondió; revisa la cola de impresión de este equipo.";
const RETRY_FAILED = "La impresora se vinculó, pero no se pudo reintentar la impresión.";

/**
 * Offers to pair the printers that a run found unprepared, and prints their jobs again. Never rejects.
 * Without a message nothing was shown, and the caller reports the run in its own words: on the desktop always, since
 * Windows pairs its printers.
 */
export async function offerBluetoothSetupAndRetry(
  db: LocalDatabase,
  run: PrintRunResult,
  options: PrintRunOptions = {},
): Promise<BluetoothSetupOffer> {
  const groups = groupBluetoothSetupErrors(run);
  if (groups.length === 0) return { status: "none" };
  // Errors without bluetoothSetup come from troubles that pairing won't solve. They are mentioned
  // in the declined and retried outcomes, so that the answer about pairing doesn't hide them.
  const tail = run.errors.some((error) => !error.bluetoothSetup) ? OTHER_PRINTER_FAILED : "";

  const question = {
    ...buildBluetoothSetupPrompt(groups),
    confirmLabel: "Vincular e imprimir",
    cancelLabel: "Ahora no",
  };
  if (!(await askConfirmation(question))) return { status: "declined", message: LEFT_PENDING + tail };

  const { jobIds, failures } = await preparePrinters(groups);
  // With no printer ready there is nothing to queue again, and the message is one line for each
  // printer that failed.
  if (jobIds.length === 0) return { status: "pairing_failed", message: failures.join("\n") };
  try {
    // The jobs have already failed once, so they go back to the queue before the run that is to
    // pick them up.
    await requeuePrintJobsAfterBluetoothSetup(db, jobIds);
    const retry = await processPendingPrintJobs(db, options);
    return { status: "retried", message: describeBluetoothRetry(retry, failures) + tail, retry };
  } catch (error) {
    return { status: "pairing_failed", message: errorMessage(error, RETRY_FAILED) };
  }
}

/**
 * Prepares the printers one after another, and a failed one doesn't stop the rest. If Barra holds
 * jobs a and d and is ready while Caja is not, the result is jobIds [a, d] and one failure that
 * starts with "Caja: ".
 */
async function preparePrinters(groups: readonly BluetoothSetupGroup[]) {
  const jobIds: string[] = [];
  const failures: string[] = [];
  for (const group of groups) {
    const { ok, message } = await ensureBluetoothPrinterReady(group.printerAddress);
    if (ok) jobIds.push(...group.jobIds);
    else failures.push(`${group.printerName}: ${message}`);
  }
  return { jobIds, failures };
}
