/*
 * Queues test pages and sample tickets as pending rows in print_jobs; nothing is printed here. A
 * plain test page goes to the printer it names, while the samples first ask the queue's own
 * routing which printer a real ticket would reach. All three end in queueTestPage, which writes
 * the row and gives back the new job's id.
 */
import { requireLocalWorkspace } from "#src/identity/data/localRestaurant.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow } from "#src/store/database/sql.ts";
import type { WorkspacePrinter } from "#src/store/rules/workspace.ts";
import type { PrintJobPayload } from "../rules/jobs/printJobs.ts";
import type { PrintJobRoute } from "../rules/printers/printerRules.ts";
import { resolvePrinterForQueuedJob } from "./printerRouting.ts";

/**
 * Finishes a sentence that the callers begin with the station or the branch.
 */
const NOT_HERE_YET =
  "todavía no está en este equipo. Inicia sesión con tu PIN para actualizar y vuelve a intentar.";

export async function queuePrinterTestPage(db: SqlHandle, printerId: string): Promise<string> {
  const { printers } = await requireLocalWorkspace(db);
  const printer = printers.find(({ id }) => id === printerId);
  if (!printer) throw new Error("La impresora no existe.");
  return queueTestPage(db, printer);
}

/** Goes to the printer, and under the settings, that the area's real tickets would. */
export async function queueKitchenSampleTicket(db: SqlHandle, preparationAreaId: string): Promise<string> {
  const { preparationAreas, printers } = await requireLocalWorkspace(db);
  const area = preparationAreas.find(({ id }) => id === preparationAreaId);
  if (!area) throw new Error(`Esta estación ${NOT_HERE_YET}`);

  const { branchId, station, name } = area;
  // Routes as a kitchen ticket although the job is stored as a test page, so the sample lands
  // where the area's tickets do.
  const printer = await printerOf(db, printers, {
    branchId,
    type: "kitchen_ticket",
    station,
    preparationAreaId,
  });
  if (!printer) throw new Error(`${name} no tiene una impresora configurada en este equipo.`);
  return queueTestPage(db, printer, {
    kitchenSample: true,
    station,
    preparationAreaId,
    preparationAreaName: name,
  });
}

export async function queueReceiptSampleTicket(db: SqlHandle, branchId: string): Promise<string> {
  const { branches, printers } = await requireLocalWorkspace(db);
  const branch = branches.find(({ id }) => id === branchId);
  if (!branch) throw new Error(`Esta sucursal ${NOT_HERE_YET}`);

  // Routed by branch and ticket type alone, with no station or area.
  const printer = await printerOf(db, printers, { branchId, type: "customer_ticket" });
  if (!printer) throw new Error(`${branch.name} no tiene una impresora de caja configurada en este equipo.`);
  return queueTestPage(db, printer, { receiptSample: true });
}

async function printerOf(db: SqlHandle, printers: readonly WorkspacePrinter[], job: PrintJobRoute) {
  const printerId = await resolvePrinterForQueuedJob(db, job);
  // Undefined when the routing finds no printer, or one that the loaded workspace does not list;
  // both callers turn that into an error.
  return printers.find(({ id }) => id === printerId);
}

async function queueTestPage(
  db: SqlHandle,
  printer: WorkspacePrinter,
  payload?: PrintJobPayload,
): Promise<string> {
  const id = createLocalId("print");
  // Samples share the type of the plain page and are told apart by their payload. Spreading a
  // missing payload adds nothing, so a plain page carries only the printer id.
  await insertRow(db, "print_jobs", {
    id,
    organization_id: printer.organizationId,
    branch_id: printer.branchId,
    printer_id: printer.id,
    type: "test_page",
    status: "pending",
    payload: JSON.stringify({ printerId: printer.id, ...payload }),
    attempts: 0,
    created_at: nowIso(),
  });
  return id;
}
