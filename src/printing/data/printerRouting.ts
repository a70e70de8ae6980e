import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import {
  type PrintJobRoute,
  type RoutablePrinter,
  selectPrinterForPrintJob,
} from "../rules/printers/printerRules.ts";

const REGISTERED_HERE =
  "SELECT entity_id FROM audit_events WHERE entity_type = 'printer' AND action = 'print.printer.configured'";

/**
 * By name. One that was registered again under its name has moved, so the newer one goes first. Once this PC has
 * printers of its own, those that hang on another come last: a registration is on record only where it was made.
 */
export const IN_ROUTING_ORDER = `ORDER BY
  connection <> 'lan' AND EXISTS (${REGISTERED_HERE}) AND id NOT IN (${REGISTERED_HERE}),
  name COLLATE NOCASE, rowid DESC`;

/** Runs inside the transaction of every send, so it reads little more than the branch's printers. */
export async function resolvePrinterForQueuedJob(db: SqlHandle, job: PrintJobRoute): Promise<string | null> {
  const printers = await db.getAllAsync<RoutablePrinter & { id: string }>(
    `SELECT id, branch_id AS branchId, station, preparation_area_id AS preparationAreaId, connection, address
     FROM printers
     WHERE branch_id = (SELECT id FROM branches WHERE id = ? AND deleted_at IS NULL)
     ${IN_ROUTING_ORDER}`,
    job.branchId,
  );
  return selectPrinterForPrintJob(printers, job)?.id ?? null;
}
