import { nowIso } from "#src/lib/dates.ts";
import { joinNames } from "#src/lib/text.ts";
import { loadOrderPlace } from "#src/printing/data/printOrder.ts";
import type { PrintRunResult } from "#src/printing/rules/jobs/printJobs.ts";
import { offerBluetoothSetupAndRetry } from "#src/printing/screens/bluetooth/bluetoothSetupRetry.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { leaveOutDishesSentElsewhere } from "#src/sync/data/earlierSends.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { sendOrderToKitchenAndPrint } from "../../data/kitchen/kitchenDispatch.ts";
import { loadUnprintedStations } from "../../data/kitchen/kitchenNotices.ts";
import { loadOrderLineRows } from "../../data/lines/lineRows.ts";
import { loadOrderDetails } from "../../data/orderDetails.ts";
import { loadStandingOrderRow } from "../../data/orderRows.ts";
import { describeMissingDishes } from "../../rules/kitchen/missingDishes.ts";
import type { OrderDetails, OrderLine } from "../../rules/orderRecords.ts";
import { describeMissingPrinters, mustBeTold } from "./missingPrinters.ts";

const PRINTER_SILENT =
  "La orden se envio a cocina, pero una impresora no respondio. Revisa la cola de impresión de este equipo.";

/**
 * Takes the order as the screen shows it, though a colleague may have joined it to another since, and resolves once it is
 * sent. Whatever didn't go out with it or doesn't print is reported in a dialog, whenever that is known. While the screen
 * `isBusy`, it may still show what the waiter has just taken off himself, and that is not missing.
 */
export async function sendOrderWithWarnings(
  db: LocalDatabase,
  shown: OrderDetails,
  isBusy = false,
): Promise<void> {
  const known = isBusy ? await loadOrderDetails(db, { orderId: shown.order.id }) : null;
  const { order, lines } = known ?? shown;
  const { id: orderId } = await loadStandingOrderRow(db, order.id);
  const sentSince = nowIso();
  const { printing } = await sendOrderToKitchenAndPrint(db, orderId, leaveOutDishesSentElsewhere);
  const sentUntil = nowIso();
  void warnAboutMissingDishes(db, orderId, lines);
  void warnAboutMissingPrinters(db, orderId, sentSince);
  void warnAboutPrinting(db, orderId, { sentSince, sentUntil }, printing).catch(() =>
    showAlert("Comanda enviada", PRINTER_SILENT),
  );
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

async function warnAboutMissingPrinters(
  db: LocalDatabase,
  orderId: string,
  sentSince: string,
): Promise<void> {
  const warning = await describeMissingPrinters(db, orderId, sentSince).catch(() => null);
  if (warning) await showAlert("Comanda enviada", warning);
}

/**
 * Goes by the send's own tickets, since one run may have tried those of several orders while a later send's are still
 * being printed, and names the order, since a silent printer is given up only after seconds.
 */
async function warnAboutPrinting(
  db: LocalDatabase,
  orderId: string,
  { sentSince, sentUntil }: { sentSince: string; sentUntil: string },
  printing: Promise<PrintRunResult>,
): Promise<void> {
  const run = await printing.catch(() => null);
  const offer = run && (await offerBluetoothSetupAndRetry(db, run, { types: ["kitchen_ticket"] }));
  const waiting = (await loadUnprintedStations(db, orderId, sentSince, sentUntil)).filter(
    ({ hasPrinter }) => hasPrinter,
  );
  if (waiting.length === 0) return;
  const unaware = joinNames(waiting.filter(mustBeTold).map(({ station }) => station));
  const whomToTell = unaware && ` Avisa en persona: ${unaware} (${await loadOrderPlace(db, orderId)}).`;
  await showAlert("Comanda enviada", (offer?.message ?? PRINTER_SILENT) + whomToTell);
}
