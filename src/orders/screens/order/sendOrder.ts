import { nowIso } from "#src/lib/dates.ts";
import { joinNames } from "#src/lib/text.ts";
import { loadOrderPlace } from "#src/printing/data/printOrder.ts";
import { findPrintTrouble, type PrintRunResult } from "#src/printing/rules/jobs/printJobs.ts";
import { offerBluetoothSetupAndRetry } from "#src/printing/screens/bluetooth/bluetoothSetupRetry.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { leaveOutDishesSentElsewhere } from "#src/sync/data/earlierSends.ts";
import { isSyncStalled } from "#src/sync/data/syncStall.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { sendOrderToKitchenAndPrint } from "../../data/kitchen/kitchenDispatch.ts";
import { loadStationsAwaitingTicket, loadStationsWithoutPrinter } from "../../data/kitchen/kitchenNotices.ts";
import { loadOrderLineRows } from "../../data/lines/lineRows.ts";
import { loadStandingOrderRow } from "../../data/orderRows.ts";
import { describeMissingDishes } from "../../rules/kitchen/missingDishes.ts";
import { describeStationsWithoutPrinter } from "../../rules/kitchen/stationsWithoutPrinter.ts";
import type { OrderDetails, OrderLine } from "../../rules/orderRecords.ts";

const PRINTER_SILENT =
  "La orden se envio a cocina, pero una impresora no respondio. Revisa la cola de impresión de este equipo.";

/**
 * Takes the order as the screen shows it, though a colleague may have joined it to another since, and resolves once it is
 * sent. Whatever didn't go out with it or doesn't print is reported in a dialog, whenever that is known.
 */
export async function sendOrderWithWarnings(
  db: LocalDatabase,
  { order, lines }: OrderDetails,
): Promise<void> {
  const { id: orderId } = await loadStandingOrderRow(db, order.id);
  const sentSince = nowIso();
  const { printing } = await sendOrderToKitchenAndPrint(db, orderId, leaveOutDishesSentElsewhere);
  void warnAboutMissingDishes(db, orderId, lines);
  void warnAboutStations(db, orderId);
  void warnAboutPrinting(db, orderId, sentSince, printing);
}

async function warnAboutMissingDishes(
  db: LocalDatabase,
  orderId: string,
  shown: readonly OrderLine[],
): Promise<void> {
  const stored = await loadOrderLineRows(db, orderId).catch(() => shown);
  const warning = describeMissingDishes(shown, stored);
  if (warning) await showAlert("Comanda incompleta", warning);
}

async function warnAboutStations(db: LocalDatabase, orderId: string): Promise<void> {
  const stations = await loadStationsWithoutPrinter(db, orderId, { displaysReached: !isSyncStalled() }).catch(
    () => [],
  );
  const warning = describeStationsWithoutPrinter(stations);
  if (warning) await showAlert("Comanda enviada", warning);
}

async function warnAboutPrinting(
  db: LocalDatabase,
  orderId: string,
  sentSince: string,
  printing: Promise<PrintRunResult>,
): Promise<void> {
  const warning = await printing.then((run) => printWarningOf(db, run)).catch(() => PRINTER_SILENT);
  if (!warning) return;
  const whomToTell = await describeWhomToTell(db, orderId, sentSince).catch(() => "");
  await showAlert("Comanda enviada", warning + whomToTell);
}

/**
 * Names the order: a silent printer is given up after seconds, at once for all the orders that wait for it by then. The
 * order itself may have sent more meanwhile.
 */
async function describeWhomToTell(db: LocalDatabase, orderId: string, sentSince: string): Promise<string> {
  const stations = await loadStationsAwaitingTicket(db, orderId, sentSince);
  if (stations.length === 0) return "";
  return ` Avisa en persona: ${joinNames(stations)} (${await loadOrderPlace(db, orderId)}).`;
}

async function printWarningOf(db: LocalDatabase, run: PrintRunResult): Promise<string | null> {
  if (!findPrintTrouble(run)) return null;
  const offer = await offerBluetoothSetupAndRetry(db, run, { types: ["kitchen_ticket"] });
  return offer.status === "none" ? PRINTER_SILENT : offer.message;
}
