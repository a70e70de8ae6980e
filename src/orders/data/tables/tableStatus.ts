import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";
import { IS_OPEN_ORDER } from "#src/store/database/statusSql.ts";

/**
 * Comes after each change to a table's orders. A table may hold several open bills: it shows the newest, and is
 * free only when none is left. A disabled table stays disabled.
 */
export async function refreshTableStatus(
  tx: LocalTransaction,
  ...tableIds: (string | null | undefined)[]
): Promise<void> {
  const ids = tableIds.flatMap((id) => id || []);
  if (ids.length === 0) return;
  await tx.runAsync(
    `UPDATE dining_tables SET status = COALESCE(
       (SELECT CASE orders.status WHEN 'ready_for_payment' THEN 'bill' ELSE 'occupied' END
        FROM orders WHERE table_id = dining_tables.id AND orders.status ${IS_OPEN_ORDER}
        ORDER BY opened_at DESC, rowid DESC LIMIT 1),
       'free'
     )
     WHERE id ${IN_LIST} AND status <> 'disabled'`,
    sqlList(ids),
  );
}
