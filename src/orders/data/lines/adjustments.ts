/*
 * Stores the discount or cancellation of an order or a line by deleting the earlier row of that
 * type and inserting a fresh one. Both statements run in the caller's transaction, so the old row
 * is not lost without its successor when that transaction rolls back.
 */
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { insertRow } from "#src/store/database/sql.ts";
import type { OrderRow } from "../../rules/orderRecords.ts";
import type { OrderAdjustmentType } from "../../rules/posRows.ts";

type Adjustment = {
  /** Null for an adjustment of the whole order. */
  lineId: string | null;
  type: OrderAdjustmentType;
  amount: number;
  reason: string;
};

/** An order, and each of its lines, holds one adjustment of a type. A discount of 0 only removes. */
export async function replaceOrderAdjustment(
  tx: LocalTransaction,
  order: OrderRow,
  adjustment: Adjustment,
): Promise<void> {
  // The line id is compared with `IS` because `= NULL` matches no row in SQLite, and a second
  // discount of the whole order would then pile up beside the first. The unary `+` keeps SQLite
  // from using an index on that column for this term.
  await tx.runAsync("DELETE FROM order_adjustments WHERE order_id = ? AND +order_line_id IS ? AND type = ?", [
    order.id,
    adjustment.lineId,
    adjustment.type,
  ]);
  // The type matters as well as the amount: cancelling a line worth 0 still inserts its row, which
  // holds the reason.
  const removesDiscount = adjustment.type === "discount" && adjustment.amount === 0;
  if (!removesDiscount) await insertOrderAdjustment(tx, order, adjustment);
}

async function insertOrderAdjustment(tx: LocalTransaction, order: OrderRow, adjustment: Adjustment) {
  await insertRow(tx, "order_adjustments", {
    id: createLocalId("adj"),
    organization_id: order.organization_id,
    branch_id: order.branch_id,
    order_id: order.id,
    order_line_id: adjustment.lineId,
    type: adjustment.type,
    amount: adjustment.amount,
    reason: adjustment.reason,
    created_at: nowIso(),
    sync_status: "pending",
  });
}
