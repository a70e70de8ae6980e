/*
 * Queues a customer's ticket, tries to attach a self-invoice link, runs the print jobs and turns
 * the outcome into a notice. The link is asked for under a hold on the order's receipt, and
 * printing starts once that attempt has ended either way. A missing link only adds a warning,
 * while a failure to queue or print becomes an error notice.
 */
import { errorMessage } from "#src/lib/errorMessage.ts";
import { queueCustomerTicketPrint } from "#src/orders/data/printRequests.ts";
import { holdingReceipt } from "#src/printing/data/nextPrintJob.ts";
import { type PrintRunOptions, processPendingPrintJobs } from "#src/printing/data/printJobAgent.ts";
import { offerBluetoothSetupAndRetry } from "#src/printing/screens/bluetooth/bluetoothSetupRetry.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { attachSelfInvoiceUrlToPaidCustomerTicket } from "../../../data/charge/selfInvoice.ts";
import { buildChargeTicketPrintNotice, type ChargeNotice } from "../../../rules/charge/chargeNotices.ts";
import { printNoticeShown } from "../../../rules/charge/chargeState.ts";
import type { ChargeModel } from "./useChargeModel.ts";

const CUSTOMER_TICKETS: PrintRunOptions = { types: ["customer_ticket"] };
const NOT_LINKED = "Salió sin QR de autofactura: la venta todavía no llega al servidor o no hay conexión.";

/** Never rejects: the notice tells how it went. */
export async function printCustomerTicket(orderId: string): Promise<ChargeNotice> {
  try {
    const db = await getLocalDatabase();
    await queueCustomerTicketPrint(db, { orderId });
    return await printQueuedTicket(db, orderId);
  } catch (error) {
    return failureNotice(error);
  }
}

/** Prints the order's waiting ticket, with its self-invoice link when one can be had. Never rejects. */
export async function printQueuedTicket(db: LocalDatabase, orderId: string): Promise<ChargeNotice> {
  const askForLink = () => attachSelfInvoiceUrlToPaidCustomerTicket({ db, orderId });
  // Every outcome becomes a value: null when the link was attached, a warning text when it was not
  // or when the request failed. Printing therefore goes on in all three cases.
  const selfInvoiceWarning = await holdingReceipt(orderId, askForLink).then(
    (attached) => (attached ? null : NOT_LINKED),
    () => "Salió sin enlace de autofactura.",
  );
  try {
    const printing = await processPendingPrintJobs(db, CUSTOMER_TICKETS);
    // The retry gets the same options as the first run, so it too is limited to customer tickets.
    const setup = await offerBluetoothSetupAndRetry(db, printing, CUSTOMER_TICKETS);
    return buildChargeTicketPrintNotice({ printing, setup, selfInvoiceWarning });
  } catch (error) {
    return failureNotice(error);
  }
}

export function reportPrint(notice: ChargeNotice, { apply, report }: ChargeModel): void {
  const onScreen = printNoticeShown(notice);
  // An error goes through report, which falls back to a dialog once the cashier has left the bill.
  // Other tones only change the screen state.
  if (notice.tone === "error") report(notice.text, onScreen);
  else apply(onScreen);
}

function failureNotice(error: unknown): ChargeNotice {
  return { tone: "error", text: errorMessage(error, "No se pudo imprimir el ticket.") };
}
