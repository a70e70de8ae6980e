import { createLock } from "#src/lib/createLock.ts";
import { processPendingPrintJobs } from "#src/printing/data/printJobAgent.ts";
import { type PrintRunResult, summarizePrintRun } from "#src/printing/rules/jobs/printJobs.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { sendOrderToKitchen } from "./sendToKitchen.ts";

const JOBS_PER_RUN = 10;

/** One run at a time, so that each reports on the jobs that were waiting when it was asked for. */
const onPrintChain = createLock();

/** Resolves once the send is stored; the waiter never waits for a printer unless he awaits `printing`. */
export async function sendOrderToKitchenAndPrint(
  db: LocalDatabase,
  orderId: string,
): Promise<{ printing: Promise<PrintRunResult> }> {
  await sendOrderToKitchen(db, orderId);
  requestSync("order_sent");
  return { printing: printKitchenTickets(db) };
}

/** Prints every waiting kitchen ticket and notice, after the runs asked for earlier have ended. */
export function printKitchenTickets(db: LocalDatabase): Promise<PrintRunResult> {
  return onPrintChain(() => drainKitchenTickets(db));
}

/** No timer comes back for what a full run leaves behind, so a full run is followed by another. */
async function drainKitchenTickets(db: LocalDatabase): Promise<PrintRunResult> {
  const run = await processPendingPrintJobs(db, { types: ["kitchen_ticket"], limit: JOBS_PER_RUN });
  if (run.processed < JOBS_PER_RUN) return run;
  const rest = await drainKitchenTickets(db);
  return summarizePrintRun(run.printed + rest.printed, [...run.errors, ...rest.errors]);
}
