import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import {
  type PrintJobRoute,
  type RoutablePrinter,
  selectPrinterForPrintJob,
} from "../rules/printers/printerRules.ts";

/**
 * Runs inside the transaction of every send, so it reads the branch's printers and nothing else. One that was
 * registered again under its name has moved, so the newer one goes first.
 */
export async function resolvePrinterForQueuedJob(db: SqlHandle, job: PrintJobRoute): Promise<string | null> {
  const printers = await db.getAllAsync<RoutablePrinter & { id: string }>(
    `SELECT id, branch_id AS branchId, station, preparation_area_id AS preparationAreaId, connection, address
     FROM printers
     WHERE branch_id = (SELECT id FROM branches WHERE id = ? AND deleted_at IS NULL)
     ORDER BY name COLLATE NOCASE, rowid DESC`,
    job.branchId,
  );
  return selectPrinterForPrintJob(printers, job)?.id ?? null;
}
