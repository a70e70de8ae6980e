/*
 * Reads one row of current figures for each branch that is not deleted, in a single statement.
 * Sales of the day and of the week come from the same grouped query, joined twice with different
 * bounds, while the remaining figures are subqueries that run for the branch at hand.
 */
import { SHIFT_TOUCHES_PERIOD } from "#src/checkout/data/cash/shiftReads.ts";
import { OPEN_BILL_IDS, OWN_OPEN_ORDERS } from "#src/orders/data/lists/openBills.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { BranchStatusRow } from "../rules/builders/multiBranchReport.ts";
import type { Period } from "./reportScope.ts";

export type BranchStatus = BranchStatusRow & { weekOrderCount: number };

/**
 * Sums order totals by closing time, not payments. A branch that sold nothing has no row here,
 * hence the COALESCE around each joined figure.
 */
const SALES_BY_BRANCH = `
  SELECT branch_id, SUM(total) AS sales, COUNT(*) AS orderCount
  FROM orders WHERE status = 'paid' AND closed_at BETWEEN ? AND ? GROUP BY +branch_id`;

/**
 * Stock is low only below its minimum: 4 of 5 counts, 5 of 5 does not. Unconfirmed card payments
 * count whatever their age. SQLite refuses the statement if the index after INDEXED BY is gone.
 */
const BRANCH_STATUS = `
  SELECT b.id AS branchId, b.name AS branchName,
    COALESCE(today.sales, 0) AS todaySales, COALESCE(today.orderCount, 0) AS todayOrderCount,
    COALESCE(week.sales, 0) AS weekSales, COALESCE(week.orderCount, 0) AS weekOrderCount,
    (SELECT COALESCE(SUM(s.difference), 0) FROM cash_shifts s
     WHERE s.branch_id = b.id AND ${SHIFT_TOUCHES_PERIOD}) AS cashDifference,
    (SELECT COUNT(*) FROM orders WHERE id IN (${OPEN_BILL_IDS}) AND +branch_id = b.id) AS openOrderCount,
    (SELECT COUNT(*) FROM ingredients
     WHERE branch_id = b.id AND active = 1 AND track_stock = 1
       AND stock_quantity < min_stock_quantity) AS lowStockCount,
    (SELECT COUNT(*) FROM payment_terminals WHERE branch_id = b.id AND status = 'active') AS terminalCount,
    (SELECT COUNT(*) FROM payments
     WHERE branch_id = b.id AND status = 'pending_integrated' AND method = 'integrated_card') AS terminalIssueCount,
    (SELECT COUNT(*) FROM orders o INDEXED BY idx_orders_own_open
     CROSS JOIN order_delivery_details d ON d.order_id = o.id
     WHERE o.branch_id = b.id AND ${OWN_OPEN_ORDERS} AND o.service_type = 'delivery'
       AND d.delivery_status NOT IN ('delivered', 'cancelled')) AS activeDeliveryCount,
    (SELECT COUNT(*) FROM staff_shifts WHERE branch_id = b.id AND status = 'open') AS staffClockedInCount
  FROM branches b
  LEFT JOIN (${SALES_BY_BRANCH}) today ON today.branch_id = b.id
  LEFT JOIN (${SALES_BY_BRANCH}) week ON week.branch_id = b.id
  WHERE b.deleted_at IS NULL ORDER BY todaySales DESC, b.created_at, b.rowid`;

/** Every branch, whichever one the report is about, the best seller of the day first. */
export function loadBranchStatuses(db: SqlHandle, day: Period, week: Period): Promise<BranchStatus[]> {
  // Parameters are bound by position: those of the column list first, then the day for `today`,
  // then the week for `week`. A new placeholder in the text needs its value at the same place
  // here.
  return db.getAllAsync(BRANCH_STATUS, [...day, ...day, ...day, ...week]);
}
