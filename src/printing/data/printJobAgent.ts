import { createLock } from "#src/lib/createLock.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { BluetoothPrinterSetupRequiredError } from "../rules/bluetooth/bluetoothSetupError.ts";
import type { PrintJobContext } from "../rules/jobs/printJobContext.ts";
import { buildEscPosForPrintJob } from "../rules/jobs/printJobEscPos.ts";
import {
  type PrintJobFailure,
  type PrintJobOutcome,
  type PrintRunResult,
  summarizePrintRun,
} from "../rules/jobs/printJobs.ts";
import { loadNextPrintableJob, type PrintJobFilter } from "./nextPrintJob.ts";
import {
  expireStalePrintJobs,
  loadPrintJobState,
  markPrintJobError,
  markPrintJobPrinted,
  markPrintJobRetrying,
} from "./printQueue.ts";
import { sendToPrinterTransport } from "./printTransports.ts";

const DEFAULT_JOBS_PER_RUN = 10;

export interface PrintRunOptions extends Pick<PrintJobFilter, "types"> {
  limit?: number;
  maxAgeMinutes?: number;
}

/**
 * One lock for the whole page. A job stays printable while it is being sent, so that a reload cannot
 * lose it; without the lock a second run would take it too, or expire it under the first.
 */
const withQueueLock = createLock();

/** Expires stale jobs of every type, then prints oldest first. A job that fails does not stop the run. */
export async function processPendingPrintJobs(
  db: LocalDatabase,
  { types, limit = DEFAULT_JOBS_PER_RUN, maxAgeMinutes }: PrintRunOptions = {},
): Promise<PrintRunResult> {
  await withQueueLock(() => expireStalePrintJobs(db, { maxAgeMinutes }));
  const errors: PrintJobFailure[] = [];
  let printed = 0;
  while (printed + errors.length < Math.floor(limit)) {
    const outcome = await processNextPrintJob(db, { types });
    if (outcome.status === "idle") break;
    if (outcome.status === "printed") {
      printed++;
    } else {
      const { status: _status, ...failure } = outcome;
      errors.push(failure);
    }
  }
  return summarizePrintRun(printed, errors);
}

/** Prints the oldest waiting job, however old. Rejects only when the database fails. */
export function processNextPrintJob(
  db: LocalDatabase,
  filter: PrintJobFilter = {},
): Promise<PrintJobOutcome> {
  return withQueueLock(async () => {
    const context = await loadNextPrintableJob(db, filter);
    return context ? printJob(db, context) : { status: "idle" };
  });
}

/** Prints that job ahead of older ones, and tells how it fared even when another run took it first. */
export async function processPrintJob(db: LocalDatabase, jobId: string): Promise<PrintJobOutcome> {
  const outcome = await processNextPrintJob(db, { jobId });
  if (outcome.status !== "idle") return outcome;
  const job = await loadPrintJobState(db, jobId);
  if (job?.status === "printed") return { status: "printed", jobId };
  return job?.last_error ? { status: "error", jobId, error: job.last_error } : outcome;
}

async function printJob(db: LocalDatabase, context: PrintJobContext): Promise<PrintJobOutcome> {
  const jobId = context.job.id;
  await markPrintJobRetrying(db, jobId);
  try {
    const printer = { connection: context.printerConnection, address: context.printerAddress };
    await sendToPrinterTransport(printer, buildEscPosForPrintJob(context));
    await markPrintJobPrinted(db, jobId);
    return { status: "printed", jobId };
  } catch (thrown) {
    const failure = describeFailure(thrown, context);
    await markPrintJobError(db, jobId, failure.error);
    return { status: "error", ...failure };
  }
}

function describeFailure(
  thrown: unknown,
  { job, printerAddress, printerName }: PrintJobContext,
): PrintJobFailure {
  const failure = { jobId: job.id, error: errorMessage(thrown, "No se pudo imprimir.") };
  if (!(thrown instanceof BluetoothPrinterSetupRequiredError)) return failure;
  return { ...failure, bluetoothSetup: { printerAddress, printerName, reason: thrown.reason } };
}
