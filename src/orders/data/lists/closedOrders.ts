import { wholeUnits } from "#src/lib/wholeUnits.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { ClosedTableOrderSummary } from "../../rules/orderSummaries.ts";
import { loadOperatingWorkspace } from "../operatingWorkspace.ts";
import { IS_COUNTED_PAYMENT, IS_OPEN_ORDER } from "../statusSql.ts";

const DEFAULT_LIMIT = 40;
const MAX_LIMIT = 100;

const COUNTED_PAYMENTS = `FROM payments WHERE order_id = o.id AND status ${IS_COUNTED_PAYMENT}`;
const IS_PENDING = "status = 'pending_integrated'";
const ORDERS_WITH_PENDING = `(SELECT order_id FROM payments WHERE branch_id = ? AND ${IS_PENDING})`;

const SUMMARIES = `
  SELECT o.id, o.status, o.service_type AS serviceType, o.folio, o.table_id AS tableId,
    dining.number AS tableNumber, room.name AS roomName, COALESCE(customer.name, '') AS customerName,
    o.opened_at AS openedAt, o.closed_at AS closedAt, o.total,
    (SELECT COALESCE(SUM(amount), 0) ${COUNTED_PAYMENTS}) AS paidAmount,
    (SELECT COUNT(*) ${COUNTED_PAYMENTS}) AS paymentCount,
    (SELECT COALESCE(SUM(amount), 0) FROM payments WHERE order_id = o.id AND ${IS_PENDING}) AS pendingAmount,
    o.opened_by_user_id AS openedByUserId, opener.display_name AS openedByDisplayName
  FROM orders o
  LEFT JOIN dining_tables dining ON dining.id = o.table_id
  LEFT JOIN rooms room ON room.id = dining.room_id
  LEFT JOIN customers customer ON customer.id = o.customer_id
  LEFT JOIN users opener ON opener.id = o.opened_by_user_id`;

const LAST_CLOSED_FIRST = "ORDER BY COALESCE(o.closed_at, o.opened_at) DESC, o.rowid DESC";

/**
 * The branch's paid table orders, the last closed first. Ahead of them and outside the limit comes every
 * closed bill with a pending terminal payment: it blocks the corte, and no other list leads to it.
 */
export async function loadClosedTableOrderSummaries(
  db: SqlHandle,
  { limit }: { limit?: number } = {},
): Promise<ClosedTableOrderSummary[]> {
  const operating = await loadOperatingWorkspace(db);
  if (!operating) return [];
  const { branchId } = operating;
  const pending = await db.getAllAsync<ClosedTableOrderSummary>(
    `${SUMMARIES} WHERE o.id IN ${ORDERS_WITH_PENDING} AND o.status NOT ${IS_OPEN_ORDER} ${LAST_CLOSED_FIRST}`,
    branchId,
  );
  const paidTables = await db.getAllAsync<ClosedTableOrderSummary>(
    `${SUMMARIES} WHERE o.id IN (
       SELECT o.id FROM orders o JOIN dining_tables dining ON dining.id = o.table_id
       WHERE o.branch_id = ? AND o.status = 'paid' AND o.service_type = 'table'
         AND o.id NOT IN ${ORDERS_WITH_PENDING}
       ${LAST_CLOSED_FIRST} LIMIT ?
     ) ${LAST_CLOSED_FIRST}`,
    [branchId, branchId, Math.min(MAX_LIMIT, wholeUnits(limit, DEFAULT_LIMIT))],
  );
  return [...pending, ...paidTables];
}
