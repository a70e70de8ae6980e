/*
 * Reads order lines and what hangs on them: modifiers, combo components and shares of payments.
 * The loaders that take several ids go through one helper, which binds the whole list as a single
 * parameter and skips the query when the list is empty. Lines and their parts come back in the
 * order they were inserted, and amounts paid count only payments in a counted status.
 */
import { sumBy } from "#src/lib/numbers.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";
import { IS_COUNTED_PAYMENT, inStatuses } from "#src/store/database/statusSql.ts";
import type { OrderLineStatus } from "#src/store/rules/orderVocabulary.ts";
import type {
  LineComboComponentRow,
  LineModifierRow,
  OrderLineRow,
  PaymentLineRow,
} from "../../rules/posRows.ts";

const SELECT_LINES = `
  SELECT id, organization_id, branch_id, order_id, menu_item_id, name, kitchen_name, customer_name,
    quantity, unit_price, tax_rate_bps, station, show_on_sales_ticket, requires_preparation,
    preparation_area_id, preparation_area_name, course, expected_prep_minutes, status, notes,
    created_at, sent_at, fired_at, ready_at, served_at, revision
  FROM order_lines`;

/** The rows of one action share their instant, so the order of insertion breaks the tie. */
const OLDEST_FIRST = "ORDER BY created_at, rowid";

/** An order's lines, oldest first: all of them, or those in the given statuses. */
export function loadOrderLineRows(
  db: SqlHandle,
  orderId: string,
  statuses?: readonly OrderLineStatus[],
): Promise<OrderLineRow[]> {
  return loadLineRowsOfOrders(db, [orderId], statuses);
}

export function loadLineRowsOfOrders(
  db: SqlHandle,
  orderIds: readonly string[],
  statuses?: readonly OrderLineStatus[],
): Promise<OrderLineRow[]> {
  // Leaving out the statuses means all lines. An empty array is not the same: it is truthy, so the
  // filter is still added.
  const ofStatus = statuses ? `AND status ${inStatuses(statuses)}` : "";
  // The status condition is part of the SQL text, because selectByIds binds nothing but the ids.
  return selectByIds(db, `${SELECT_LINES} WHERE order_id ${IN_LIST} ${ofStatus} ${OLDEST_FIRST}`, orderIds);
}

/**
 * For callers that can go on without the line; loadOrderLineRow is for those that can't.
 */
export function findOrderLineRow(db: SqlHandle, lineId: string): Promise<OrderLineRow | null> {
  return db.getFirstAsync<OrderLineRow>(`${SELECT_LINES} WHERE id = ?`, lineId);
}

export async function loadOrderLineRow(db: SqlHandle, lineId: string): Promise<OrderLineRow> {
  const line = await findOrderLineRow(db, lineId);
  if (!line) throw new Error("La línea no existe.");
  return line;
}

/**
 * Rows of several lines come back in one list sorted by time, not grouped by line, so a caller
 * with more than one id has to sort them out by order_line_id.
 */
export function loadLineModifierRows(db: SqlHandle, lineIds: readonly string[]): Promise<LineModifierRow[]> {
  return selectByIds(
    db,
    `SELECT id, order_line_id, modifier_group_id, modifier_id, group_name, name, price_delta
     FROM order_line_modifiers WHERE order_line_id ${IN_LIST} ${OLDEST_FIRST}`,
    lineIds,
  );
}

export function loadLineComboComponentRows(
  db: SqlHandle,
  lineIds: readonly string[],
): Promise<LineComboComponentRow[]> {
  return selectByIds(
    db,
    `SELECT id, order_line_id, combo_group_id, combo_option_id, menu_item_id, group_name, name,
       kitchen_name, customer_name, quantity, included_quantity, extra_price
     FROM order_line_combo_components WHERE order_line_id ${IN_LIST} ${OLDEST_FIRST}`,
    lineIds,
  );
}

/**
 * One payment can be split over several lines, so the amount is taken from the share and the
 * status from its payment. Shares of a payment whose status doesn't count are left out.
 */
export function loadCountedPaymentLineRows(
  db: SqlHandle,
  lineIds: readonly string[],
): Promise<PaymentLineRow[]> {
  return selectByIds(
    db,
    `SELECT share.id, share.order_line_id, share.amount
     FROM payment_lines share JOIN payments payment ON payment.id = share.payment_id
     WHERE share.order_line_id ${IN_LIST} AND payment.status ${IS_COUNTED_PAYMENT}
     ORDER BY share.created_at, share.rowid`,
    lineIds,
  );
}

/**
 * Two counted shares of 300 and 200 give 500; a third share, of a payment that doesn't count,
 * changes nothing.
 */
export async function loadLinePaidAmount(db: SqlHandle, lineId: string): Promise<number> {
  return sumBy(await loadCountedPaymentLineRows(db, [lineId]), (share) => share.amount);
}

/**
 * Any positive amount blocks the cancellation, even if it covers just a part of the line.
 */
export async function assertLineIsUnpaid(db: SqlHandle, lineId: string): Promise<void> {
  if ((await loadLinePaidAmount(db, lineId)) > 0) {
    throw new Error("No se puede cancelar una línea con pagos aplicados.");
  }
}

/**
 * The SQL must have exactly one placeholder, the one for the ids. Row is merely asserted by the
 * caller: nothing checks that the selected columns match it.
 */
async function selectByIds<Row>(db: SqlHandle, sql: string, ids: readonly string[]): Promise<Row[]> {
  return ids.length === 0 ? [] : db.getAllAsync<Row>(sql, sqlList(ids));
}
