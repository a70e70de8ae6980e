import { type PrintRunOptions, processPendingPrintJobs } from "#src/printing/data/printJobAgent.ts";
import type { PrintRunResult } from "#src/printing/rules/jobs/printJobs.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { sendOrderToKitchen } from "./sendToKitchen.ts";

/**
 * Resolves once the send is stored; the waiter never waits for a printer unless he awaits `printing`. What has to be
 * known before the tickets leave goes into `beforePrinting`, which must not reject.
 */
export async function sendOrderToKitchenAndPrint(
  db: LocalDatabase,
  orderId: string,
  beforePrinting: (db: LocalDatabase, orderId: string) => Promise<void> = async () => {},
): Promise<{ printing: Promise<PrintRunResult> }> {
  await sendOrderToKitchen(db, orderId);
  requestSync("order_sent");
  return { printing: beforePrinting(db, orderId).then(() => printKitchenTickets(db)) };
}

/**
 * Prints every waiting kitchen ticket and notice, or those of one job's printer. Without a limit, since no
 * timer comes back for what a run leaves behind.
 */
export function printKitchenTickets(
  db: LocalDatabase,
  { printerOfJob }: Pick<PrintRunOptions, "printerOfJob"> = {},
): Promise<PrintRunResult> {
  const limit = Number.POSITIVE_INFINITY;
  return processPendingPrintJobs(db, { types: ["kitchen_ticket"], limit, printerOfJob });
}
