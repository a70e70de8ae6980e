/*
 * Loads the service floor of the device's branch in one call. The workspace gives the rooms and
 * tables, the database the open orders, and the layout rules join the two at a given moment.
 * Orders without a table are returned beside the layout. The query for table orders is shared with
 * the table actions, so its columns and sort order matter to both.
 */
import { nowIso } from "#src/lib/dates.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { readTogether } from "#src/store/database/queue.ts";
import { IS_OPEN_ORDER } from "#src/store/database/statusSql.ts";
import { withStrayTables } from "../../rules/floor/strayTables.ts";
import { type ActiveTableOrder, buildTableLayout } from "../../rules/floor/tableLayout.ts";
import type { PosTableOverview } from "../../rules/orderSummaries.ts";
import {
  loadOpenDeliveryOrderSummaries,
  loadOpenPlatformOrderSummaries,
  loadOpenTakeoutOrderSummaries,
} from "../lists/openOrderLists.ts";
import { loadOperatingWorkspace, type WorkspaceOption } from "../operatingWorkspace.ts";

type OpenTableOrder = ActiveTableOrder & {
  openedByUserId: string | null;
  openedByDisplayName: string | null;
};

/** The whole service floor: the tables with their open orders, and the open orders that have no table. */
export async function loadPosTableOverview(
  db: SqlHandle,
  now: string = nowIso(),
  options: WorkspaceOption = {},
): Promise<PosTableOverview | null> {
  const operating = await loadOperatingWorkspace(db, options);
  // Null means there is no workspace to show, which differs from a branch with no tables or
  // orders.
  if (!operating) return null;
  const { workspace, branchId } = operating;

  const rooms = workspace.rooms.filter((room) => room.branchId === branchId);
  const tables = workspace.tables.filter((table) => table.branchId === branchId);
  // The inner db shadows the outer one, so all four lists are read through the handle that
  // readTogether provides.
  const [takeoutOrders, deliveryOrders, platformOrders, activeOrders] = await readTogether(db, (db) =>
    Promise.all([
      loadOpenTakeoutOrderSummaries(db, branchId),
      loadOpenDeliveryOrderSummaries(db, branchId),
      loadOpenPlatformOrderSummaries(db, branchId),
      loadOpenTableOrders(db, branchId),
    ]),
  );
  // May name a table twice when it holds two bills; withStrayTables removes the repeats.
  const seated = activeOrders.map(({ tableId }) => tableId);
  const scope = { organizationId: workspace.organization.id, branchId };
  const layout = buildTableLayout({
    ...withStrayTables({ rooms, tables }, seated, scope),
    activeOrders,
    now,
  });
  return { ...layout, takeoutOrders, deliveryOrders, platformOrders };
}

/** Oldest first, so that a table's newest order is the one left in a map by table. */
export function loadOpenTableOrders(db: SqlHandle, branchId: string): Promise<OpenTableOrder[]> {
  // The row id settles bills opened at the same instant, the same tie-break that
  // refreshTableStatus uses. The left join keeps an order whose opener has no user row, with a
  // null name.
  return db.getAllAsync<OpenTableOrder>(
    `SELECT o.table_id AS tableId, o.id AS orderId, o.total, o.status, o.opened_at AS openedAt,
       EXISTS (SELECT 1 FROM order_lines WHERE order_id = o.id AND status = 'draft') AS hasUnsent,
       o.opened_by_user_id AS openedByUserId, opener.display_name AS openedByDisplayName
     FROM orders o LEFT JOIN users opener ON opener.id = o.opened_by_user_id
     WHERE o.branch_id = ? AND o.status ${IS_OPEN_ORDER} AND o.table_id IS NOT NULL
     ORDER BY o.opened_at, o.rowid`,
    branchId,
  );
}
