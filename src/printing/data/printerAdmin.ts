/*
 * Reads and changes the printers of the local database and writes an audit event with every
 * change. Creating and updating both go through prepareConfiguration, which checks the branch and
 * the authorizer and hands back the columns and the event; deleting reads the row first, because
 * its event is built from it. Each change does its checks, its writes and its audit event inside
 * one withLocalTransaction call, and a failed check throws before anything is written. The two
 * loaders only read: one gathers the whole administration state, the other a branch's Bluetooth
 * printers.
 */
import { actorFields, insertAuditEvent, requireAuthorizedActor } from "#src/identity/data/audit.ts";
import { requireLocalWorkspace } from "#src/identity/data/localRestaurant.ts";
import { DAY_MS, nowIso } from "#src/lib/dates.ts";
import { singleSpaced } from "#src/lib/text.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow, updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { DEFAULT_PRINTER_PAPER_WIDTH_MM, resolvePrinterColumns } from "#src/store/rules/paperProfiles.ts";
import type { Workspace, WorkspacePrinter } from "#src/store/rules/workspace.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { mapPrintJobRows, type NamedPrintJobRow } from "../rules/jobs/printJobs.ts";
import { describeOrderPlace, type OrderPlaceRow } from "../rules/orderPlace.ts";
import type { ListedPrintJob } from "../rules/printers/printerAdminView.ts";
import type { PrinterFormValues } from "../rules/printers/printerForm.ts";
import { normalizePrinterAddress } from "../rules/printers/printerRules.ts";
import { ORDER_PLACE_COLUMNS, ORDER_PLACE_JOINS } from "./printOrder.ts";

/**
 * Caps only the newest jobs. The last day's unprinted jobs come on top of these, so the list can
 * be longer than 80.
 */
const RECENT_JOBS = 80;
const NO_SUCH_PRINTER = "La impresora no existe.";

export interface PrinterAdminState extends Pick<Workspace, "branches" | "preparationAreas"> {
  printers: (WorkspacePrinter & { branchName: string })[];
  /** Newest first: the latest, and the last day's unprinted ones, which can only be queued again from here. */
  jobs: ListedPrintJob[];
}

export type BluetoothPrinter = Pick<WorkspacePrinter, "id" | "name" | "station" | "address">;

type PaperFields = "paperWidthMm" | "charsPerLine";
/**
 * Leaves out the paper fields, so an update cannot touch the stored width and columns; only a new
 * printer may bring them, and each is optional there.
 */
type PrinterChange = Omit<PrinterFormValues, PaperFields> & { authorizedByUserId: string };
type NewPrinter = PrinterChange & Partial<Pick<PrinterFormValues, PaperFields>> & { id: string };

/**
 * Gives null when there is no local workspace, and then runs no query of its own.
 */
export async function loadPrinterAdminState(db: SqlHandle): Promise<PrinterAdminState | null> {
  const workspace = await loadLocalWorkspace(db);
  if (!workspace) return null;
  const { branches, preparationAreas } = workspace;
  // A printer whose branch is not among the workspace's branches stays in the list, under the
  // generic name "Sucursal".
  const printers = workspace.printers.map((printer) => ({
    ...printer,
    branchName: branches.find(({ id }) => id === printer.branchId)?.name ?? "Sucursal",
  }));
  // A job qualifies by being among the 80 newest or by being unprinted and under a day old: an
  // hour-old failed job that is 200th in line is listed, a printed one in that place is not. A job
  // that meets both conditions still appears once, since IN only tests membership. The extra
  // SELECT around the first half is needed because SQLite takes no ORDER BY or LIMIT directly on
  // one side of a UNION. The LEFT JOINs keep jobs with no printer, such as those of a deleted one,
  // and jobs with no order.
  const jobRows = await db.getAllAsync<NamedPrintJobRow & OrderPlaceRow>(
    `SELECT job.*, branch.name AS branch_name, printer.name AS printer_name, ${ORDER_PLACE_COLUMNS}
     FROM print_jobs job
     JOIN branches branch ON branch.id = job.branch_id
     LEFT JOIN printers printer ON printer.id = job.printer_id
     LEFT JOIN orders ON orders.id = job.order_id ${ORDER_PLACE_JOINS}
     WHERE job.rowid IN (
       SELECT * FROM (SELECT rowid FROM print_jobs ORDER BY created_at DESC, rowid DESC LIMIT ${RECENT_JOBS})
       UNION ALL SELECT rowid FROM print_jobs WHERE created_at > ? AND status <> 'printed')
     ORDER BY job.created_at DESC, job.rowid DESC`,
    [new Date(Date.now() - DAY_MS).toISOString()],
  );
  // Rows are mapped one at a time so that each job stays beside the row its place is read from; a
  // row that maps to no job simply drops out.
  const jobs = jobRows.flatMap((row) =>
    mapPrintJobRows([row]).map((job) => ({
      ...job,
      place: row.order_id ? describeOrderPlace(row.order_id, row) : null,
    })),
  );
  return { branches, preparationAreas, printers, jobs };
}

