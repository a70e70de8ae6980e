/*
 * Reads the bills behind the branch's closed-orders list in two queries that share one SELECT and
 * one row type. The first finds what is still to settle. The second pages through paid table
 * orders and leaves out the ids the first returned, so the order of the two matters. Rows of both
 * then get their customer name in the same mapping. With no operating workspace the result is an
 * empty list.
 */
import { startOfLocalDay } from "#src/lib/dates.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";
import { IS_COUNTED_PAYMENT, IS_OPEN_ORDER } from "#src/store/database/statusSql.ts";
import { type OrderCustomerRow, orderCustomerName } from "../../rules/orderCustomer.ts";
import type { ClosedTableOrderSummary } from "../../rules/orderSummaries.ts";
import { CUSTOMER_COLUMNS, CUSTOMER_JOINS } from "../customerNames.ts";
import { loadOperatingWorkspace } from "../operatingWorkspace.ts";
import { IS_OVERPAID_SINCE, OVERPAID_AMOUNT } from "./overpaidBills.ts";

const DEFAULT_LIMIT = 40;
const MAX_LIMIT = 100;
const DAYS_TO_SETTLE_AN_OVERPAYMENT = 7;

const COUNTED_PAYMENTS = `FROM payments WHERE order_id = o.id AND status ${IS_COUNTED_PAYMENT}`;
const IS_PENDING = "status = 'pending_integrated'";
/**
 * Holds one placeholder, the branch, which must be bound before those of the condition that
 * follows it.
 */
const ORDERS_WITH_PENDING = `(SELECT order_id FROM payments WHERE branch_id = ? AND ${IS_PENDING})`;

const SUMMARIES = `
  SELECT o.id, o.status, o.service_type AS serviceType, o.folio, o.table_id AS tableId,
    dining.number AS tableNumber, room.name AS roomName, ${CUSTOMER_COLUMNS},
    o.opened_at AS openedAt, o.closed_at AS closedAt, o.total,
    (SELECT COALESCE(SUM(amount), 0) ${COUNTED_PAYMENTS}) AS paidAmount,
    (SELECT COUNT(*) ${COUNTED_PAYMENTS}) AS paymentCount,
    (SELECT COALESCE(SUM(amount), 0) FROM payments WHERE order_id = o.id AND ${IS_PENDING}) AS pendingAmount,
    ${OVERPAID_AMOUNT} AS overpaidAmount,
    o.opened_by_user_id AS openedByUserId, opener.display_name AS openedByDisplayName
  FROM orders o ${CUSTOMER_JOINS}
  LEFT JOIN dining_tables dining ON dining.id = o.table_id
  LEFT JOIN rooms room ON room.id = dining.room_id
  LEFT JOIN users opener ON opener.id = o.opened_by_user_id`;

const LAST_CLOSED_FIRST = "ORDER BY COALESCE(o.closed_at, o.opened_at) DESC, o.rowid DESC";

type SummaryRow = Omit<ClosedTableOrderSummary, "customerName"> & OrderCustomerRow;

interface ClosedOrdersPage {
  limit?: number;
  /** Of the paid tables, how many were read before. */
  offset?: number;
}

/**
 * The branch's paid table orders, the last closed first. Ahead of them and outside the limit comes what somebody
 * must settle and no other list leads to: every closed bill with a pending terminal payment, which blocks the
 * corte, and every bill that received more than it costs and is open or was lately paid.
 */
export async function loadClosedTableOrderSummaries(
  db: SqlHandle,
  { limit, offset = 0 }: ClosedOrdersPage = {},
): Promise<ClosedTableOrderSummary[]> {
  const operating = await loadOperatingWorkspace(db);
  if (!operating) return [];
  const { branchId } = operating;
  // Payments made since the start of the local day seven days back still count as recent.
  const since = startOfLocalDay(new Date(), -DAYS_TO_SETTLE_AN_OVERPAYMENT).toISOString();
  // Runs on later pages too, although they don't show its rows: without its ids the paid query
  // would stop excluding them and `offset` would shift.
  const toSettle = await db.getAllAsync<SummaryRow>(
    `${SUMMARIES} WHERE (o.id IN ${ORDERS_WITH_PENDING} AND o.status NOT ${IS_OPEN_ORDER})
       OR (${IS_OVERPAID_SINCE}) ${LAST_CLOSED_FIRST}`,
    [branchId, branchId, since],
  );
  // The limit applies inside the subquery, so the sums are worked out for one page only. The order
  // is repeated outside because `IN` keeps none. A limit of 250 is cut to 100, and a missing one
  // becomes 40.
  const paidTables = await db.getAllAsync<SummaryRow>(
    `${SUMMARIES} WHERE o.id IN (
       SELECT o.id FROM orders o JOIN dining_tables dining ON dining.id = o.table_id
       WHERE o.branch_id = ? AND o.status = 'paid' AND o.service_type = 'table' AND o.id NOT ${IN_LIST}
       ${LAST_CLOSED_FIRST} LIMIT ? OFFSET ?
     ) ${LAST_CLOSED_FIRST}`,
    [
      branchId,
      sqlList(toSettle.map(({ id }) => id)),
      Math.min(MAX_LIMIT, wholeUnits(limit, DEFAULT_LIMIT)),
      offset,
    ],
  );
  // Bills to settle head the first page only, so a page can hold more rows than its limit.
  const bills = offset > 0 ? paidTables : [...toSettle, ...paidTables];
  return bills.map((bill) => ({ ...bill, customerName: orderCustomerName(bill) }));
}
