import { type ActionNotice, dangerNotice, successNotice } from "#src/lib/actionNotice.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { processPendingPrintJobs } from "#src/printing/data/printJobAgent.ts";
import { loadOrderPlace } from "#src/printing/data/printOrder.ts";
import { loadPrintJobState } from "#src/printing/data/printQueue.ts";
import { offerBluetoothSetupAndRetry } from "#src/printing/screens/bluetooth/bluetoothSetupRetry.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { printKitchenTickets } from "../../../data/kitchen/kitchenDispatch.ts";
import { findKitchenNotice } from "../../../data/kitchen/kitchenNotices.ts";
import { queueAccountTicketPrint } from "../../../data/printRequests.ts";
import { describeMissingPrinters } from "../missingPrinters.ts";

export type KitchenNoticeLabel = "CANCELADO" | "CAMBIO";

/**
 * Prints the bill and says how it went, or throws when the printer is silent. The run may be spent on older jobs, so
 * the bill's own job is asked.
 */
export async function printAccount(db: LocalDatabase, orderId: string): Promise<string> {
  const jobId = await queueAccountTicketPrint(db, { orderId, selfInvoiceUrl: "" });
  const oldestJobs = { limit: 3, printerOfJob: jobId };
  const run = await processPendingPrintJobs(db, oldestJobs);
  const { message } = await offerBluetoothSetupAndRetry(db, run, oldestJobs);
  if (message) return message;

  const job = await loadPrintJobState(db, jobId);
  if (job?.status === "printed") {
    return "Cuenta impresa en caja. El QR de autofactura se agrega al ticket final pagado.";
  }
  const error = job?.last_error ?? run.errors[0]?.error;
  if (error) throw new Error(`La cuenta quedo en cola, pero la impresora no respondio: ${error}`);
  return "La cuenta quedo en cola de impresión de este equipo. El QR se agrega al ticket final pagado.";
}

/**
 * Tells the kitchen of a line's last change, on its displays and on paper, and says how that very ticket fared,
 * whichever run took it. Never rejects, and has no text when the kitchen has no paper.
 */
export async function printKitchenNotice(
  db: LocalDatabase,
  lineId: string,
  label: KitchenNoticeLabel,
): Promise<ActionNotice> {
  requestSync("order_sent");
  try {
    const notice = await findKitchenNotice(db, lineId);
    if (!notice) return successNotice("");
    const own = { printerOfJob: notice.id };
    const run = await printKitchenTickets(db, own);
    const { message } = await offerBluetoothSetupAndRetry(db, run, { types: ["kitchen_ticket"], ...own });
    if (message) return { tone: "warning", text: message };

    const job = await loadPrintJobState(db, notice.id);
    if (job?.status === "printed") return successNotice(`Se mando comanda de ${label} a cocina.`);
    if (notice.printer_id) {
      const place = await loadOrderPlace(db, notice.order_id);
      const whomToTell = `Avisa en persona: ${notice.station} (${place} · ${notice.dish}).`;
      return dangerNotice(`La comanda de ${label} quedo en cola: la impresora no respondio. ${whomToTell}`);
    }
    const unprinted = await describeMissingPrinters(db, notice.order_id, notice.created_at);
    return unprinted ? dangerNotice(unprinted) : successNotice("");
  } catch (error) {
    return dangerNotice(
      `No se pudo imprimir la comanda de ${label}: ${errorMessage(error, "error desconocido")}`,
    );
  }
}
