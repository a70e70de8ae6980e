import { wait } from "#src/lib/wait.ts";
import { loadStandingOrderRow } from "#src/orders/data/orderRows.ts";
import { parsePrintJobPayload } from "#src/printing/rules/jobs/printJobs.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { updateById } from "#src/store/database/sql.ts";
import { syncLocalChangesWithBackend } from "#src/sync/data/syncRun.ts";
import { createSelfInvoiceTicketPublicUrl } from "../../api/selfInvoiceLink.ts";

/** The link takes four requests. The customer is waiting for the paper, and a silent line may never answer. */
const LINK_LIMIT_MS = 10_000;

interface TicketToInvoice {
  db: LocalDatabase;
  orderId: string;
  syncLocalChanges?: (db: LocalDatabase) => Promise<unknown>;
  createPublicUrl?: typeof createSelfInvoiceTicketPublicUrl;
  attachToPrint?: typeof attachSelfInvoiceUrlToPendingCustomerTicketPrint;
}

/** Tells whether the waiting ticket got its link. The server gives one only for a sale that it knows. */
export async function attachSelfInvoiceUrlToPaidCustomerTicket({
  db,
  orderId,
  syncLocalChanges = syncLocalChangesWithBackend,
  createPublicUrl = createSelfInvoiceTicketPublicUrl,
  attachToPrint = attachSelfInvoiceUrlToPendingCustomerTicketPrint,
}: TicketToInvoice): Promise<boolean> {
  const asked = syncLocalChanges(db).then(async () => {
    // The bill may have been merged, also by what this run brought: its ticket went along.
    const { id } = await loadStandingOrderRow(db, orderId);
    return { orderId: id, selfInvoiceUrl: await createPublicUrl({ orderId: id }) };
  });
  const link = await Promise.race([asked, wait(LINK_LIMIT_MS)]);
  if (!link?.selfInvoiceUrl) return false;
  return attachToPrint(db, { orderId: link.orderId, selfInvoiceUrl: link.selfInvoiceUrl });
}

async function attachSelfInvoiceUrlToPendingCustomerTicketPrint(
  db: SqlHandle,
  { orderId, selfInvoiceUrl: link }: { orderId: string; selfInvoiceUrl: string },
): Promise<boolean> {
  const selfInvoiceUrl = link.trim();
  if (!selfInvoiceUrl) return false;
  const job = await db.getFirstAsync<{ id: string; payload: string }>(
    `SELECT id, payload FROM print_jobs
     WHERE order_id = ? AND type = 'customer_ticket' AND status IN ('pending', 'retrying')
     ORDER BY created_at DESC, rowid DESC LIMIT 1`,
    orderId,
  );
  if (!job) return false;
  const payload = JSON.stringify({ ...parsePrintJobPayload(job.payload), orderId, selfInvoiceUrl });
  return updateById(db, "print_jobs", job.id, { payload });
}
