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

/** By printer, the last time that it did not take a ticket. */
const silences = new Map<string, PrintJobFailure>();

/**
 * Expires stale jobs of every type, then prints oldest first, on all printers at once. A printer that does
 * not answer is left alone until the next run, and its other jobs stay waiting.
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

async function drainPrinter(db: LocalDatabase, printer: WaitedForPrinter, run: PrintRun): Promise<void> {
  const { types } = run;
  const earlierSilence = silences.get(printer.address);
  while (run.jobsLeft > 0) {
    run.jobsLeft--;
    const outcome = await inTurnOf(printer.address, () =>
      printOldest(db, printer, { types }, earlierSilence),
    );
    if (outcome.status === "idle") {
      run.jobsLeft++;
      return;
    }
    if (outcome.status === "printed") {
      run.printed++;
      continue;
    }
    const { status: _status, ...failure } = outcome;
    run.errors.push(failure);
    if (silences.get(printer.address) !== earlierSilence) return;
  }
}

/** Prints the oldest waiting job, however old. Rejects only when the database fails. */
export async function processNextPrintJob(
  db: LocalDatabase,
  filter: PrintJobFilter = {},
): Promise<PrintJobOutcome> {
  for (const printer of await loadWaitedForPrinters(db, filter)) {
    const outcome = await inTurnOf(printer.address, () =>
      printOldest(db, printer, filter, silences.get(printer.address)),
    );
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

/** Tries nothing when the printer has fallen silent since `earlierSilence`: that failure is the answer. */
async function printOldest(
  db: LocalDatabase,
  { address, ids }: WaitedForPrinter,
  filter: PrintJobFilter,
  earlierSilence: PrintJobFailure | undefined,
): Promise<PrintJobOutcome> {
  const context = await loadNextPrintableJob(db, { ...filter, printerIds: ids });
  if (!context) return { status: "idle" };
  const silence = silences.get(address);
  if (silence && silence !== earlierSilence) return { status: "error", ...silence };

  const jobId = context.job.id;
  await markPrintJobRetrying(db, jobId);
  let bytes: Uint8Array | undefined;
  try {
    bytes = buildEscPosForPrintJob(context);
    const printer = { connection: context.printerConnection, address: context.printerAddress };
    await sendToPrinterTransport(printer, bytes);
    await markPrintJobPrinted(db, context);
    return { status: "printed", jobId };
  } catch (thrown) {
    const failure = describeFailure(thrown, context);
    // A ticket that could not even be built says nothing about its printer.
    if (bytes) silences.set(address, failure);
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
