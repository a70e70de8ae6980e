import type { PrintRunResult } from "#src/printing/rules/jobs/printJobs.ts";
import { offerBluetoothSetupAndRetry } from "#src/printing/screens/bluetooth/bluetoothSetupRetry.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { sendOrderToKitchenAndPrint } from "../../data/kitchen/kitchenDispatch.ts";
import { loadStationsWithoutPrinter } from "../../data/kitchen/kitchenNotices.ts";
import { describeStationsWithoutPrinter } from "../../rules/kitchen/stationsWithoutPrinter.ts";

const PRINTER_SILENT =
  "La orden se envio a cocina, pero una impresora no respondio. Revisa la cola de impresión de este equipo.";

/** Resolves once the order is sent. Whatever doesn't print is reported in a dialog, whenever that is known. */
export async function sendOrderWithPrintWarning(db: LocalDatabase, orderId: string): Promise<void> {
  const { printing } = await sendOrderToKitchenAndPrint(db, orderId);
  void warnAboutStations(db, orderId);
  void warnAboutPrinting(db, printing);
}

async function warnAboutStations(db: LocalDatabase, orderId: string): Promise<void> {
  const stations = await loadStationsWithoutPrinter(db, orderId).catch(() => []);
  const warning = describeStationsWithoutPrinter(stations);
  if (warning) await showAlert("Comanda enviada", warning);
}

async function warnAboutPrinting(db: LocalDatabase, printing: Promise<PrintRunResult>): Promise<void> {
  const warning = await printing.then((run) => printWarningOf(db, run)).catch(() => PRINTER_SILENT);
  if (warning) await showAlert("Comanda enviada", warning);
}

async function printWarningOf(db: LocalDatabase, run: PrintRunResult): Promise<string | null> {
  if (run.status !== "partial_error") return null;
  const offer = await offerBluetoothSetupAndRetry(db, run, { types: ["kitchen_ticket"] });
  return offer.status === "none" ? PRINTER_SILENT : offer.message;
}
