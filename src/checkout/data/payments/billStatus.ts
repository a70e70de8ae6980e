import { serveOrderTickets, servePaidLines } from "#src/orders/data/kitchen/serving.ts";
import { updateOrder } from "#src/orders/data/orderState.ts";
import { refreshTableStatus } from "#src/orders/data/tables/tableStatus.ts";
import type { OrderDetails, OrderRow } from "#src/orders/rules/orderRecords.ts";
import { getOrderStatusAfterPaymentChange } from "#src/orders/rules/orderStatusRules.ts";
import type { OrderTotals } from "#src/orders/rules/orderTotals.ts";
import { deductInventoryForServedLines } from "#src/stock/data/stockDeduction.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { isActiveLine, isCountedPayment } from "#src/store/rules/orderVocabulary.ts";
import { chargedLines } from "../../rules/payments/paymentRules.ts";
import { earnLoyaltyPointsForOrder } from "./loyaltyPoints.ts";

type BillChanges = Partial<Pick<OrderRow, "status" | "closed_at">>;

export const AWAITING_PAYMENT: BillChanges = { status: "ready_for_payment", closed_at: null };

/** Stores the order's amounts and status, and brings its table in line. */
export async function writeBill(
  tx: LocalTransaction,
  order: OrderRow,
  { subtotal, tip, total }: Pick<OrderTotals, "subtotal" | "tip" | "total">,
  changes: BillChanges,
): Promise<void> {
  await updateOrder(tx, order.id, { subtotal, tip, total, ...changes });
  await refreshTableStatus(tx, order.table_id);
}

/** When a bill that is covered without a new payment was paid: corrected days later, it stays a sale of its day. */
export function lastPaidAt({ payments }: OrderDetails): string | undefined {
  return payments.findLast(isCountedPayment)?.createdAt;
}

interface Settlement {
  totals: OrderTotals;
  lineIds: readonly string[];
  at: string;
  /** When the bill counts as closed, and its dishes as served, unless it is `at`. */
  paidAt?: string;
}

/** What follows from money received: lines count as served, and a bill that is covered closes. */
export async function settleBill(
  tx: LocalTransaction,
  { order, lines }: OrderDetails,
  { totals, lineIds, at, paidAt = at }: Settlement,
): Promise<void> {
  const hasActiveLines = lines.some(isActiveLine);
  const status = getOrderStatusAfterPaymentChange({ balanceDue: totals.balanceDue, hasActiveLines });
  if (lineIds.length > 0 || status === "paid") {
    // Who pays the rest of a takeout by dishes pays for all of it. A table's free dessert may still be cooking.
    const paidIds = status === "paid" && order.service_type !== "table" ? [] : lineIds;
    await servePaidLines(
      tx,
      chargedLines(lines, paidIds).map((line) => line.id),
      paidAt,
    );
  }
  if (status !== "paid") return writeBill(tx, order, totals, { status });

  // A terminal may confirm long after the bill was paid otherwise; the sale stays on its day.
  const closedAt = order.status === "paid" ? (order.closed_at ?? paidAt) : paidAt;
  await writeBill(tx, order, totals, { status, closed_at: closedAt });
  await serveOrderTickets(tx, order.id, at);
  await deductInventoryForServedLines(tx, order.id, at);
  await earnLoyaltyPointsForOrder(tx, { order, subtotal: totals.subtotal, createdAt: at });
}
