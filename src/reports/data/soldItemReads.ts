import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { ConfigurationRow, SoldItemRow } from "../rules/reportRecords.ts";
import { isInScope, type ReportScope, scopeParams } from "./reportScope.ts";

const TOP_ITEM_COUNT = 8;

/** `CROSS JOIN` fixes the order of the tables, so that a read always starts from the period's orders. */
export const ORDER_LINES = "orders o CROSS JOIN order_lines l ON l.order_id = o.id";

const IS_SOLD = `o.status = 'paid' AND l.status <> 'cancelled' AND ${isInScope("o", "closed_at")}`;

const LINE_DISCOUNT = `(SELECT COALESCE(SUM(amount), 0) FROM order_adjustments
  WHERE order_line_id = l.id AND type = 'discount')`;

export const NET_OF_LINE = `MAX(0, l.quantity * l.unit_price - ${LINE_DISCOUNT})`;

/** A discount on the whole bill is not spread over its lines. */
export function loadTopItems(db: SqlHandle, scope: ReportScope): Promise<SoldItemRow[]> {
  return db.getAllAsync(
    `SELECT l.name, SUM(l.quantity) AS count,
            SUM(${NET_OF_LINE}) AS revenue
     FROM ${ORDER_LINES} WHERE ${IS_SOLD}
     GROUP BY l.name ORDER BY revenue DESC, MIN(l.rowid) LIMIT ${TOP_ITEM_COUNT}`,
    scopeParams(scope),
  );
}

/** A component's quantity already holds the units that the combo includes, so it does not multiply its price. */
export function loadConfigurations(db: SqlHandle, scope: ReportScope): Promise<ConfigurationRow[]> {
  return db.getAllAsync(
    `SELECT 'modifier' AS type, m.group_name || ': ' || m.name AS name, SUM(l.quantity) AS count,
            SUM(l.quantity * m.price_delta) AS revenue
     FROM ${ORDER_LINES} CROSS JOIN order_line_modifiers m ON m.order_line_id = l.id
     WHERE ${IS_SOLD} GROUP BY m.group_name, m.name
     UNION ALL
     SELECT 'combo', c.group_name || ': ' || c.name, SUM(l.quantity * c.quantity),
            SUM(l.quantity * c.extra_price)
     FROM ${ORDER_LINES} CROSS JOIN order_line_combo_components c ON c.order_line_id = l.id
     WHERE ${IS_SOLD} GROUP BY c.group_name, c.name`,
    [...scopeParams(scope), ...scopeParams(scope)],
  );
}
