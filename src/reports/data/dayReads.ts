/*
 * Reads what happened in a period, and what is open now, from the local database for the report
 * builders. Reads of a period pair the condition from isInScope with the values from scopeParams,
 * so the two must stay together and in step. Open orders and occupied tables take just a branch,
 * since they describe the present moment. Some reads hand over plain rows to be counted later,
 * others are already summed in SQL.
 */
import { OPEN_BILL_IDS } from "#src/orders/data/lists/openBills.ts";
import { dropRestoredDuplicates, type TicketIdentity } from "#src/orders/rules/kds/kdsTickets.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { IS_COUNTED_PAYMENT, IS_OPEN_ORDER } from "#src/store/database/statusSql.ts";
import type { KitchenTicketStatus } from "#src/store/rules/orderVocabulary.ts";
import type { AdjustmentRow } from "../rules/builders/adjustmentsReport.ts";
import type { ReportPaidOrderRow } from "../rules/builders/salesReports.ts";
import type { CountedPayment } from "../rules/builders/todayReport.ts";
import { isInScope, isOfBranch, type ReportScope, scopeParams } from "./reportScope.ts";
import { NET_OF_LINE } from "./soldItemReads.ts";

/**
 * A payment belongs to the day it was made, even if its bill is still open. The rowid settles the
 * order of payments with the same time.
 */
export function loadCountedPayments(db: SqlHandle, scope: ReportScope): Promise<CountedPayment[]> {
  return db.getAllAsync(
    `SELECT order_id AS orderId, method, amount, tip_amount AS tipAmount, created_at AS createdAt
     FROM payments WHERE status ${IS_COUNTED_PAYMENT} AND ${isInScope("payments", "created_at")}
     ORDER BY created_at, rowid`,
    scopeParams(scope),
  );
}

export async function sumCountedPayments(db: SqlHandle, scope: ReportScope): Promise<number> {
  const sum = await selectValue<number>(
    db,
    `SELECT SUM(amount) FROM payments
     WHERE status ${IS_COUNTED_PAYMENT} AND ${isInScope("payments", "created_at")}`,
    scopeParams(scope),
  );
  // SUM over no rows is NULL, so a day without payments arrives here as null.
  return sum ?? 0;
}

/**
 * Orders belong to the day they were closed. The left join keeps those without a known opener,
 * with a null name.
 */
export function loadPaidOrders(db: SqlHandle, scope: ReportScope): Promise<ReportPaidOrderRow[]> {
  return db.getAllAsync(
    `SELECT o.id, o.service_type AS serviceType, o.total, o.opened_by_user_id AS openedByUserId,
            opener.display_name AS openedByDisplayName
     FROM orders o LEFT JOIN users opener ON opener.id = o.opened_by_user_id
     WHERE o.status = 'paid' AND ${isInScope("o", "closed_at")} ORDER BY o.closed_at, o.rowid`,
    scopeParams(scope),
  );
}

/** The same bills that the floor and the orders tab list, and that keep the day from closing. */
export async function countOpenOrders(db: SqlHandle, branchId: string | null): Promise<number> {
  // The placeholder is in the text only when a branch is given, so the parameter list has to be
  // empty otherwise.
  const count = await selectValue<number>(
    db,
    `SELECT COUNT(*) FROM orders o
     WHERE o.id IN (${OPEN_BILL_IDS}) ${branchId === null ? "" : "AND +o.branch_id = ?"}`,
    branchId === null ? [] : [branchId],
  );
  return count ?? 0;
}

/** The stored status alone would not do: each sign-in resets it. */
export async function countOccupiedTables(db: SqlHandle, branchId: string | null): Promise<number> {
  // Either sign is enough, and a table with both counts once: one marked `bill` without an order
  // and one with just an open order make 2.
  const count = await selectValue<number>(
    db,
    `SELECT COUNT(*) FROM dining_tables t
     WHERE ${isOfBranch("t")} AND (t.status IN ('occupied', 'bill')
       OR EXISTS (SELECT 1 FROM orders WHERE table_id = t.id AND status ${IS_OPEN_ORDER}))`,
    [branchId],
  );
  return count ?? 0;
}

/**
 * Each ticket once, although a pull rebuilds those that this device already holds. A cancelled order's are left out:
 * nobody will serve them.
 */
export async function loadKitchenTickets(db: SqlHandle, scope: ReportScope) {
  // Tickets whose order is not in the database stay in, because only a cancelled order that is
  // found excludes them.
  const tickets = await db.getAllAsync<TicketIdentity & { status: KitchenTicketStatus }>(
    `SELECT id, order_id AS orderId, station, preparation_area_id AS preparationAreaId, course, status,
            created_at AS createdAt
     FROM kitchen_tickets WHERE ${isInScope("kitchen_tickets", "created_at")}
       AND NOT EXISTS (SELECT 1 FROM orders o WHERE o.id = order_id AND o.status = 'cancelled')
     ORDER BY created_at, rowid`,
    scopeParams(scope),
  );
  // Duplicates are dropped from the rows themselves, which is why SQL does not count the tickets
  // by status.
  return dropRestoredDuplicates(tickets);
}

/**
 * Gives the jobs in every status; which of them are pending is decided by the caller's builder.
 */
export function loadPrintJobs(db: SqlHandle, scope: ReportScope): Promise<{ status: string }[]> {
  return db.getAllAsync(
    `SELECT status FROM print_jobs WHERE ${isInScope("print_jobs", "created_at")}`,
    scopeParams(scope),
  );
}

/** A discount is stored as typed. What it takes off is at most what is left of its dish or of its bill. */
const DISCOUNTABLE = `CASE WHEN a.order_line_id IS NULL
  THEN (SELECT SUM(${NET_OF_LINE}) FROM order_lines l WHERE l.order_id = a.order_id AND l.status <> 'cancelled')
  ELSE (SELECT l.quantity * l.unit_price FROM order_lines l WHERE l.id = a.order_line_id AND l.status <> 'cancelled')
  END`;

/**
 * On a dish of 1000, a discount of 700 for the dish and another of 700 for the bill count as 700
 * and 300, together 1000.
 */
export function loadAdjustments(db: SqlHandle, scope: ReportScope): Promise<AdjustmentRow[]> {
  // Each discount is capped before the sum, as a cap on the total could let one bill's excess hide
  // in another. A cancelled dish yields NULL, which COALESCE turns into 0 because SQLite's
  // two-argument MIN would otherwise return NULL. Discounts of 0 are then left out of the count;
  // other types stay.
  return db.getAllAsync(
    `SELECT type, reason, COUNT(*) AS count, SUM(amount) AS amount FROM (
       SELECT a.type, a.reason,
         CASE a.type WHEN 'discount' THEN MIN(a.amount, COALESCE(${DISCOUNTABLE}, 0)) ELSE a.amount END AS amount
       FROM order_adjustments a WHERE ${isInScope("a", "created_at")}
     ) WHERE type <> 'discount' OR amount > 0
     GROUP BY type, reason ORDER BY SUM(amount) DESC`,
    scopeParams(scope),
  );
}
