/*
 * Picks what to print next from the jobs waiting in the local database. One condition builder
 * serves the three queries, so the printers listed, the ids listed and the job loaded next obey
 * the same filter and the same held receipts. Those holds live in module memory and last as long
 * as their task. Loading a job gathers its order, settings and logo into one context but leaves
 * the queue untouched: until the job's status changes, asking again finds the same one.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { readTogether } from "#src/store/database/queue.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";
import { resolvePrinterColumns } from "#src/store/rules/paperProfiles.ts";
import { pickLogoRaster } from "#src/store/rules/printLogo.ts";
import type { PrintJobContext } from "../rules/jobs/printJobContext.ts";
import { readPrintJobInstructions } from "../rules/jobs/printJobInstructions.ts";
import { type PrintJobRow, type PrintJobType, parsePrintJobPayload } from "../rules/jobs/printJobs.ts";
import { normalizePrinterAddress, readPrinterConnection } from "../rules/printers/printerRules.ts";
import { loadLocalPrintLogo } from "./printLogoStore.ts";
import { loadPrintOrder } from "./printOrder.ts";
import { IS_QUEUED } from "./printQueue.ts";
import { loadTicketSettingsSources } from "./ticketSettingsStore.ts";

/**
 * The fields narrow the result together. An empty printerIds still adds its condition, unlike an
 * empty types.
 */
export interface PrintJobFilter {
  /** Absent or empty: every type. */
  types?: readonly PrintJobType[];
  /** That job alone. */
  jobId?: string;
  /** Only what these have waiting. */
  printerIds?: readonly string[];
}

/** A device that prints, which may be registered more than once: for two stations, say. */
export interface WaitedForPrinter {
  /**
   * The grouping key rather than a bare address: the connection, a space, then the normalized
   * address.
   */
  address: string;
  ids: string[];
}

/** By order. After a restart nothing holds them, and they print as they are. */
const heldReceipts = new Set<string>();

/** Any ticket's run prints all that waits for its printer, but not this order's receipt before the task is done. */
export async function holdingReceipt<Result>(orderId: string, task: () => Promise<Result>): Promise<Result> {
  // Added before the task starts, so that a job the task queues is already held when another run
  // looks for work.
  heldReceipts.add(orderId);
  try {
    // Without this await the finally block would release the receipt as soon as the task returned
    // its promise, not when it settled.
    return await task();
  } finally {
    heldReceipts.delete(orderId);
  }
}

interface PrintableJobRow extends PrintJobRow {
  organization_name: string;
  branch_name: string;
  printer_name: string;
  address: string;
  connection: string;
  chars_per_line: number | null;
  paper_width_mm: number | null;
}

/** The oldest waiting job that has a printer. Settings or a logo that cannot be read never hold it up. */
export function loadNextPrintableJob(
  db: SqlHandle,
  filter: PrintJobFilter = {},
): Promise<PrintJobContext | null> {
  // The inner db shadows the outer one, so the reads go through the handle that readTogether
  // passes in.
  return readTogether(db, (db) => readNextPrintableJob(db, filter));
}

async function readNextPrintableJob(db: SqlHandle, filter: PrintJobFilter): Promise<PrintJobContext | null> {
  const row = await findOldestPrintableRow(db, filter);
  if (!row) return null;

  const instructions = readPrintJobInstructions(parsePrintJobPayload(row.payload));
  const { preparationAreaId } = instructions;
  const scope = { organizationId: row.organization_id, branchId: row.branch_id, preparationAreaId };
  // Settings and logo fall back to empty values, but a failure to load the order rejects the whole
  // call. A job without an order id, such as a test page, gets null.
  const [order, ticketSettings, logo] = await Promise.all([
    row.order_id ? loadPrintOrder(db, row.order_id, row.type) : null,
    loadTicketSettingsSources(db, scope).catch(() => ({})),
    loadLocalPrintLogo(db, row.organization_id).catch(() => null),
  ]);

  return {
    job: { id: row.id, type: row.type, createdAt: row.created_at, ...instructions },
    organizationName: row.organization_name,
    branchName: row.branch_name,
    printerName: row.printer_name,
    printerAddress: row.address,
    printerConnection: readPrinterConnection(row.connection),
    printerColumns: resolvePrinterColumns(row.chars_per_line),
    ticketSettings,
    printLogo: pickLogoRaster(logo, row.paper_width_mm, row.chars_per_line),
    order,
  };
}

