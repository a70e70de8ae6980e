/*
 * Queues printed tickets for an order and returns the id of the job. The account and the customer
 * ticket follow a merged order to the one that now holds its bill, and insist on a printer. A
 * reprint stays with the order it was asked for, needs a reason and an authorized actor, and
 * writes its job and audit entry in one transaction.
 */
import { requireAuthorizedActor } from "#src/identity/data/audit.ts";
import { nowIso } from "#src/lib/dates.ts";
import { requiredText } from "#src/lib/text.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { enqueuePrintJob } from "./enqueuePrintJob.ts";
import { auditOrderChange } from "./orderAudit.ts";
import { loadOrderRow, loadStandingOrderRow } from "./orderRows.ts";

/**
 * Queues the bill that the table sees before paying, and gives the job's id. Nothing prints until a run. A colleague
 * may have merged the bill since the screen showed it: on paper too, it is the receiving one.
 */
export async function queueAccountTicketPrint(
  db: SqlHandle,
  { orderId, selfInvoiceUrl }: { orderId: string; selfInvoiceUrl?: string },
): Promise<string> {
  return enqueuePrintJob(db, await loadStandingOrderRow(db, orderId), {
    type: "account_ticket",
    payload: { selfInvoiceUrl },
    createdAt: nowIso(),
    requirePrinter: true,
  });
}

export async function queueCustomerTicketPrint(
  db: SqlHandle,
  { orderId }: { orderId: string },
): Promise<string> {
  // Differs from the account ticket in its type, its lack of a payload and its own message for a
  // missing printer.
  return enqueuePrintJob(db, await loadStandingOrderRow(db, orderId), {
    type: "customer_ticket",
    createdAt: nowIso(),
    requirePrinter: true,
    missingPrinterMessage: "Configura una impresora de caja para imprimir el ticket.",
  });
}

export async function queueCustomerTicketReprint(
  db: LocalDatabase,
  input: { orderId: string; reason: string; authorizedByUserId: string },
): Promise<string> {
  // Checked before the transaction opens, so a blank reason costs no database work.
  const reason = requiredText(input.reason, "Captura el motivo para reimprimir.");
  return withLocalTransaction(db, async (tx) => {
    const order = await loadOrderRow(tx, input.orderId);
    const actor = await requireAuthorizedActor(tx, input.authorizedByUserId, { action: "print.job.requeue" });
    // One instant serves both the job and its audit entry.
    const createdAt = nowIso();
    const type = "customer_ticket";
    // Leaves out requirePrinter, so the job is accepted with a null printer.
    const jobId = await enqueuePrintJob(tx, order, { type, payload: { reprint: true, reason }, createdAt });
    await auditOrderChange(tx, order, actor, {
      action: "print.job.requeued",
      entityType: "print_job",
      entityId: jobId,
      reason,
      metadata: { orderId: order.id, type, source: "reprint" },
      createdAt,
    });
    return jobId;
  });
}
