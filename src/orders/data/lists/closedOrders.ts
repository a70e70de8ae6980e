import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { ClosedTableOrderSummary } from "../../rules/orderSummaries.ts";
import { wholeUnits } from "../../rules/wholeUnits.ts";
import { loadOperatingWorkspace } from "../operatingWorkspace.ts";
import { IS_COUNTED_PAYMENT } from "../statusSql.ts";

const DEFAULT_LIMIT = 40;
const MAX_LIMIT = 100;

const COUNTED_PAYMENTS = `FROM payments WHERE order_id = o.id AND status ${IS_COUNTED_PAYMENT}`;

/** The branch's paid table orders, the last closed first. */
export async function loadClosedTableOrderSummaries(
  db: SqlHandle,
  { limit }: { limit?: number } = {},
): Promise<ClosedTableOrderSummary[]> {
  const operating = await loadOperatingWorkspace(db);
  if (!operating) return [];
  return db.getAllAsync<ClosedTableOrderSummary>(
    `SELECT o.id, o.table_id AS tableId, dining.number AS tableNumber, room.name AS roomName,
       COALESCE(customer.name, '') AS customerName, o.opened_at AS openedAt, o.closed_at AS closedAt, o.total,
       (SELECT COALESCE(SUM(amount), 0) ${COUNTED_PAYMENTS}) AS paidAmount,
       (SELECT COUNT(*) ${COUNTED_PAYMENTS}) AS paymentCount,
       o.opened_by_user_id AS openedByUserId, opener.display_name AS openedByDisplayName
     FROM orders o
     JOIN dining_tables dining ON dining.id = o.table_id
     LEFT JOIN rooms room ON room.id = dining.room_id
     LEFT JOIN customers customer ON customer.id = o.customer_id
     LEFT JOIN users opener ON opener.id = o.opened_by_user_id
     WHERE o.branch_id = ? AND o.status = 'paid' AND o.service_type = 'table'
     ORDER BY COALESCE(o.closed_at, o.opened_at) DESC, o.rowid DESC LIMIT ?`,
    [operating.branchId, Math.min(MAX_LIMIT, wholeUnits(limit, DEFAULT_LIMIT))],
  );
}
