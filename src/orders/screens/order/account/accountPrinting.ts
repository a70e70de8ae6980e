import { type ActionNotice, dangerNotice, successNotice } from "#src/lib/actionNotice.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { processPendingPrintJobs } from "#src/printing/data/printJobAgent.ts";
import { loadPrintJobState } from "#src/printing/data/printQueue.ts";
import { offerBluetoothSetupAndRetry } from "#src/printing/screens/bluetooth/bluetoothSetupRetry.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { printKitchenTickets } from "../../../data/kitchen/kitchenDispatch.ts";
import { queueAccountTicketPrint } from "../../../data/printRequests.ts";

const OLDEST_JOBS = { limit: 3 };

/** Prints the bill and says how it went. The run may be spent on older jobs, so the bill's own job is asked. */
export async function printAccount(db: LocalDatabase, orderId: string): Promise<string> {
  const jobId = await queueAccountTicketPrint(db, { orderId, selfInvoiceUrl: "" });
  const run = await processPendingPrintJobs(db, OLDEST_JOBS);
  const offer = await offerBluetoothSetupAndRetry(db, run, OLDEST_JOBS);
  if (offer.status !== "none") return offer.message;

  const job = await loadPrintJobState(db, jobId);
  if (job?.status === "printed") {
    return "Cuenta impresa en caja. El QR de autofactura se agrega al ticket final pagado.";
  }
  if (job?.status === "error")
    return `La cuenta quedo en cola, pero la impresora no respondio: ${job.last_error}`;
  return "La cuenta quedo en cola de impresión. El QR se agrega al ticket final pagado.";
}

/** Prints the kitchen's notice of a changed line. Never rejects, and has no text when nothing was waiting. */
export async function printKitchenNotice(
  db: LocalDatabase,
  label: "CANCELADO" | "CAMBIO",
): Promise<ActionNotice> {
  try {
    const run = await printKitchenTickets(db);
    if (run.status !== "partial_error")
      return successNotice(run.printed > 0 ? `Se mando comanda de ${label} a cocina.` : "");
    const offer = await offerBluetoothSetupAndRetry(db, run, { types: ["kitchen_ticket"] });
    if (offer.status !== "none") return { tone: "warning", text: offer.message };
    return dangerNotice(`La comanda de ${label} quedo en cola: la impresora no respondio.`);
  } catch (error) {
    return dangerNotice(
      `No se pudo imprimir la comanda de ${label}: ${errorMessage(error, "error desconocido")}`,
    );
  }
}
