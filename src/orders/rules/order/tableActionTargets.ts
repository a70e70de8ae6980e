/*
 * Prepares the picker for moving, merging or passing on a table's bill. The options are first
 * narrowed to those that make sense for the action, then each table or waiter becomes a row of one
 * common shape, grouped by room for tables. The chosen row goes back into the authorization check,
 * which is why a row for a merge carries the bill it would join. Nothing here changes an order.
 */
import {
  canEnterDineInOrders,
  getTableActionAuthorization,
  type TableAction,
} from "#src/identity/rules/sensitiveActions.ts";
import { MXN } from "#src/lib/money.ts";
import { isOpenOrderStatus, type OrderStatus, type ServiceType } from "#src/store/rules/orderVocabulary.ts";
import { roleLabel, type UserRole } from "#src/store/rules/roles.ts";
import type { OrderRow } from "../orderRecords.ts";
import type { TableActionKind } from "./tableActionCopy.ts";
import type {
  TableActionOccupiedTable,
  TableActionOptions,
  TableActionTable,
  TableActionWaiter,
} from "./tableActionRules.ts";

/** A table or a waiter that the bill can go to, as the picker lists it. */
export type TableActionTarget = {
  /**
   * The table's id, or the waiter's when the bill is passed on. The bill to merge into is
   * identified by order.id instead.
   */
  id: string;
  /** The table's number, or the waiter's name. */
  name: string;
  title: string;
  subtitle: string;
  trailing?: string;
  accessibilityLabel: string;
  /** The bill that a merge joins. */
  order?: { id: string; openedByUserId: string | null };
};

export type TableActionPickerSection = { key: string; title?: string; rows: TableActionTarget[] };

type SourceOrder = Pick<OrderRow, "id" | "opened_by_user_id">;

const ACTION_CODES: Record<TableActionKind, TableAction> = {
  move: "order.table.move",
  merge: "order.merge",
  transfer: "order.waiter.transfer",
};

/**
 * An unknown role hides the actions, and so does an order to go or one that is no longer open.
 */
export function canShowTableActions(input: {
  role: UserRole | undefined;
  serviceType: ServiceType;
  orderStatus: OrderStatus;
}): boolean {
  const { role, serviceType, orderStatus } = input;
  return (
    role !== undefined &&
    canEnterDineInOrders(role) &&
    serviceType === "table" &&
    isOpenOrderStatus(orderStatus)
  );
}

/** Whether the employee acts alone depends on whose bills are touched: a merge touches two. */
export function authorizationOfTableAction(
  kind: TableActionKind,
  employee: { role: UserRole; userId: string },
  order: SourceOrder,
  target: TableActionTarget,
) {
  // Only merge rows have an order, so a move or a transfer is judged by the source bill's opener
  // alone. Leaving out the second owner would let a waiter merge into a colleague's bill without
  // the PIN.
  const owners = [{ openedByUserId: order.opened_by_user_id }, ...(target.order ? [target.order] : [])];
  return getTableActionAuthorization(ACTION_CODES[kind], employee.role, employee.userId, owners);
}

/**
 * Tables come in one section per room, waiters in a single section without a title. With no free
 * or occupied tables the result has no sections, while with no waiters it has one section without
 * rows.
 */
export function buildTableActionSections(
  kind: TableActionKind,
  { waiters, freeTables, occupiedTables }: TableActionOptions,
  order: SourceOrder,
): TableActionPickerSection[] {
  if (kind === "move") return roomSections(freeTables, freeTableTarget);
  if (kind === "merge") {
    // Compared by bill and not by table, so another bill at the same table can still be chosen.
    const others = occupiedTables.filter((table) => table.orderId !== order.id);
    return roomSections(others, occupiedTableTarget);
  }
  // A bill without an opener leaves every waiter on the list.
  const others = waiters.filter((waiter) => waiter.id !== order.opened_by_user_id);
  return [{ key: "waiters", rows: others.map(waiterTarget) }];
}

/**
 * Map.groupBy keeps the order in which rooms first appear and that of the tables in each, so the
 * caller's sorting survives. Grouping by id keeps two rooms with the same name apart.
 */
function groupTablesByRoom<Table extends TableActionTable>(tables: readonly Table[]) {
  return [...Map.groupBy(tables, (table) => table.roomId)].map(([roomId, inRoom]) => ({
    roomId,
    roomName: inRoom[0]?.roomName,
    tables: inRoom,
  }));
}

/** A single room needs no title. */
function roomSections<Table extends TableActionTable>(
  tables: readonly Table[],
  toTarget: (table: Table) => TableActionTarget,
): TableActionPickerSection[] {
  const rooms = groupTablesByRoom(tables);
  return rooms.map((room) => ({
    key: room.roomId,
    title: rooms.length > 1 ? room.roomName : undefined,
    rows: room.tables.map(toTarget),
  }));
}

function freeTableTarget({ id, number, seats }: TableActionTable): TableActionTarget {
  const title = `Mesa ${number}`;
  return {
    id,
    name: number,
    title,
    subtitle: `${seats} pers.`,
    accessibilityLabel: `${title}, ${seats} personas`,
  };
}

/**
 * Here the second line names who serves the table and the amount goes to the end of the row, where
 * a free table shows its seats and no amount.
 */
function occupiedTableTarget(table: TableActionOccupiedTable): TableActionTarget {
  const title = `Mesa ${table.number}`;
  // An empty name is replaced as well as a null one.
  const subtitle = table.openedByDisplayName || "Sin mesero";
  const trailing = MXN(table.total);
  return {
    id: table.id,
    name: table.number,
    title,
    subtitle,
    trailing,
    accessibilityLabel: `${title}, ${subtitle}, ${trailing}`,
    order: { id: table.orderId, openedByUserId: table.openedByUserId },
  };
}

/**
 * A waiter's row has neither an amount nor an order; the role tells apart people with similar
 * names.
 */
function waiterTarget({ id, displayName, role }: TableActionWaiter): TableActionTarget {
  const subtitle = roleLabel(role);
  return {
    id,
    name: displayName,
    title: displayName,
    subtitle,
    accessibilityLabel: `${displayName}, ${subtitle}`,
  };
}
