/*
 * Builds the lists of open orders that sit at no table: takeout, own deliveries and platform
 * orders. The three share the summary columns and the newest-first order. The first two also share
 * the join and the open-in-branch condition, then turn raw rows into summaries by formatting the
 * folio, reading the online id from a note and resolving the customer name. Platform rows are
 * returned as SQL gives them. A last lookup finds the online origin of a single order.
 */
import { readDeliveryNotes, readPublicOrderIdFromNote } from "#src/customers/rules/publicOrderNote.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { WAS_SENT } from "#src/store/database/statusSql.ts";
import { type OrderCustomerRow, orderCustomerName } from "../../rules/orderCustomer.ts";
import { formatOrderFolio } from "../../rules/orderFolio.ts";
import type {
  DeliveryOrderSummary,
  PlatformOrderSummary,
  TakeoutOrderSummary,
} from "../../rules/orderSummaries.ts";
import { type DeliveryStatus, resolveDeliveryStatus } from "../../rules/pedidos/deliveryOrderRules.ts";
import { CUSTOMER_COLUMNS, CUSTOMER_JOINS } from "../customerNames.ts";
import { HAS_DISH_IN_KITCHEN, IS_BILL, OWN_OPEN_ORDERS, PLATFORM_ORDERS_IN_KITCHEN } from "./openBills.ts";

/** The status picks the row's one button: it is `open` while a line is unsent, and no longer once all were sent. */
const SUMMARY_COLUMNS = `o.id, o.opened_at AS openedAt, o.total,
  CASE WHEN EXISTS (SELECT 1 FROM order_lines WHERE order_id = o.id AND status = 'draft') THEN 'open'
    WHEN o.status = 'open' AND EXISTS (SELECT 1 FROM order_lines WHERE order_id = o.id AND status ${WAS_SENT})
    THEN 'sent' ELSE o.status END AS status,
  (SELECT COALESCE(SUM(quantity), 0) FROM order_lines
   WHERE order_id = o.id AND status <> 'cancelled') AS itemCount`;

/**
 * `INDEXED BY` makes SQLite refuse the query when it can't use that index, so any WHERE put after
 * this must keep the `OWN_OPEN_ORDERS` condition.
 */
const ORDERS_AND_CUSTOMERS = `orders o INDEXED BY idx_orders_own_open ${CUSTOMER_JOINS}`;

const OPEN_IN_BRANCH = `o.branch_id = ? AND ${OWN_OPEN_ORDERS}`;

/**
 * The rowid settles ties between orders opened at the same instant.
 */
const NEWEST_FIRST = "ORDER BY o.opened_at DESC, o.rowid DESC";

type SummaryRow<Summary extends TakeoutOrderSummary | DeliveryOrderSummary> = OrderCustomerRow &
  Omit<Summary, "folio" | "publicOrderId" | "customerName"> & { folio: number | null };

/**
 * `storedStatus` is null when the order has no delivery details here, and `isInKitchen` is
 * SQLite's 1 or 0.
 */
type DeliveryRow = Omit<SummaryRow<DeliveryOrderSummary>, "notes" | "deliveryStatus" | "takenElsewhere"> & {
  storedStatus: DeliveryStatus | null;
  isInKitchen: number;
  notes: string | null;
};

/** Every open order that neither a table nor the delivery list shows. */
export async function loadOpenTakeoutOrderSummaries(
  db: SqlHandle,
  branchId: string,
): Promise<TakeoutOrderSummary[]> {
  // An order whose stored status is `open` is listed even while empty. With another open status it
  // needs an active line or a payment.
  const rows = await db.getAllAsync<SummaryRow<TakeoutOrderSummary>>(
    `SELECT ${SUMMARY_COLUMNS}, ${CUSTOMER_COLUMNS}, o.subtotal, o.folio, o.customer_id AS customerId
     FROM ${ORDERS_AND_CUSTOMERS}
     WHERE ${OPEN_IN_BRANCH} AND o.service_type <> 'delivery' AND o.table_id IS NULL
       AND (o.status = 'open' OR ${IS_BILL}) ${NEWEST_FIRST}`,
    branchId,
  );
  return rows.map((order) => ({
    ...order,
    folio: formatOrderFolio(order.folio, order.id),
    publicOrderId: readPublicOrderIdFromNote(order.note),
    customerName: orderCustomerName(order),
  }));
}

/**
 * A delivery's details stay on the device that took it. The others show its customer's record instead, and
 * list it from its first product on.
 */
export async function loadOpenDeliveryOrderSummaries(
  db: SqlHandle,
  branchId: string,
): Promise<DeliveryOrderSummary[]> {
  // An empty delivery is listed only if its details are on this device. Otherwise it waits for a
  // line or payment. The `delivery` and `customer` names come from the shared joins, which is why
  // the driver's join can follow them.
  const rows = await db.getAllAsync<DeliveryRow>(
    `SELECT ${SUMMARY_COLUMNS}, ${CUSTOMER_COLUMNS}, o.subtotal, o.folio,
       delivery.delivery_status AS storedStatus, ${HAS_DISH_IN_KITCHEN} AS isInKitchen,
       COALESCE(delivery.customer_id, o.customer_id) AS customerId,
       COALESCE(delivery.phone, customer.phone, '') AS phone,
       COALESCE(delivery.address, customer.address, '') AS address,
       delivery.notes, delivery.driver_user_id AS driverUserId, driver.display_name AS driverName
     FROM ${ORDERS_AND_CUSTOMERS}
     LEFT JOIN users driver ON driver.id = delivery.driver_user_id
     WHERE ${OPEN_IN_BRANCH} AND o.service_type = 'delivery'
       AND ((o.status = 'open' AND delivery.order_id IS NOT NULL) OR ${IS_BILL}) ${NEWEST_FIRST}`,
    branchId,
  );
  // Takes the three raw columns out of the row so that they don't reach the summary as they are.
  // The order's own note is read for the online id only when the delivery has null notes; an empty
  // text still counts as notes.
  return rows.map(({ notes, storedStatus, isInKitchen, ...order }) => ({
    ...order,
    folio: formatOrderFolio(order.folio, order.id),
    deliveryStatus: resolveDeliveryStatus(order.status, storedStatus, isInKitchen === 1),
    takenElsewhere: storedStatus === null,
    notes: readDeliveryNotes(notes),
    publicOrderId: readPublicOrderIdFromNote(notes ?? order.note),
    customerName: orderCustomerName(order),
  }));
}

/** A platform's order is listed only while the kitchen still has it. */
export function loadOpenPlatformOrderSummaries(
  db: SqlHandle,
  branchId: string,
): Promise<PlatformOrderSummary[]> {
  // The "+" before the branch keeps SQLite from choosing an index on it, in line with the
  // condition before it. The order's note serves as the customer name.
  return db.getAllAsync<PlatformOrderSummary>(
    `SELECT ${SUMMARY_COLUMNS}, o.source, COALESCE(o.note, '') AS customerName
     FROM orders o WHERE ${PLATFORM_ORDERS_IN_KITCHEN} AND +o.branch_id = ? ${NEWEST_FIRST}`,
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
  // An unknown order gives null. The delivery notes are tried only when the order's note yields no
  // id.
  return row && (readPublicOrderIdFromNote(row.note) ?? readPublicOrderIdFromNote(row.notes));
}