/** Those with a job waiting, in the order of their oldest. */
export async function loadWaitedForPrinters(
  db: SqlHandle,
  filter: PrintJobFilter,
): Promise<WaitedForPrinter[]> {
  const { where, params } = printableJobs(filter);
  const rows = await db.getAllAsync<{ id: string; connection: string; address: string }>(
    `SELECT printer.id, printer.connection, printer.address
     FROM print_jobs job
     CROSS JOIN printers printer ON printer.id = job.printer_id
     WHERE ${where} GROUP BY printer.id ORDER BY MIN(job.created_at)`,
    params,
  );
  // Rows come sorted by oldest job and groupBy keeps first appearance. If one device is registered
  // as A and B, with jobs from 10:00 and 10:05, and C has one from 10:02, the result is the device
  // with ids A and B, then C.
  const byAddress = Map.groupBy(rows, (row) => `${row.connection} ${normalizePrinterAddress(row)}`);
  return [...byAddress].map(([address, registered]) => ({ address, ids: registered.map(({ id }) => id) }));
}

export async function loadPrintableJobIds(db: SqlHandle, filter: PrintJobFilter): Promise<string[]> {
  const { where, params } = printableJobs(filter);
  // The same order as findOldestPrintableRow; rowid settles ties between jobs with an equal
  // created_at.
  const rows = await db.getAllAsync<{ id: string }>(
    `SELECT job.id FROM print_jobs job CROSS JOIN printers printer ON printer.id = job.printer_id
     WHERE ${where} ORDER BY job.created_at, job.rowid`,
    params,
  );
  return rows.map(({ id }) => id);
}

/** CROSS JOIN keeps the jobs as the outer table, walked in order through the index of those waiting. */
function findOldestPrintableRow(db: SqlHandle, filter: PrintJobFilter) {
  const { where, params } = printableJobs(filter);
  return db.getFirstAsync<PrintableJobRow>(
    `SELECT job.*, organization.name AS organization_name, branch.name AS branch_name,
       printer.name AS printer_name, printer.address, printer.connection,
       printer.chars_per_line, printer.paper_width_mm
     FROM print_jobs job
     CROSS JOIN printers printer ON printer.id = job.printer_id
     CROSS JOIN organizations organization ON organization.id = job.organization_id
     CROSS JOIN branches branch ON branch.id = job.branch_id
     WHERE ${where} ORDER BY job.created_at, job.rowid LIMIT 1`,
    params,
  );
}

/**
 * Reads the held receipts at the moment of the call. The conditions name the aliases job and
 * printer, which a query using them must declare.
 */
function printableJobs({ types = [], jobId, printerIds }: PrintJobFilter) {
  const conditions = [`job.status ${IS_QUEUED}`, "printer.connection IN ('lan', 'bluetooth', 'windows')"];
  const params: string[] = [];
  // Adds a condition and its parameter together, so the placeholders and params stay in step. Each
  // condition must hold exactly one placeholder.
  const keep = (condition: string, param: string) => {
    conditions.push(condition);
    params.push(param);
  };
  if (types.length > 0) keep(`job.type ${IN_LIST}`, sqlList(types));
  if (jobId) keep("job.id = ?", jobId);
  if (printerIds) keep(`printer.id ${IN_LIST}`, sqlList(printerIds));
  if (heldReceipts.size > 0) {
    // A test page without an order still passes: its type makes the AND false whatever the NULL
    // order id gives, and NOT turns that into true.
    keep(`NOT (job.type = 'customer_ticket' AND job.order_id ${IN_LIST})`, sqlList([...heldReceipts]));
  }
  return { where: conditions.join(" AND "), params };
}
