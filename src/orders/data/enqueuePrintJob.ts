import { createLocalId } from "#src/lib/ids.ts";
import { resolvePrinterForQueuedJob } from "#src/printing/data/printerRouting.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow } from "#src/store/database/sql.ts";
import type { OrderRow } from "../rules/orderRecords.ts";

type KitchenDestination = {
  station: string;
  preparationAreaId: string | null;
  preparationAreaName: string | null;
};

type OrderPrintJob = {
  type: "kitchen_ticket" | "account_ticket" | "customer_ticket";
  /** Besides the order's id, which every payload carries. A kitchen ticket's chooses its printer. */
  payload?: Partial<KitchenDestination> & Record<string, unknown>;
  createdAt: string;
  requirePrinter?: boolean;
  missingPrinterMessage?: string;
};

const MISSING_PRINTER_MESSAGE = "Configura una impresora de caja LAN para imprimir cuentas.";

/** Gives the job's id. A job that needs no printer and finds none is queued all the same, and expires. */
export async function enqueuePrintJob(
  db: SqlHandle,
  order: Pick<OrderRow, "id" | "organization_id" | "branch_id">,
  { type, payload, createdAt, requirePrinter, missingPrinterMessage }: OrderPrintJob,
): Promise<string> {
  const printerId = await resolvePrinterForQueuedJob(db, {
    branchId: order.branch_id,
    type,
    station: payload?.station,
    preparationAreaId: payload?.preparationAreaId,
  });
  if (requirePrinter && !printerId) throw new Error(missingPrinterMessage ?? MISSING_PRINTER_MESSAGE);

  const id = createLocalId("print");
  await insertRow(db, "print_jobs", {
    id,
    organization_id: order.organization_id,
    branch_id: order.branch_id,
    printer_id: printerId,
    order_id: order.id,
    type,
    status: "pending",
    payload: JSON.stringify({ orderId: order.id, ...payload }),
    attempts: 0,
    created_at: createdAt,
  });
  return id;
}
