import { type PrintRunOptions, processPendingPrintJobs } from "#src/printing/data/printJobAgent.ts";
import type { PrintRunResult } from "#src/printing/rules/jobs/printJobs.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { sendOrderToKitchen } from "./sendToKitchen.ts";
import type { ShownLine } from "./serving.ts";

interface SendOptions {
  /** The lines that the waiter sees. */
  shown?: readonly ShownLine[];
  /** Finds out what has to be known before the tickets leave. It must not reject. */
  beforePrinting?(db: LocalDatabase, orderId: string): Promise<void>;
}

/** Resolves once the send is stored; the waiter never waits for a printer unless he awaits `printing`. */
export async function sendOrderToKitchenAndPrint(
  db: LocalDatabase,
  orderId: string,
  { shown, beforePrinting = async () => {} }: SendOptions = {},
): Promise<{ printing: Promise<PrintRunResult> }> {
  await sendOrderToKitchen(db, orderId, shown);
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
