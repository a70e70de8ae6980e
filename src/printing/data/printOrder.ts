/*
 * Gathers an order from the local database and shapes it into what a ticket prints. The order row,
 * adjustments, active lines and payments are read side by side, then the lines' modifiers and
 * combo components, and the rules modules turn these rows into lines and totals. The ticket type
 * decides only which names are used and whether lines hidden from sales tickets appear; the
 * amounts are the same for each type. The column and join fragments for an order's place are
 * shared by the full load and by the short place description, so that both read the same fields.
 */
import { readCustomerNoteFromPublicOrderNote } from "#src/customers/rules/publicOrderNote.ts";
import { comboSurcharge } from "#src/orders/rules/menu/comboRules.ts";
import { formatOrderFolio } from "#src/orders/rules/orderFolio.ts";
import type { OrderLine, OrderPayment } from "#src/orders/rules/orderRecords.ts";
import { awaitedTip, calculateOrderTotals } from "#src/orders/rules/orderTotals.ts";
import { mapOrderLineRows, readOrderDiscount } from "#src/orders/rules/posRowMappers.ts";
import type {
  LineComboComponentRow,
  LineModifierRow,
  OrderAdjustmentRow,
  OrderLineRow,
} from "#src/orders/rules/posRows.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { orderContactId } from "#src/store/database/orderContact.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";
import { COUNTED_PAYMENT_STATUSES } from "#src/store/rules/orderVocabulary.ts";
import type { PrintOrder, PrintOrderLine } from "../rules/jobs/printJobContext.ts";
import type { PrintJobType } from "../rules/jobs/printJobs.ts";
import { describeOrderPlace, type OrderPlaceRow, placeOfOrder } from "../rules/orderPlace.ts";

interface PrintOrderRow extends OrderPlaceRow {
  folio: number | null;
  /**
   * SQLite has no boolean type: the IS NOT NULL test in the query arrives as 1 or 0.
   */
  has_delivery_details: number;
  waiter_name: string | null;
  guest_count: number;
  payment_method: string | null;
  subtotal: number;
  tip: number;
  total: number;
}

/**
 * Usable only in a query that also has ORDER_PLACE_JOINS, which brings in the table names and the
 * delivery alias used here.
 */
export const ORDER_PLACE_COLUMNS = `orders.service_type, orders.source, orders.note,
  dining_tables.number AS table_number, delivery.customer_name AS deliveryName, customers.name AS recordName`;

/**
 * Left joins, because an order without a table, a contact or delivery details must still give a
 * row.
 */
export const ORDER_PLACE_JOINS = `LEFT JOIN dining_tables ON dining_tables.id = orders.table_id
  LEFT JOIN customers ON customers.id = ${orderContactId("orders")}
  LEFT JOIN order_delivery_details delivery ON delivery.order_id = orders.id`;

/**
 * The rowid settles the order of rows created at the same instant, so a ticket lists them the same
 * way each time.
 */
const OLDEST_FIRST = "ORDER BY created_at, rowid";

/** The order as a ticket of that type words it: in the kitchen's names, or in the customer's. */
export async function loadPrintOrder(
  db: SqlHandle,
  orderId: string,
  type: PrintJobType,
): Promise<PrintOrder | null> {
  const [row, adjustments, lineRows, payments] = await Promise.all([
    findOrderRow(db, orderId),
    loadAdjustments(db, orderId),
    loadActiveLines(db, orderId),
    loadPayments(db, orderId),
  ]);
  // Without an order the other three reads merely come back empty, so this row alone tells whether
  // it exists.
  if (!row) return null;
  // Has to wait for the first batch, since modifiers and components are looked up by line id.
  const [modifiers, components] = await loadChoices(db, lineRows);
  const lines = mapOrderLineRows(lineRows, modifiers, adjustments, [], components);
  const orderDiscountAmount = readOrderDiscount(adjustments).amount;
  const isForKitchen = type === "kitchen_ticket";
  const unpaidTip = awaitedTip(row.tip, payments);
  // Works on all active lines, including those a customer ticket leaves out further down, so
  // hiding a line does not change the discount.
  const { discount, tip, paid } = calculateOrderTotals(lines, row.tip, { orderDiscountAmount, payments });

  // The stored total is adjusted rather than recomputed: the stored tip gives way to the
  // calculated one, and a tip still awaited is left out of both tip and total. With a stored total
  // of 11000, a stored and calculated tip of 1000 and 400 of it awaited, the ticket shows a tip of
  // 600 and a total of 10600.
  return {
    id: orderId,
    folio: formatOrderFolio(row.folio, orderId),
    serviceType: row.service_type,
    hasDeliveryDetails: row.has_delivery_details === 1,
    ...placeOfOrder(orderId, row),
    waiterName: row.waiter_name,
    guestCount: row.guest_count,
    customerNote: readCustomerNoteFromPublicOrderNote(row.note),
    paymentMethod: row.payment_method ?? undefined,
    subtotal: row.subtotal,
    discount,
    tip: tip - unpaidTip,
    total: row.total + tip - row.tip - unpaidTip,
    paid,
    lines: lines
      .filter((line) => isForKitchen || line.showOnSalesTicket)
      .map((line) => toPrintLine(line, isForKitchen ? "kitchenName" : "customerName")),
  };
}

