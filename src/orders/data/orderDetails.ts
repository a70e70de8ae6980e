/*
 * Puts together all that is known of one order: its row, lines, payments, discounts and totals.
 * Reads go in two rounds, since modifiers, combo components and payment lines are looked up by the
 * line ids of the first. A separate step with no database access then maps the rows and works out
 * the totals. Screens come in by order or table id, writes with a row they already hold, and both
 * share those steps.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { readTogether } from "#src/store/database/queue.ts";
import type { OrderDetails, OrderRow } from "../rules/orderRecords.ts";
import { calculateOrderTotals } from "../rules/orderTotals.ts";
import { mapOrderLineRows, mapPaymentRows, readOrderDiscount } from "../rules/posRowMappers.ts";
import {
  loadCountedPaymentLineRows,
  loadLineComboComponentRows,
  loadLineModifierRows,
  loadOrderLineRows,
} from "./lines/lineRows.ts";
import {
  findOpenOrderIdForTable,
  findOrderRow,
  loadOrderAdjustmentRows,
  loadOrderPaymentRows,
} from "./orderRows.ts";

/** The order of that id in any status, else the table's open order: the shown one while it is open. */
export function loadOrderDetails(
  db: SqlHandle,
  {
    orderId,
    tableId,
    shownOrderId,
  }: { orderId?: string | null; tableId?: string | null; shownOrderId?: string },
): Promise<OrderDetails | null> {
  return readTogether(db, async (db) => {
    // An order id wins over a table, and an empty one counts as missing.
    const id = orderId || (tableId && (await findOpenOrderIdForTable(db, tableId, shownOrderId)));
    if (!id) return null;
    // The parts are read alongside the row, not after it. For an id with no order they are dropped
    // and the result is null.
    const [order, parts] = await Promise.all([findOrderRow(db, id), loadOrderParts(db, id)]);
    return order && buildDetails(order, parts);
  });
}

/** For a write that has already read and checked the order's row. */
export async function loadDetailsOfOrder(db: SqlHandle, order: OrderRow): Promise<OrderDetails> {
  return buildDetails(order, await loadOrderParts(db, order.id));
}

/**
 * Follows what the loader returns, so a part added there reaches `buildDetails` without a second
 * declaration.
 */
type OrderParts = Awaited<ReturnType<typeof loadOrderParts>>;

async function loadOrderParts(db: SqlHandle, orderId: string) {
  const [lineRows, paymentRows, adjustments] = await Promise.all([
    loadOrderLineRows(db, orderId),
    loadOrderPaymentRows(db, orderId),
    loadOrderAdjustmentRows(db, orderId),
  ]);
  const lineIds = lineRows.map((line) => line.id);
  const [modifiers, components, paymentLines] = await Promise.all([
    loadLineModifierRows(db, lineIds),
    loadLineComboComponentRows(db, lineIds),
    loadCountedPaymentLineRows(db, lineIds),
  ]);
  return { lineRows, paymentRows, adjustments, modifiers, components, paymentLines };
}

function buildDetails(order: OrderRow, parts: OrderParts): OrderDetails {
  const { lineRows, modifiers, adjustments, paymentLines, components } = parts;
  const payments = mapPaymentRows(parts.paymentRows);
  const lines = mapOrderLineRows(lineRows, modifiers, adjustments, paymentLines, components);
  const { amount: orderDiscountAmount, reason: orderDiscountReason } = readOrderDiscount(adjustments);
  // Totals are worked out anew from the lines, tip, discount and payments, and not taken from the
  // amounts stored in the row.
  const totals = calculateOrderTotals(lines, order.tip, { orderDiscountAmount, payments });
  return { order, lines, payments, totals, orderDiscountAmount, orderDiscountReason };
}
