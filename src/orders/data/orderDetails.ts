import type { SqlHandle } from "#src/store/database/localDatabase.ts";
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

/** The order of that id in any status, else the table's open order. */
export async function loadOrderDetails(
  db: SqlHandle,
  { orderId, tableId }: { orderId?: string | null; tableId?: string | null },
): Promise<OrderDetails | null> {
  const id = orderId || (tableId && (await findOpenOrderIdForTable(db, tableId)));
  const order = id ? await findOrderRow(db, id) : null;
  return order && loadDetailsOfOrder(db, order);
}

/** For a write that has already read and checked the order's row. */
export async function loadDetailsOfOrder(db: SqlHandle, order: OrderRow): Promise<OrderDetails> {
  const lineRows = await loadOrderLineRows(db, order.id);
  const payments = mapPaymentRows(await loadOrderPaymentRows(db, order.id));
  const adjustments = await loadOrderAdjustmentRows(db, order.id);

  const lineIds = lineRows.map((line) => line.id);
  const modifiers = await loadLineModifierRows(db, lineIds);
  const components = await loadLineComboComponentRows(db, lineIds);
  const paymentLines = await loadCountedPaymentLineRows(db, lineIds);

  const lines = mapOrderLineRows(lineRows, modifiers, adjustments, paymentLines, components);
  const { amount: orderDiscountAmount, reason: orderDiscountReason } = readOrderDiscount(adjustments);
  const totals = calculateOrderTotals(lines, order.tip, { orderDiscountAmount, payments });
  return { order, lines, payments, totals, orderDiscountAmount, orderDiscountReason };
}
