/*
 * Makes the display decisions of the printer administration: which jobs belong to a printer, which
 * of them stay unprinted, how its station reads, and what the list and detail views show. The
 * functions share no state; each derives its answer from its arguments.
 */
import type { WorkspacePreparationArea, WorkspacePrinter } from "#src/store/rules/workspace.ts";
import type { PrintJobRecord } from "../jobs/printJobs.ts";
import { PRINTER_STATION_LABELS } from "./printerRules.ts";

type PrinterAdminView = "list" | "detail";

/** `place` says where the order's food goes. */
export type ListedPrintJob = PrintJobRecord & { place: string | null };

/**
 * Without a printer id the result is empty, not the whole list, so jobs that have no printer don't
 * show up under one. The type parameter keeps extra fields such as `place`.
 */
export function getPrinterScopedJobs<Job extends PrintJobRecord>(
  jobs: readonly Job[],
  printerId?: string | null,
): Job[] {
  return printerId ? jobs.filter((job) => job.printerId === printerId) : [];
}

/** Nothing prints these again by itself: they failed, or waited too long. */
export function isLeftUnprinted({ status }: Pick<PrintJobRecord, "status">): boolean {
  return status === "error" || status === "expired";
}

/**
 * The cashier shows its station label even if an area id is stored. An area that isn't in the list
 * falls back the same way: a kitchen printer then reads "Cocina".
 */
export function printerStationText(
  { station, preparationAreaId }: WorkspacePrinter,
  areas: readonly WorkspacePreparationArea[],
): string {
  const area = station === "cashier" ? undefined : areas.find(({ id }) => id === preparationAreaId);
  return area?.name ?? PRINTER_STATION_LABELS[station];
}

/** @public */
export function shouldShowPrinterAddButton(view: PrinterAdminView): boolean {
  return view === "list";
}

/** @public */
export function getPrinterAdminBackTarget(view: PrinterAdminView): "list" | null {
  return view === "detail" ? "list" : null;
}

/** @public */
export function getPrinterAdminHeaderTitle(view: PrinterAdminView): string {
  return view === "detail" ? "Detalle" : "Impresoras";
}

/** @public */
export function getPrinterAdminSwipeRowId(printerId: string): string {
  return `printer:${printerId}`;
}

/** @public */
export function getPrinterAdminSwipeBusyId(printerId: string, action: string): string {
  // The hyphen sets this apart from a row id: "printer-p1:delete" can't equal "printer:p1".
  return `printer-${printerId}:${action}`;
}
