/*
 * Collects the local figures that describe how well the device keeps up: sync status, events with
 * issues, and counts of print jobs, printers, terminals and card payments. The reads are awaited
 * one after another, so the parts are not one snapshot and a write in between can show in a later
 * part alone.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { runSqliteReadsSequentially } from "#src/store/database/queue.ts";
import { selectValue } from "#src/store/database/sql.ts";
import type { OperationalHealthCounts } from "../rules/status/healthRows.ts";
import type { LocalSyncHealth } from "../rules/status/supportDiagnostic.ts";
import { loadLocalSyncStatus, loadSyncIssueEvents } from "./outbox/syncStatus.ts";

export async function loadLocalSyncHealth(db: SqlHandle): Promise<LocalSyncHealth> {
  return {
    syncStatus: await loadLocalSyncStatus(db),
    issues: await loadSyncIssueEvents(db),
    operationalCounts: await loadOperationalHealthCounts(db),
  };
}

async function loadOperationalHealthCounts(db: SqlHandle): Promise<OperationalHealthCounts> {
  // Returns a function instead of a running query, so that the queue decides when each count
  // starts. `rows` becomes part of the SQL as it stands and must stay fixed text written here,
  // never input.
  const count = (rows: string) => async () =>
    (await selectValue<number>(db, `SELECT COUNT(*) FROM ${rows}`)) ?? 0;
  // Results are matched by position: a count added or moved below needs the same change in these
  // names.
  const [
    pendingPrintJobCount,
    failedPrintJobCount,
    printerCount,
    terminalCount,
    pendingIntegratedPaymentCount,
  ] = await runSqliteReadsSequentially([
    count("print_jobs WHERE status IN ('pending', 'retrying')"),
    count("print_jobs WHERE status = 'error'"),
    count("printers"),
    count("payment_terminals WHERE status = 'active'"),
    count("payments WHERE method = 'integrated_card' AND status = 'pending_integrated'"),
  ]);
  return {
    pendingPrintJobCount,
    failedPrintJobCount,
    printerCount,
    terminalCount,
    pendingIntegratedPaymentCount,
  };
}
