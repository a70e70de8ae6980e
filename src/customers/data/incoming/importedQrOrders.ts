import { OWN_OPEN_ORDERS } from "#src/orders/data/lists/openBills.ts";
import { loadOrderRow } from "#src/orders/data/orderRows.ts";
import { updateOrder } from "#src/orders/data/orderState.ts";
import type { LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { getSchemaMeta, setSchemaMeta } from "#src/store/database/schemaMeta.ts";
import { selectValue } from "#src/store/database/sql.ts";
import type { QrOrder } from "../../rules/tableRequests.ts";
import { sharedOrderId } from "./requestedLines.ts";

// A line of the bill's note tells the other devices that a QR order is on it. Their edits can overwrite
// that note, so the device that imported the order also keeps a receipt of its own.
const marker = (qrOrderId: string) => `Pedido QR: ${qrOrderId}`;
const receiptKey = (qrOrderId: string) => `qr_order_accepted:${qrOrderId}`;

const HAS_MARKER = "instr(o.note || char(10), ? || char(10)) > 0";

export async function rememberQrOrder(
  tx: LocalTransaction,
  qrOrderId: string,
  billId: string,
): Promise<void> {
  const { note } = await loadOrderRow(tx, billId);
  await updateOrder(tx, billId, { note: [note, marker(qrOrderId)].filter(Boolean).join("\n") });
  await setSchemaMeta(tx, receiptKey(qrOrderId), billId);
}

/** The bill that has received the order, on any device. It may have changed table or been paid since. */
export async function findBillOfQrOrder(db: SqlHandle, { id, createdAt }: QrOrder): Promise<string | null> {
  return (
    (await getSchemaMeta(db, receiptKey(id))) ??
    selectValue<string>(
      db,
      `SELECT id FROM orders WHERE id = ?
       UNION ALL
       SELECT id FROM orders o INDEXED BY idx_orders_own_open WHERE ${OWN_OPEN_ORDERS} AND ${HAS_MARKER}
       UNION ALL
       SELECT id FROM orders o INDEXED BY idx_orders_closed WHERE closed_at >= ? AND ${HAS_MARKER}`,
      [sharedOrderId(id), marker(id), createdAt, marker(id)],
    )
  );
}
