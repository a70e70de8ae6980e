/*
 * Reads what moving, merging and transferring a bill need, and turns a bad choice into an error
 * with a message for the user. The options loader goes from the device's branch to its staff and
 * tables, then sorts the tables into free and occupied by their open orders. The require functions
 * build on each other, so a table order has first passed the checks that it exists and is open.
 * Nothing here writes, so a caller that goes on to change an order passes its transaction as the
 * handle and checks and writes together.
 */
import { canEnterDineInOrders } from "#src/identity/rules/sensitiveActions.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { isOpenOrderStatus } from "#src/store/rules/orderVocabulary.ts";
import { loadOperatingBranchId } from "#src/store/workspace/deviceSettings.ts";
import type {
  TableActionOptions,
  TableActionTable,
  TableActionWaiter,
} from "../../rules/order/tableActionRules.ts";
import type { OrderRow } from "../../rules/orderRecords.ts";
import { findOrderRow, loadStandingOrderRow } from "../orderRows.ts";
import { loadOpenTableOrders } from "./tableOverview.ts";

export type TableOrderRow = OrderRow & { table_id: string };

type TargetTable = { id: string; number: string; branch_id: string };

/** Where a bill may go and who may take it; null when the device has no branch. */
export async function loadTableActionOptions(db: SqlHandle): Promise<TableActionOptions | null> {
  const branchId = await loadOperatingBranchId(db);
  if (!branchId) return null;
  const waiters = await loadDineInStaff(db, branchId);
  // Tables arrive in room order and then by number, and both lists below keep that order because
  // the loop only appends.
  const tables = await loadBranchTables(db, branchId);
  // A later entry replaces an earlier one for the same table. With bills opened at 13:00 and 14:00
  // on one table, only the 14:00 bill is offered.
  const orderByTable = new Map(
    (await loadOpenTableOrders(db, branchId)).map((order) => [order.tableId, order]),
  );

  const options: TableActionOptions = { waiters, freeTables: [], occupiedTables: [] };
  // The status is taken out of the spread so that it does not reach the options.
  for (const { tableStatus, ...table } of tables) {
    const order = orderByTable.get(table.id);
    // The open order decides before the status does, so a disabled table that still has a bill is
    // listed as occupied.
    if (order) {
      const { orderId, status, total, openedByUserId, openedByDisplayName } = order;
      options.occupiedTables.push({ ...table, orderId, status, total, openedByUserId, openedByDisplayName });
    } else if (tableStatus !== "disabled") {
      options.freeTables.push(table);
    }
  }
  return options;
}

function loadBranchTables(db: SqlHandle, branchId: string) {
  return db.getAllAsync<TableActionTable & { tableStatus: string }>(
    `SELECT dining.id, dining.number, dining.seats, dining.status AS tableStatus,
       room.id AS roomId, room.name AS roomName
     FROM dining_tables dining JOIN rooms room ON room.id = dining.room_id
     WHERE dining.branch_id = ? ORDER BY room.sort_order, room.name, dining.number`,
    branchId,
  );
}

/** Someone with no access rows at all may work in every branch. */
export async function loadDineInStaff(db: SqlHandle, branchId: string): Promise<TableActionWaiter[]> {
  const staff = await db.getAllAsync<TableActionWaiter>(
    `SELECT id, display_name AS displayName, role FROM users
     WHERE COALESCE(status, 'active') = 'active' AND (
       EXISTS (SELECT 1 FROM user_branch_access WHERE user_id = users.id AND branch_id = ?)
       OR NOT EXISTS (SELECT 1 FROM user_branch_access WHERE user_id = users.id)
     ) ORDER BY display_name`,
    branchId,
  );
  // The query settles status and branch, while the role rule lives in TypeScript and is applied to
  // the rows afterwards.
  return staff.filter((user) => canEnterDineInOrders(user.role));
}

export async function requireOpenOrder(db: SqlHandle, orderId: string): Promise<OrderRow> {
  const order = await findOrderRow(db, orderId);
  if (!order) throw new Error("La cuenta no existe.");
  if (!isOpenOrderStatus(order.status)) throw new Error("La cuenta ya esta cerrada.");
  return order;
}

export async function requireOpenTableOrder(db: SqlHandle, orderId: string): Promise<TableOrderRow> {
  const order = await requireOpenOrder(db, orderId);
  if (order.service_type !== "table" || !order.table_id) {
    throw new Error("Solo se pueden mover cuentas de mesa.");
  }
  // Restating table_id carries the null check above into the return type, so callers need not
  // repeat it.
  return { ...order, table_id: order.table_id };
}

export function findTable(db: SqlHandle, tableId: string): Promise<TargetTable | null> {
  return db.getFirstAsync<TargetTable>(
    "SELECT id, number, branch_id FROM dining_tables WHERE id = ?",
    tableId,
  );
}

type ShownBill = Pick<OrderRow, "id" | "table_id">;

/** Says at which table a bill is that has been moved or merged away from the one where a screen still shows it. */
export async function describeBillMove(db: SqlHandle, shown: ShownBill): Promise<string | undefined> {
  const { table_id } = await loadStandingOrderRow(db, shown.id);
  // A bill without a table, or still at the table shown, skips the lookup and gives undefined, as
  // does a table id with no row.
  const table = table_id && table_id !== shown.table_id && (await findTable(db, table_id));
  return table ? `La cuenta ya está en la Mesa ${table.number}.` : undefined;
}

export async function requireTargetTable(
  db: SqlHandle,
  tableId: string,
  branchId: string,
): Promise<TargetTable> {
  const table = await findTable(db, tableId);
  if (!table) throw new Error("La mesa destino no existe.");
  // The branch comes from the caller, because findTable looks in every branch.
  if (table.branch_id !== branchId) throw new Error("La mesa destino es de otra sucursal.");
  return table;
}
