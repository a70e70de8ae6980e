import {
  readCustomerNameFromPublicOrderNote,
  readDeliveryNotes,
  readPublicOrderIdFromNote,
} from "#src/customers/rules/publicOrderNote.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { formatOrderFolio } from "../../rules/orderFolio.ts";
import type {
  DeliveryOrderSummary,
  PlatformOrderSummary,
  TakeoutOrderSummary,
} from "../../rules/orderSummaries.ts";
import { IS_OPEN_ORDER } from "../statusSql.ts";

const SUMMARY_COLUMNS = `o.id, o.status, o.opened_at AS openedAt, o.total,
  (SELECT COALESCE(SUM(quantity), 0) FROM order_lines
   WHERE order_id = o.id AND status <> 'cancelled') AS itemCount`;

const OPEN_IN_BRANCH = `o.branch_id = ? AND o.status ${IS_OPEN_ORDER}`;

const NEWEST_FIRST = "ORDER BY o.opened_at DESC, o.rowid DESC";

type TakeoutRow = Omit<TakeoutOrderSummary, "folio" | "publicOrderId" | "customerName"> & {
  folio: number | null;
  note: string | null;
  customerName: string | null;
};

type DeliveryRow = Omit<DeliveryOrderSummary, "publicOrderId" | "notes"> & { notes: string | null };

export async function loadOpenTakeoutOrderSummaries(
  db: SqlHandle,
  branchId: string,
): Promise<TakeoutOrderSummary[]> {
  const rows = await db.getAllAsync<TakeoutRow>(
    `SELECT ${SUMMARY_COLUMNS}, o.subtotal, o.folio, o.note,
       o.customer_id AS customerId, customer.name AS customerName
     FROM orders o LEFT JOIN customers customer ON customer.id = o.customer_id
     WHERE ${OPEN_IN_BRANCH} AND o.service_type = 'takeout' AND +o.table_id IS NULL ${NEWEST_FIRST}`,
    branchId,
  );
  return rows.map(({ note, ...order }) => ({
    ...order,
    folio: formatOrderFolio(order.folio, order.id),
    publicOrderId: readPublicOrderIdFromNote(note),
    customerName: order.customerName || readCustomerNameFromPublicOrderNote(note),
  }));
}

export async function loadOpenDeliveryOrderSummaries(
  db: SqlHandle,
  branchId: string,
): Promise<DeliveryOrderSummary[]> {
  const rows = await db.getAllAsync<DeliveryRow>(
    `SELECT ${SUMMARY_COLUMNS}, o.subtotal, delivery.delivery_status AS deliveryStatus,
       delivery.customer_id AS customerId, delivery.customer_name AS customerName, delivery.phone,
       delivery.address, delivery.notes, delivery.driver_user_id AS driverUserId,
       driver.display_name AS driverName
     FROM orders o
     JOIN order_delivery_details delivery ON delivery.order_id = o.id
     LEFT JOIN users driver ON driver.id = delivery.driver_user_id
     WHERE ${OPEN_IN_BRANCH} AND o.service_type = 'delivery' ${NEWEST_FIRST}`,
    branchId,
  );
  return rows.map(({ notes, ...order }) => ({
    ...order,
    notes: readDeliveryNotes(notes),
    publicOrderId: readPublicOrderIdFromNote(notes),
  }));
}

/**
 * A platform's order is never charged here and may stay open for ever, so it is listed only while the
 * kitchen still has it. Each "+" makes SQLite start from the tickets and not from the open orders.
 */
export function loadOpenPlatformOrderSummaries(
  db: SqlHandle,
  branchId: string,
): Promise<PlatformOrderSummary[]> {
  return db.getAllAsync<PlatformOrderSummary>(
    `SELECT ${SUMMARY_COLUMNS}, o.source, COALESCE(o.note, '') AS customerName
     FROM orders o
     WHERE o.id IN (SELECT order_id FROM kitchen_tickets WHERE status NOT IN ('served', 'cancelled'))
       AND +o.branch_id = ? AND +o.status ${IS_OPEN_ORDER} AND o.source IN ('uber', 'rappi')
     ${NEWEST_FIRST}`,
    branchId,
  );
}

/** The online order that a local order was imported from, if any. */
export async function loadPublicOrderIdForOrder(db: SqlHandle, orderId: string): Promise<string | null> {
  const row = await db.getFirstAsync<{ note: string | null; notes: string | null }>(
    `SELECT o.note, delivery.notes
     FROM orders o LEFT JOIN order_delivery_details delivery ON delivery.order_id = o.id WHERE o.id = ?`,
    orderId,
  );
  return row && (readPublicOrderIdFromNote(row.note) ?? readPublicOrderIdFromNote(row.notes));
}
