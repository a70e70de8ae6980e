import { actorFields, insertAuditEvent, requireAuthorizedActor } from "#src/identity/data/audit.ts";
import { MINUTE_MS, nowIso } from "#src/lib/dates.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { IN_LIST, sqlList, updateById, updateByIds } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { readPrintJobInstructions } from "../rules/jobs/printJobInstructions.ts";
import { type PrintJobRow, parsePrintJobPayload } from "../rules/jobs/printJobs.ts";
import type { PrintJobRoute } from "../rules/printers/printerRules.ts";
import { resolvePrinterForQueuedJob } from "./printerRouting.ts";

const DEFAULT_MAX_AGE_MINUTES = 30;

/** Worded as the partial index of waiting jobs is, or SQLite would not use it. */
export const IS_QUEUED = "IN ('pending', 'retrying')";

/** A job finds its lines through its order: where they go to another, those still to print must go with them. */
export const IS_UNPRINTED = "IN ('pending', 'retrying', 'error')";

/** How one job has fared, which a run over the whole queue does not tell. */
export function loadPrintJobState(db: SqlHandle, jobId: string) {
  return db.getFirstAsync<Pick<PrintJobRow, "status" | "last_error">>(
    "SELECT status, last_error FROM print_jobs WHERE id = ?",
    jobId,
  );
}

export async function markPrintJobRetrying(db: SqlHandle, jobId: string): Promise<void> {
  await db.runAsync(
    "UPDATE print_jobs SET status = 'retrying', attempts = attempts + 1, last_error = NULL WHERE id = ?",
    jobId,
  );
}

export async function markPrintJobPrinted(db: SqlHandle, jobId: string): Promise<void> {
  await updateById(db, "print_jobs", jobId, { status: "printed", last_error: null });
}

/** One job, or all that fail for the same reason. */
export async function markPrintJobError(
  db: SqlHandle,
  jobId: string | readonly string[],
  message: string,
): Promise<void> {
  await updateByIds(db, "print_jobs", [jobId].flat(), { status: "error", last_error: message });
}

/**
 * Takes the same instant twice. A requeued job waits from its requeue, which only the audit trail records:
 * its `created_at` ties it to its lines.
 */
const HAS_WAITED_SINCE = `status ${IS_QUEUED} AND created_at < ?
  AND NOT EXISTS (
    SELECT 1 FROM audit_events
    WHERE entity_type = 'print_job' AND entity_id = print_jobs.id
      AND action = 'print.job.requeued' AND audit_events.created_at >= ?
  )`;

function staleCutOff(maxAgeMinutes = DEFAULT_MAX_AGE_MINUTES, now = new Date()): string {
  const maxAgeMs = Math.max(1, Math.floor(maxAgeMinutes)) * MINUTE_MS;
  return new Date(now.getTime() - maxAgeMs).toISOString();
}

/** Whether the next run gives up on a job that a printer should have printed. */
export async function hasStalePrintJobs(db: SqlHandle): Promise<boolean> {
  const cutOff = staleCutOff();
  const job = await db.getFirstAsync(
    `SELECT 1 FROM print_jobs WHERE ${HAS_WAITED_SINCE} AND printer_id IS NOT NULL`,
    [cutOff, cutOff],
  );
  return job !== null;
}

/** Gives up on jobs that have waited too long to be of use, and tells how many. */
export async function expireStalePrintJobs(
  db: SqlHandle,
  { maxAgeMinutes, now }: { maxAgeMinutes?: number; now?: () => Date } = {},
): Promise<number> {
  const cutOff = staleCutOff(maxAgeMinutes, now?.());
  const { changes } = await db.runAsync(
    `UPDATE print_jobs SET status = 'expired', last_error = 'Expirado: trabajo rezagado'
     WHERE ${HAS_WAITED_SINCE}`,
    [cutOff, cutOff],
  );
  return changes;
}

/**
 * Sends a job back to the queue whatever its status, so a printed one prints again. An order's ticket goes to
 * whichever printer is now the one for it; a test page is about its own.
 */
export function requeuePrintJob(
  db: LocalDatabase,
  jobId: string,
  { authorizedByUserId, reason }: { authorizedByUserId: string; reason?: string },
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const job = await tx.getFirstAsync<PrintJobRow>("SELECT * FROM print_jobs WHERE id = ?", jobId);
    if (!job) throw new Error("El trabajo de impresión no existe.");
    const actor = await requireAuthorizedActor(tx, authorizedByUserId, { action: "print.job.requeue" });

    const printerId = job.order_id && (await resolvePrinterForQueuedJob(tx, routeOf(job)));
    await updateById(tx, "print_jobs", jobId, {
      status: "pending",
      last_error: null,
      printer_id: printerId || job.printer_id,
    });
    await insertAuditEvent(tx, {
      organizationId: job.organization_id,
      branchId: job.branch_id,
      ...actorFields(actor),
      action: "print.job.requeued",
      entityType: "print_job",
      entityId: jobId,
      reason: reason?.trim() || "Reintento de impresión",
      metadata: { orderId: job.order_id, type: job.type, previousStatus: job.status, attempts: job.attempts },
      createdAt: nowIso(),
    });
  });
}

function routeOf({ branch_id: branchId, type, payload }: PrintJobRow): PrintJobRoute {
  const { station, preparationAreaId } = readPrintJobInstructions(parsePrintJobPayload(payload));
  return { branchId, type, station, preparationAreaId };
}

/** Only those of the jobs that are still failed go back to the queue. */
export async function requeuePrintJobsAfterBluetoothSetup(
  db: SqlHandle,
  jobIds: readonly string[],
): Promise<void> {
  if (jobIds.length === 0) return;
  await db.runAsync(
    `UPDATE print_jobs SET status = 'pending', last_error = NULL WHERE status = 'error' AND id ${IN_LIST}`,
    sqlList(jobIds),
  );
}
