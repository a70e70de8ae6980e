/*
 * Turns the errors of a print run into an offer to set up Bluetooth printers, and words the result
 * of printing again. groupBluetoothSetupErrors gathers the failed jobs by printer, and
 * buildBluetoothSetupPrompt takes those groups and picks one text for them all. After the retry,
 * describeBluetoothRetry sums up the new run together with the printers that could not be
 * prepared.
 */
import { joinNames } from "#src/lib/text.ts";
import type { PrintRunResult } from "../jobs/printJobs.ts";
import type { BluetoothSetupNeed } from "./bluetoothSetupError.ts";

export interface BluetoothSetupGroup extends BluetoothSetupNeed {
  /**
   * The failed jobs of this printer, in the order in which the run reported them.
   */
  jobIds: string[];
}

/** What came of offering to pair the printers that a run found unprepared. */
export type BluetoothSetupOffer =
  | { status: "none"; message?: undefined }
  | { status: "declined" | "pairing_failed"; message: string }
  | { status: "retried"; message: string; retry: PrintRunResult };

/** One group for each printer that needs setting up, with the reason of its first failed job. */
export function groupBluetoothSetupErrors({ errors }: PrintRunResult): BluetoothSetupGroup[] {
  // A Map keeps insertion order, so the groups follow each printer's first failure. Jobs 1 and 3
  // failing on printer A and job 2 on B give A with [1, 3], then B with [2].
  const groups = new Map<string, BluetoothSetupGroup>();
  for (const { jobId, bluetoothSetup } of errors) {
    // Errors without a setup need failed for some other reason, which pairing would not cure.
    if (!bluetoothSetup) continue;
    // The spread makes a new object, so collecting job ids doesn't alter the error's own record.
    const group = groups.get(bluetoothSetup.printerAddress) ?? { ...bluetoothSetup, jobIds: [] };
    group.jobIds.push(jobId);
    groups.set(group.printerAddress, group);
  }
  return [...groups.values()];
}

export function buildBluetoothSetupPrompt(groups: readonly BluetoothSetupGroup[]): {
  title: string;
  message: string;
} {
  const names = joinNames(groups.map((group) => group.printerName));
  const isPlural = groups.length > 1;
  const reasons = new Set(groups.map((group) => group.reason));

  // A text for one cause is used only if every group shares it. One printer unpaired and another
  // with Bluetooth disabled make two reasons, so the general text is used, as it is for an empty
  // list.
  switch (reasons.size === 1 ? groups[0]?.reason : "mixed") {
    case "not_paired":
      return isPlural ? describeUnpairedPrinters(names) : describeUnpairedPrinter(names);
    case "disabled":
      return {
        title: "Bluetooth apagado",
        message: `El Bluetooth de este equipo está apagado, por eso no se pudo imprimir en ${names}. Enciéndelo y se imprimirá lo pendiente.`,
      };
    case "permission":
      return {
        title: "Falta el permiso de Bluetooth",
        message: `Este equipo no tiene permiso de Bluetooth para imprimir en ${names}. Autorízalo y se imprimirá lo pendiente.`,
      };
    default:
      return {
        title: isPlural ? "Impresoras sin vincular" : `La impresora ${names} no está lista`,
        message: `Este equipo no está listo para imprimir en ${names}. Prepáralo aquí y se imprimirá lo pendiente.`,
      };
  }
}

/** What came of printing again, and which printers could still not be prepared. */
export function describeBluetoothRetry(
  { printed, errors }: PrintRunResult,
  notReady: readonly string[],
): string {
  // Parts that don't apply are false or undefined and get filtered out. Two jobs printed and one
  // printer not ready give two sentences. Only the first error is quoted, however many there are.
  const parts = [
    printed === 1 && "Se imprimió 1 trabajo pendiente.",
    printed > 1 && `Se imprimieron ${printed} trabajos pendientes.`,
    errors[0] && `Algo no se pudo imprimir: ${errors[0].error}`,
    notReady.length > 0 && `No se pudo preparar: ${notReady.join("; ")}`,
  ];
  // With nothing printed, no error and every printer ready, the joined text is empty and the
  // pairing itself is reported.
  return parts.filter(Boolean).join(" ") || "Impresora vinculada.";
}

function describeUnpairedPrinter(name: string) {
  return {
    title: `La impresora ${name} no está vinculada con este equipo`,
    message: "Vincúlala aquí (Android puede pedirte el PIN de la impresora) y se imprimirá lo pendiente.",
  };
}

function describeUnpairedPrinters(names: string) {
  return {
    title: "Impresoras sin vincular",
    message: `Las impresoras ${names} no están vinculadas con este equipo. Vincúlalas aquí y se imprimirá lo pendiente.`,
  };
}
