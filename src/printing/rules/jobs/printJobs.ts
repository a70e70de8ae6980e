/*
 * Describes print jobs from the stored row to the result of printing them. `mapPrintJobRows` turns
 * rows joined with their branch and printer names into camel case records and parses each payload
 * on the way. After a run, `summarizePrintRun` derives counts and a status from the failures, and
 * `findPrintTrouble` picks from that summary the one failure to report.
 */
import * as read from "#src/lib/readers.ts";
import type { BluetoothSetupNeed } from "../bluetooth/bluetoothSetupError.ts";

export type PrintJobType = "kitchen_ticket" | "account_ticket" | "customer_ticket" | "test_page" | "cash_cut";

type PrintJobStatus = "pending" | "retrying" | "printed" | "error" | "expired";

/** Its keys depend on what was queued; `readPrintJobInstructions` makes sense of them. */
export type PrintJobPayload = Record<string, unknown>;

/**
 * The full `Record` makes a job type without a label a compile error.
 */
export const PRINT_JOB_TYPE_LABELS: Readonly<Record<PrintJobType, string>> = {
  kitchen_ticket: "Comanda",
  account_ticket: "Cuenta",
  customer_ticket: "Ticket cliente",
  test_page: "Prueba",
  cash_cut: "Corte de caja",
};

export const PRINT_JOB_STATUS_LABELS: Readonly<Record<PrintJobStatus, string>> = {
  pending: "Pendiente",
  retrying: "Reintentando",
  printed: "Impresa",
  error: "Error",
  expired: "Expirada",
};

export interface PrintJobRow {
  id: string;
  organization_id: string;
  branch_id: string;
  printer_id: string | null;
  order_id: string | null;
  type: PrintJobType;
  status: PrintJobStatus;
  /**
   * Still JSON text; it becomes an object when the row is mapped.
   */
  payload: string;
  attempts: number;
  last_error: string | null;
  created_at: string;
}

export type NamedPrintJobRow = PrintJobRow & { branch_name: string; printer_name: string | null };

export interface PrintJobRecord {
  id: string;
  organizationId: string;
  branchId: string;
  branchName: string;
  printerId: string | null;
  printerName: string | null;
  orderId: string | null;
  type: PrintJobType;
  status: PrintJobStatus;
  payload: PrintJobPayload;
  attempts: number;
  lastError: string | null;
  createdAt: string;
}

export interface PrintJobFailure {
  jobId: string;
  error: string;
  /** The printer is to blame, not the ticket. */
  isPrinterSilent?: boolean;
  bluetoothSetup?: BluetoothSetupNeed;
}

/**
 * `status` tells the variants apart: a job id exists only after narrowing to "printed" or "error",
 * as an idle outcome concerns no job.
 */
export type PrintJobOutcome =
  { status: "idle" } | { status: "printed"; jobId: string } | ({ status: "error" } & PrintJobFailure);

export interface PrintRunResult {
  status: "idle" | "completed" | "partial_error";
  processed: number;
  printed: number;
  errors: PrintJobFailure[];
}

/**
 * `processed` is derived here, so it can't disagree with the other counts. Three printed tickets
 * and one failure give 4 and "partial_error"; none of either gives 0 and "idle".
 */
export function summarizePrintRun(printed: number, errors: PrintJobFailure[]): PrintRunResult {
  const processed = printed + errors.length;
  // Failures are looked at first, so a run in which nothing printed is a "partial_error" too.
  if (errors.length > 0) return { status: "partial_error", processed, printed, errors };
  return { status: processed > 0 ? "completed" : "idle", processed, printed, errors };
}

/** Why a ticket fails whose dishes were all cancelled while it waited. */
export const NOTHING_TO_COOK = "No hay productos activos para imprimir la comanda.";

/** The first failure that somebody has to hear of. */
export function findPrintTrouble({ errors }: PrintRunResult): PrintJobFailure | undefined {
  // The comparison is by exact text: the failure has to carry the constant unchanged to be passed
  // over. A run whose failures are all of that kind gives undefined, like a run without failures.
  return errors.find(({ error }) => error !== NOTHING_TO_COOK);
}

/** A damaged payload reads as an empty one. */
export function parsePrintJobPayload(json: string): PrintJobPayload {
  return read.recordOrEmpty(read.parseJson(json));
}

export function mapPrintJobRows(rows: readonly NamedPrintJobRow[]): PrintJobRecord[] {
  return rows.map((row) => ({
    id: row.id,
    organizationId: row.organization_id,
    branchId: row.branch_id,
    branchName: row.branch_name,
    printerId: row.printer_id,
    printerName: row.printer_name,
    orderId: row.order_id,
    type: row.type,
    status: row.status,
    payload: parsePrintJobPayload(row.payload),
    attempts: row.attempts,
    lastError: row.last_error,
    createdAt: row.created_at,
  }));
}