/** Mirrors a printer that the server has already registered under that id. */
export function createPrinter(db: LocalDatabase, input: NewPrinter): Promise<string> {
  const { id, paperWidthMm, charsPerLine } = input;
  return withLocalTransaction(db, async (tx) => {
    const { columns, event } = await prepareConfiguration(tx, id, input);
    // A width that is missing or 0 becomes the default, since || replaces both.
    await insertRow(tx, "printers", {
      id,
      organization_id: event.organizationId,
      ...columns,
      paper_width_mm: paperWidthMm || DEFAULT_PRINTER_PAPER_WIDTH_MM,
      chars_per_line: resolvePrinterColumns(charsPerLine),
    });
    // Records the paper values as they were asked for, not as stored: a width of 0 goes into the
    // row as the default but stays 0 here.
    const metadata = { ...event.metadata, paperWidthMm, charsPerLine };
    await insertAuditEvent(tx, { ...event, reason: "Alta de impresora", metadata });
    return id;
  });
}

export function updatePrinter(db: LocalDatabase, printerId: string, input: PrinterChange): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const { columns, event } = await prepareConfiguration(tx, printerId, input);
    // The branch and the authorizer have been checked by now, so an unknown printer is the last
    // thing to be refused. The throw comes before the audit event, so no change is recorded for a
    // printer that is not there.
    if (!(await updateById(tx, "printers", printerId, columns))) throw new Error(NO_SUCH_PRINTER);
    await insertAuditEvent(tx, { ...event, reason: "Cambio de configuración de impresora" });
  });
}

export function deletePrinter(
  db: LocalDatabase,
  printerId: string,
  { authorizedByUserId, reason }: { authorizedByUserId: string; reason?: string },
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    // Has to run before the DELETE, because the audit event describes the printer from this row.
    const printer = await tx.getFirstAsync<Omit<WorkspacePrinter, "id" | PaperFields>>(
      `SELECT organization_id AS organizationId, branch_id AS branchId, name, station,
         preparation_area_id AS preparationAreaId, connection, address
       FROM printers WHERE id = ?`,
      printerId,
    );
    if (!printer) throw new Error(NO_SUCH_PRINTER);
    const actor = await requireAuthorizedActor(tx, authorizedByUserId, { action: "printer.delete" });

    // Foreign keys are off inside a transaction, so the jobs would go on naming the printer.
    await tx.runAsync("UPDATE print_jobs SET printer_id = NULL WHERE printer_id = ?", printerId);
    await tx.runAsync("DELETE FROM printers WHERE id = ?", printerId);
    // What remains after taking out the two ids is the name, station, area, connection and
    // address, which the event keeps as its account of the deleted printer.
    const { organizationId, branchId, ...metadata } = printer;
    // A reason of nothing but spaces trims to empty and gets the default text, just like a missing
    // one.
    await insertAuditEvent(tx, {
      organizationId,
      branchId,
      ...actorFields(actor),
      action: "print.printer.deleted",
      entityType: "printer",
      entityId: printerId,
      reason: reason?.trim() || "Eliminacion de impresora",
      metadata,
      createdAt: nowIso(),
    });
  });
}

/**
 * Gives an empty list for a branch that has no Bluetooth printer.
 */
export function loadBranchBluetoothPrinters(db: SqlHandle, branchId: string): Promise<BluetoothPrinter[]> {
  return db.getAllAsync<BluetoothPrinter>(
    `SELECT id, name, station, address FROM printers
     WHERE branch_id = ? AND connection = 'bluetooth' ORDER BY name`,
    branchId,
  );
}

/** Checks the branch and the authorizer, and gives the columns to store and the audit event to write. */
async function prepareConfiguration(db: SqlHandle, printerId: string, input: PrinterChange) {
  // The branch is looked up in the local workspace rather than taken from the input, because its
  // organization id also goes into the event and, for a new printer, into the row.
  const { branches } = await requireLocalWorkspace(db);
  const branch = branches.find(({ id }) => id === input.branchId);
  if (!branch) throw new Error("La sucursal no existe.");
  const actor = await requireAuthorizedActor(db, input.authorizedByUserId, { action: "printer.configure" });

  const { station, connection, preparationAreaId = null } = input;
  // Shared by the stored columns and the event's metadata, so both hold the same tidied name and
  // normalized address.
  const fields = {
    name: singleSpaced(input.name),
    station,
    connection,
    address: normalizePrinterAddress(input),
  };
  // A cashier printer is stored without a preparation area even if the form still carries one;
  // other stations keep theirs, or null when none was given.
  return {
    columns: {
      ...fields,
      branch_id: branch.id,
      preparation_area_id: station === "cashier" ? null : preparationAreaId,
    },
    event: {
      organizationId: branch.organizationId,
      branchId: branch.id,
      ...actorFields(actor),
      action: "print.printer.configured",
      entityType: "printer",
      entityId: printerId,
      metadata: { ...fields, preparationAreaId },
      createdAt: nowIso(),
    } as const,
  };
}
