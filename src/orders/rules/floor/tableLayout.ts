import { MINUTE_MS, parseInstant } from "#src/lib/dates.ts";
import { clampNumber, sumBy } from "#src/lib/numbers.ts";
import type { OrderStatus } from "#src/store/rules/orderVocabulary.ts";
import type { TableShape, WorkspaceRoom, WorkspaceTable } from "#src/store/rules/workspace.ts";
import { formatElapsedMinutes } from "../kitchen/kitchenTiming.ts";

/** The extent of a room whose table positions are stored in pixels. */
const WEB_LAYOUT_WIDTH = 920;
const WEB_LAYOUT_HEIGHT = 420;

export type LayoutUnit = "pixels" | "percent";

export type TableBill = { orderId: string; total: number; openedAt: string };

export type ActiveTableOrder = TableBill & {
  tableId: string;
  status: OrderStatus;
  /** Some of its dishes wait for a person to send them; as SQL tells it. */
  hasUnsent?: 0 | 1;
};

export type TableLayoutTable = WorkspaceTable & {
  /** Percent of the room's width. */
  x: number;
  /** Percent of the room's height. */
  y: number;
  shape: TableShape;
  /** Oldest first. There are several when two devices seated the table at once, or a paid bill opened again. */
  bills: readonly TableBill[];
  /** The newest bill, which also gives the table its status. */
  activeOrderId?: string;
  /** Of all its bills. */
  total?: number;
  /** The kitchen has not heard of all that was ordered here. */
  hasUnsent: boolean;
  elapsedMinutes?: number;
  occupiedSinceIso: string | null;
};

type TableLayoutRoom = WorkspaceRoom & { count: number };

export type TableLayout = { rooms: TableLayoutRoom[]; tables: TableLayoutTable[] };

/** Where tables without a stored position go, in percent. */
const DEFAULT_GRID = { columns: 4, left: 8, top: 12, columnWidth: 24, rowHeight: 26 };

const tableNumberOrder = new Intl.Collator("es-MX", { numeric: true, sensitivity: "base" });

/** Takes the open orders oldest first. */
export function buildTableLayout(floor: {
  rooms: readonly WorkspaceRoom[];
  tables: readonly WorkspaceTable[];
  activeOrders: readonly ActiveTableOrder[];
  now: string;
}): TableLayout {
  const tablesByRoom = Map.groupBy(floor.tables, (table) => table.roomId);
  const ordersByTable = Map.groupBy(floor.activeOrders, (order) => order.tableId);
  const nowMs = Date.parse(floor.now);
  return {
    rooms: floor.rooms
      .toSorted((a, b) => a.sortOrder - b.sortOrder)
      .map((room) => ({ ...room, count: tablesByRoom.get(room.id)?.length ?? 0 })),
    tables: floor.tables.map((table) => ({
      ...table,
      ...positionInRoom(table, tablesByRoom.get(table.roomId) ?? []),
      shape: table.shape ?? deriveShapeFromSeats(table.seats),
      ...occupancy(ordersByTable.get(table.id) ?? [], nowMs),
    })),
  };
}

function positionInRoom(table: WorkspaceTable, roomTables: readonly WorkspaceTable[]) {
  const { columns, left, top, columnWidth, rowHeight } = DEFAULT_GRID;
  const unit = detectRoomLayoutUnit(roomTables);
  const slot = roomTables.indexOf(table);
  const defaultX = left + (slot % columns) * columnWidth;
  const defaultY = top + Math.floor(slot / columns) * rowHeight;
  return {
    x: normalizeLayoutCoordinate(table.layoutX, defaultX, unit, WEB_LAYOUT_WIDTH),
    y: normalizeLayoutCoordinate(table.layoutY, defaultY, unit, WEB_LAYOUT_HEIGHT),
  };
}

function occupancy(bills: readonly ActiveTableOrder[], nowMs: number) {
  const order = bills.at(-1);
  if (!order) return { bills, hasUnsent: false, occupiedSinceIso: null };
  return {
    bills,
    status: tableStatusForOpenOrder(order.status),
    activeOrderId: order.orderId,
    total: sumBy(bills, ({ total }) => total),
    hasUnsent: bills.some((bill) => bill.hasUnsent),
    elapsedMinutes: occupiedElapsedMinutes(order.openedAt, nowMs) ?? 0,
    occupiedSinceIso: order.openedAt,
  };
}

function tableStatusForOpenOrder(status: OrderStatus): "bill" | "occupied" {
  return status === "ready_for_payment" ? "bill" : "occupied";
}

/** The unit is not stored, but no percentage is above 100. */
export function detectRoomLayoutUnit(
  tables: readonly Pick<WorkspaceTable, "layoutX" | "layoutY">[],
): LayoutUnit {
  const isPixel = (value: unknown) => isCoordinate(value) && value > 100;
  return tables.some((table) => isPixel(table.layoutX) || isPixel(table.layoutY)) ? "pixels" : "percent";
}

function normalizeLayoutCoordinate(
  value: number | null | undefined,
  fallback: number,
  unit: LayoutUnit = "percent",
  extent = 100,
): number {
  if (!isCoordinate(value)) return clampNumber(0, fallback, 100);
  return clampNumber(0, unit === "pixels" ? (value / extent) * 100 : value, 100);
}

export function layoutPercentToStored(percent: number, axis: "x" | "y", unit: LayoutUnit): number {
  const inRoom = normalizeLayoutCoordinate(percent, 0);
  if (unit === "percent") return inRoom;
  return Math.round((inRoom / 100) * (axis === "x" ? WEB_LAYOUT_WIDTH : WEB_LAYOUT_HEIGHT));
}

function isCoordinate(value: unknown): value is number {
  return Number.isFinite(value);
}

export function sortTablesByNumber<Table extends { number: string }>(tables: readonly Table[]): Table[] {
  return tables.toSorted((a, b) => tableNumberOrder.compare(a.number, b.number));
}

export function deriveShapeFromSeats(seats: number): TableShape {
  if (seats <= 2) return "round";
  return seats >= 6 ? "rect" : "square";
}

/** Null when the instant cannot be read or lies ahead, as it may when another device's clock is fast. */
export function occupiedElapsedMinutes(openedAt: string | null | undefined, nowMs: number): number | null {
  const openedMs = parseInstant(openedAt);
  if (openedMs === null || openedMs > nowMs) return null;
  return Math.floor((nowMs - openedMs) / MINUTE_MS);
}

export function formatOccupiedElapsed(openedAt: string | null | undefined, nowMs: number): string {
  const minutes = occupiedElapsedMinutes(openedAt, nowMs);
  return minutes === null ? "" : formatElapsedMinutes(minutes);
}