/** "Mesa 4", "Para llevar · Sofía · #6GK8". */
export async function loadOrderPlace(db: SqlHandle, orderId: string): Promise<string | null> {
  const row = await db.getFirstAsync<OrderPlaceRow>(
    `SELECT ${ORDER_PLACE_COLUMNS} FROM orders ${ORDER_PLACE_JOINS} WHERE orders.id = ?`,
    orderId,
  );
  return row && describeOrderPlace(orderId, row);
}

/** An annulled or still pending payment names the method only while no other has gone through. */
function findOrderRow(db: SqlHandle, orderId: string) {
  // The status test yields 1 or 0, so sorting it in descending order puts counted payments ahead
  // of newer ones that do not count. Its placeholder stands before the one for the order id, and
  // the parameters must keep that order.
  return db.getFirstAsync<PrintOrderRow>(
    `SELECT orders.folio, orders.guest_count, orders.subtotal, orders.tip, orders.total,
       ${ORDER_PLACE_COLUMNS}, users.display_name AS waiter_name,
       delivery.order_id IS NOT NULL AS has_delivery_details,
       (SELECT method FROM payments WHERE order_id = orders.id
        ORDER BY payments.status ${IN_LIST} DESC, payments.created_at DESC, payments.rowid DESC
        LIMIT 1) AS payment_method
     FROM orders ${ORDER_PLACE_JOINS}
     LEFT JOIN users ON users.id = orders.opened_by_user_id
     WHERE orders.id = ?`,
    [sqlList(COUNTED_PAYMENT_STATUSES), orderId],
  );
}

function loadPayments(db: SqlHandle, orderId: string) {
  // Reads payments of every status, because the tip still awaited is worked out from the same list
  // as the amount paid.
  return db.getAllAsync<Pick<OrderPayment, "amount" | "tipAmount" | "status">>(
    "SELECT amount, tip_amount AS tipAmount, status FROM payments WHERE order_id = ?",
    orderId,
  );
}

function loadAdjustments(db: SqlHandle, orderId: string) {
  // Adjustments of cancelled lines come along too, although loadActiveLines leaves those lines
  // out.
  return db.getAllAsync<OrderAdjustmentRow>("SELECT * FROM order_adjustments WHERE order_id = ?", orderId);
}

function loadActiveLines(db: SqlHandle, orderId: string) {
  return db.getAllAsync<OrderLineRow>(
    `SELECT * FROM order_lines WHERE order_id = ? AND status <> 'cancelled' ${OLDEST_FIRST}`,
    orderId,
  );
}

function loadChoices(db: SqlHandle, lines: readonly OrderLineRow[]) {
  const lineIds = sqlList(lines.map(({ id }) => id));
  // Each query takes the whole id list as its single parameter, so two reads serve however many
  // lines there are.
  const ofLines = `WHERE order_line_id ${IN_LIST} ${OLDEST_FIRST}`;
  return Promise.all([
    db.getAllAsync<LineModifierRow>(`SELECT * FROM order_line_modifiers ${ofLines}`, lineIds),
    db.getAllAsync<LineComboComponentRow>(`SELECT * FROM order_line_combo_components ${ofLines}`, lineIds),
  ]);
}

/**
 * The same name field is used for the line and its combo components, so one ticket never mixes
 * kitchen and customer names.
 */
function toPrintLine(line: OrderLine, nameField: "kitchenName" | "customerName"): PrintOrderLine {
  // The spread comes first so that the name and discount below replace the line's own values.
  return {
    ...line,
    name: line[nameField],
    // What was really deducted, which is never more than the line is worth.
    discountAmount: calculateOrderTotals([line]).discount,
    comboComponents: line.comboComponents.map((component) => ({
      ...component,
      name: component[nameField],
      extraPrice: comboSurcharge(component),
    })),
  };
}
