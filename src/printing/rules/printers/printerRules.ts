/*
 * Decides which printer takes a job and which addresses count as usable.
 * `selectPrinterForPrintJob` keeps the printers that pass the checks on branch, job and address,
 * then chooses among them. Both the usability check and the stored form of a LAN address go
 * through `parseLanPrinterAddress`, so acceptance and storage follow the same rule.
 */
import { isBlank } from "#src/lib/formValidation.ts";
import type { WorkspacePrinter } from "#src/store/rules/workspace.ts";

export type PrinterStation = WorkspacePrinter["station"];
export type PrinterConnection = WorkspacePrinter["connection"];

type PrinterAddress = { connection: string; address: string };

/**
 * Just the fields that routing reads, so that form values can be routed as well as stored
 * printers.
 */
export type RoutablePrinter = PrinterAddress &
  Pick<WorkspacePrinter, "branchId" | "station" | "preparationAreaId">;

export interface PrintJobRoute {
  branchId: string;
  type: string;
  station?: string | null;
  preparationAreaId?: string | null;
}

export const DEFAULT_ESC_POS_PORT = 9100;

export const PRINTER_STATION_LABELS: Readonly<Record<PrinterStation, string>> = {
  kitchen: "Cocina",
  bar: "Barra",
  cashier: "Caja",
};

const MAX_HOST_LENGTH = 253;
const MAX_PORT = 65_535;
/**
 * Dots and hyphens may stand only between letters or digits: "caja-1.local" passes, "-a" and "a."
 * don't. A single character is enough, as the rest is optional.
 */
const HOST = /^[a-z0-9](?:[a-z0-9.-]*[a-z0-9])?$/i;
/**
 * Rules out 0, signs and leading zeros, which `Number` alone would accept.
 */
const PORT = /^[1-9]\d*$/;

/** The first suitable printer of the list. An area without one never falls back to its station's. */
export function selectPrinterForPrintJob<Printer extends RoutablePrinter>(
  printers: readonly Printer[],
  job: PrintJobRoute,
): Printer | null {
  const suits = (printer: Printer) =>
    printer.branchId === job.branchId && servesJob(printer, job) && printerHasUsableAddress(printer);
  const suitable = printers.filter(suits);
  // Printers that were given no area share the branch's default one, so a bar's own goes first.
  const atBar = suitable.find((printer) => job.station === "bar" && printer.station === "bar");
  // Without a bar printer to prefer, the order of the list decides; null means that nothing suits.
  return atBar ?? suitable[0] ?? null;
}

export function printerHasUsableAddress({ connection, address }: PrinterAddress): boolean {
  return connection === "lan" ? parseLanPrinterAddress(address) !== null : !isBlank(address);
}

/** Reads "host" or "host:port". */
export function parseLanPrinterAddress(address: string): { host: string; port: number } | null {
  // The default port replaces only a missing part. "caja" gets 9100, but "caja:" has an empty port
  // text, which the check below refuses.
  const [host = "", portText = String(DEFAULT_ESC_POS_PORT)] = address.trim().split(":");
  if (host.length > MAX_HOST_LENGTH || !HOST.test(host)) return null;
  const port = Number(portText);
  // The pattern needs trimmed text, while `Number` ignores outer spaces by itself, so " 515 " is
  // read as 515.
  return PORT.test(portText.trim()) && port <= MAX_PORT ? { host, port } : null;
}

/** The address as it is stored: a LAN address always carries its port. */
export function normalizePrinterAddress({ connection, address }: PrinterAddress): string {
  const lan = connection === "lan" ? parseLanPrinterAddress(address) : null;
  // A LAN address that can't be parsed is returned trimmed, not refused, so its validity has to be
  // checked separately.
  return lan ? `${lan.host}:${lan.port}` : address.trim();
}

export function readPrinterConnection(stored: string | null | undefined): PrinterConnection {
  // Null and unknown values count as LAN.
  return stored === "bluetooth" || stored === "windows" ? stored : "lan";
}

function servesJob(printer: RoutablePrinter, job: PrintJobRoute): boolean {
  // The order of these tests sets the priority: everything but kitchen tickets goes to the
  // cashier, and the station counts only if the job names no area.
  if (job.type !== "kitchen_ticket") return printer.station === "cashier";
  if (!job.preparationAreaId) return printer.station === job.station;
  return printer.preparationAreaId === job.preparationAreaId;
}
