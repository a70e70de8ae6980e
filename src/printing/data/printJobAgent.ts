import { errorMessage } from "#src/lib/errorMessage.ts";
import { createJobQueues } from "#src/lib/jobQueues.ts";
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
import {
  loadNextPrintableJob,
  loadPrintableJobIds,
  loadWaitedForPrinters,
  type PrintJobFilter,
  type WaitedForPrinter,
} from "./nextPrintJob.ts";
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
  /** Keeps to the printer that this job waits for. */
  printerOfJob?: string;
}

interface PrintRun extends Pick<PrintJobFilter, "types"> {
  jobsLeft: number;
  printed: number;
  errors: PrintJobFailure[];
}

/**
 * A printer prints one ticket at a time, and none waits for another. A job stays printable while it is being
 * sent, so that a reload cannot lose it; only its printer's turn keeps a second run from taking it too.
 */
const inTurnOf = createJobQueues();

/**
 * Expires stale jobs of every type, then prints oldest first, on all printers at once. Each try at a printer that
 * does not answer takes seconds, so what waits behind a failed ticket fails with it.
 */
export async function processPendingPrintJobs(
  db: LocalDatabase,
  { types, limit = DEFAULT_JOBS_PER_RUN, maxAgeMinutes, printerOfJob }: PrintRunOptions = {},
): Promise<PrintRunResult> {
  await expireStalePrintJobs(db, { maxAgeMinutes });
  const run: PrintRun = { types, jobsLeft: Math.floor(limit), printed: 0, errors: [] };
  const printers = await loadWaitedForPrinters(db, { types, jobId: printerOfJob });
  await Promise.all(printers.map((printer) => drainPrinter(db, printer, run)));
  return summarizePrintRun(run.printed, run.errors);
}

async function drainPrinter(
  db: LocalDatabase,
  { address, ids }: WaitedForPrinter,
  run: PrintRun,
): Promise<void> {
  const filter = { types: run.types, printerIds: ids };
  while (run.jobsLeft > 0) {
    run.jobsLeft--;
    const outcome = await inTurnOf(address, async () => {
      const outcome = await printOldest(db, filter);
      if (outcome.status === "error") run.errors.push(...(await failThoseBehind(db, filter, outcome)));
      return outcome;
    });
    if (outcome.status === "idle") {
      run.jobsLeft++;
      return;
    }
    if (outcome.status === "printed") run.printed++;
  }
}

/** The job's own failure, and after a printer's those of all that wait for it. */
async function failThoseBehind(
  db: LocalDatabase,
  filter: PrintJobFilter,
  { jobId, error, isPrinterSilent, bluetoothSetup }: PrintJobFailure,
): Promise<PrintJobFailure[]> {
  const behind = isPrinterSilent ? await loadPrintableJobIds(db, filter) : [];
  await markPrintJobError(db, behind, error);
  return [jobId, ...behind].map((jobId) => ({ jobId, error, bluetoothSetup }));
}

/** Prints the oldest waiting job, however old. Rejects only when the database fails. */
export async function processNextPrintJob(
  db: LocalDatabase,
  filter: PrintJobFilter = {},
): Promise<PrintJobOutcome> {
  for (const { address, ids } of await loadWaitedForPrinters(db, filter)) {
    const outcome = await inTurnOf(address, () => printOldest(db, { ...filter, printerIds: ids }));
    if (outcome.status !== "idle") return outcome;
  }
  return { status: "idle" };
}

/** Prints that job ahead of older ones, and tells how it fared even when another run took it first. */
export async function processPrintJob(db: LocalDatabase, jobId: string): Promise<PrintJobOutcome> {
  const outcome = await processNextPrintJob(db, { jobId });
  if (outcome.status !== "idle") return outcome;
  const job = await loadPrintJobState(db, jobId);
  if (job?.status === "printed") return { status: "printed", jobId };
  return job?.last_error ? { status: "error", jobId, error: job.last_error } : outcome;
}

async function printOldest(db: LocalDatabase, filter: PrintJobFilter): Promise<PrintJobOutcome> {
  const context = await loadNextPrintableJob(db, filter);
  if (!context) return { status: "idle" };

  const jobId = context.job.id;
  await markPrintJobRetrying(db, jobId);
  let isSending = false;
  try {
    const bytes = buildEscPosForPrintJob(context);
    isSending = true;
    await sendToPrinterTransport(
      { connection: context.printerConnection, address: context.printerAddress },
      bytes,
    );
    isSending = false;
    await markPrintJobPrinted(db, context.job.id);
    return { status: "printed", jobId };
  } catch (thrown) {
    const failure = describeFailure(thrown, context);
    await markPrintJobError(db, jobId, failure.error);
    return { status: "error", ...failure, isPrinterSilent: isSending };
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
