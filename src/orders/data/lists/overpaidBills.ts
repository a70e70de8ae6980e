import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { IS_COUNTED_PAYMENT } from "#src/store/database/statusSql.ts";
import { OWN_OPEN_ORDERS } from "./openBills.ts";

const sumOf = (column: "amount" | "tip_amount", payments: string) =>
  `(SELECT COALESCE(SUM(${column}), 0) FROM payments WHERE order_id = o.id AND status ${payments})`;

/** Below zero when the order came by sync without the tips of its payments, which its total then lacks too. */
const AWAITED_TIP = `MIN(${sumOf("tip_amount", "= 'pending_integrated'")},
  o.tip - ${sumOf("tip_amount", IS_COUNTED_PAYMENT)})`;

/** What an order `o` has received above its total. The charge screen figures it by the same rule. */
export const OVERPAID_AMOUNT = `MAX(0, ${sumOf("amount", IS_COUNTED_PAYMENT)} + ${AWAITED_TIP} - o.total)`;

/**
 * Takes a branch and an instant: the orders that received too much, with a payment since then or still open. An old
 * bill that is reopened for a forgotten discount is paid back from today's drawer.
 */
export const IS_OVERPAID_SINCE = `
  +o.branch_id = ? AND o.id IN (
    SELECT order_id FROM payments WHERE created_at >= ?
    UNION ALL SELECT o.id FROM orders o INDEXED BY idx_orders_own_open WHERE ${OWN_OPEN_ORDERS}
  ) AND ${OVERPAID_AMOUNT} > 0`;

interface OverpaidBills {
  count: number;
  amount: number;
}

export async function countOverpaidBills(
  db: SqlHandle,
  { branchId, since }: { branchId: string; since: string },
): Promise<OverpaidBills> {
  const found = await db.getFirstAsync<OverpaidBills>(
    `SELECT COUNT(*) AS count, COALESCE(SUM(${OVERPAID_AMOUNT}), 0) AS amount FROM orders o WHERE ${IS_OVERPAID_SINCE}`,
    [branchId, since],
  );
  return found ?? { count: 0, amount: 0 };
}
