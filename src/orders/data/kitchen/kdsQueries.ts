import { readCustomerNoteFromPublicOrderNote } from "#src/customers/rules/publicOrderNote.ts";
import { HOUR_MS, nowIso } from "#src/lib/dates.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { readTogether } from "#src/store/database/queue.ts";
import { IN_LIST, sqlList } from "#src/store/database/sql.ts";
import { IS_IN_KITCHEN } from "#src/store/database/statusSql.ts";
import { IN_KITCHEN_LINE_STATUSES, type OrderLineStatus } from "#src/store/rules/orderVocabulary.ts";
import { loadOperatingBranchId } from "#src/store/workspace/deviceSettings.ts";
import {
  buildKdsTickets,
  dropRestoredDuplicates,
  type KdsDashboard,
  type KdsTicket,
} from "../../rules/kds/kdsTickets.ts";
import { buildKdsAllDaySummary } from "../../rules/kitchen/kitchenSummary.ts";
import type { OrderLine } from "../../rules/orderRecords.ts";
import { mapKitchenTicketRows, mapOrderLineRows } from "../../rules/posRowMappers.ts";
import type { KitchenTicketRow } from "../../rules/posRows.ts";
import { loadCustomerNames } from "../customerNames.ts";
import { loadLineComboComponentRows, loadLineModifierRows, loadLineRowsOfOrders } from "../lines/lineRows.ts";
import { IS_LINE_OF_TICKET, IS_PAID_AHEAD, IS_PAID_UNCOOKED } from "./ticketLinesSql.ts";

/** The instant to time the tickets against, alone or with the areas to show (none means all). */
type KdsTimeOptions = string | { now?: string; preparationAreaIds?: readonly string[] };

/** One of the display's lists. A ticket shows only its lines in `lineStatuses`, and not at all without any. */
type TicketList = {
  where: string;
  orderBy: string;
  lineStatuses: readonly OrderLineStatus[];
  /** The index to use when only some areas are shown. */
  areaIndex?: string;
  /** Also shows what was paid in advance, of orders that were sent this recently. */
  paidAheadMs?: number;
};

const RECALL_LIMIT = 20;

/** A delivery company cancels its order as a whole, and says nothing of the dishes. */
const ORDERS_IN_KITCHEN = `SELECT order_id FROM order_lines line WHERE status ${IS_IN_KITCHEN} AND NOT EXISTS (
  SELECT 1 FROM orders WHERE id = line.order_id AND status = 'cancelled' AND source NOTNULL)`;

const OPEN_TICKETS: TicketList = {
  // By the lines alone: another device may have served the ticket before it heard of a dish or its correction.
  // They are few, and the "+" keeps SQLite from starting at another index.
  where: `+branch_id = ?
    AND order_id IN (${ORDERS_IN_KITCHEN})`,
  orderBy: "created_at, rowid",
  lineStatuses: IN_KITCHEN_LINE_STATUSES,
};

const TICKETS_TO_COOK: TicketList = {
  ...OPEN_TICKETS,
  where: `+branch_id = ? AND order_id IN (
    ${ORDERS_IN_KITCHEN}
    UNION SELECT order_id FROM order_lines line
      WHERE order_id IN (SELECT order_id FROM kitchen_tickets WHERE created_at > ?) AND ${IS_PAID_UNCOOKED})`,
  lineStatuses: [...IN_KITCHEN_LINE_STATUSES, "served"],
  // Should nobody mark them, as in a kitchen that cooks from paper, they go by themselves.
  paidAheadMs: 3 * HOUR_MS,
};

const LAST_SERVED_TICKETS: TicketList = {
  where: "branch_id = ? AND status = 'served'",
  orderBy: `COALESCE(served_at, created_at) DESC, rowid DESC LIMIT ${RECALL_LIMIT}`,
  lineStatuses: ["served"],
  // Left to itself SQLite walks back through the whole branch's history to find a quiet area's tickets.
  areaIndex: "idx_kitchen_tickets_served_by_area",
};

export async function loadKdsDashboard(db: SqlHandle, options: KdsTimeOptions = {}): Promise<KdsDashboard> {
  const view = readTimeOptions(options);
  const [tickets, recallTickets] = await readTogether(db, (db) =>
    Promise.all([queryKdsTickets(db, TICKETS_TO_COOK, view), queryKdsTickets(db, LAST_SERVED_TICKETS, view)]),
  );
  const isOpen = (ticket: KdsTicket) => tickets.some(({ id }) => id === ticket.id);
  return {
    tickets,
    recallTickets: recallTickets.filter((ticket) => !isOpen(ticket)),
    allDay: buildKdsAllDaySummary(tickets),
  };
}

/** Those not yet served, oldest first. What was paid in advance is not among them: only a display can mark it. */
export function loadKdsTickets(
  db: SqlHandle,
  station?: string,
  options: KdsTimeOptions = {},
): Promise<KdsTicket[]> {
  return queryKdsTickets(db, OPEN_TICKETS, { ...readTimeOptions(options), station });
}

/** Those of this device's branch. An employee of several may have areas in each, and sees all where he has none. */
export async function loadUserPreparationAreaIds(db: SqlHandle, userId: string): Promise<string[]> {
  const rows = await db.getAllAsync<{ id: string }>(
    `SELECT area.id FROM user_preparation_area_access access
     JOIN preparation_areas area ON area.id = access.preparation_area_id
     WHERE access.user_id = ? AND area.branch_id = ? ORDER BY area.id`,
    [userId, await loadOperatingBranchId(db)],
  );
  return rows.map((row) => row.id);
}

type KitchenView = { now: string; areaIds: string[]; station?: string };

function readTimeOptions(options: KdsTimeOptions): KitchenView {
  if (typeof options === "string") return { now: options, areaIds: [] };
  const areaIds = (options.preparationAreaIds ?? []).map((id) => id.trim()).filter((id) => id !== "");
  return { now: options.now ?? nowIso(), areaIds };
}

async function queryKdsTickets(db: SqlHandle, list: TicketList, view: KitchenView): Promise<KdsTicket[]> {
  const branchId = await loadOperatingBranchId(db);
  if (!branchId) return [];
  const rows = await loadTicketRows(db, branchId, list, view);
  const tickets = dropRestoredDuplicates(mapKitchenTicketRows(rows));
  const orderIds = tickets.map((ticket) => ticket.orderId);
  const [lines, customerNames] = await Promise.all([
    loadKitchenLines(db, orderIds, list.lineStatuses),
    loadCustomerNames(db, orderIds),
  ]);
  const lineIds = new Map<string, string[]>(rows.map((row) => [row.id, JSON.parse(row.line_ids)]));
  const orderNotes = new Map(rows.map((row) => [row.order_id, row.order_note]));
  const named = tickets.map((ticket) => ({
    ...ticket,
    customerName: customerNames.get(ticket.orderId) ?? "",
    customerNote: readCustomerNoteFromPublicOrderNote(orderNotes.get(ticket.orderId)),
  }));
  if (!list.paidAheadMs) return buildKdsTickets(named, lines, lineIds, view.now);
  // The stored status of these lines says only that they are paid for.
  const begun = new Set(tickets.flatMap(({ id, startedAt }) => (startedAt && lineIds.get(id)) || []));
  const cooked = lines.map((line) => {
    if (line.status !== "served" || line.readyAt) return line;
    return { ...line, status: begun.has(line.id) ? ("in_preparation" as const) : ("sent" as const) };
  });
  return buildKdsTickets(named, cooked, lineIds, view.now).filter(({ status }) => status !== "served");
}

function loadTicketRows(db: SqlHandle, branchId: string, list: TicketList, view: KitchenView) {
  const conditions = [list.where];
  const params = [branchId];
  if (list.paidAheadMs) params.push(new Date(Date.parse(view.now) - list.paidAheadMs).toISOString());
  if (view.station) {
    conditions.push("station = ?");
    params.push(view.station);
  }
  if (view.areaIds.length > 0) {
    conditions.push(`preparation_area_id ${IN_LIST}`);
    params.push(sqlList(view.areaIds));
  }
  const indexedBy = view.areaIds.length > 0 && list.areaIndex ? `INDEXED BY ${list.areaIndex}` : "";
  return db.getAllAsync<KitchenTicketRow & { order_note: string | null; line_ids: string }>(
    `SELECT id, order_id, station, preparation_area_id, preparation_area_name, status, course,
       expected_ready_at, started_at, ready_at, served_at, recalled_at, created_at,
       (SELECT d.number FROM orders o JOIN dining_tables d ON d.id = o.table_id
        WHERE o.id = ticket.order_id) AS table_number,
       (SELECT u.display_name FROM orders o JOIN users u ON u.id = o.opened_by_user_id
        WHERE o.id = ticket.order_id) AS opened_by_display_name,
       (SELECT note FROM orders WHERE id = ticket.order_id) AS order_note,
       (SELECT json_group_array(line.id) FROM order_lines line
        WHERE ${IS_LINE_OF_TICKET}
          ${list.paidAheadMs ? `AND (line.status <> 'served' OR ${IS_PAID_AHEAD})` : ""}) AS line_ids
     FROM kitchen_tickets ticket ${indexedBy} WHERE ${conditions.join(" AND ")} ORDER BY ${list.orderBy}`,
    params,
  );
}

async function loadKitchenLines(
  db: SqlHandle,
  orderIds: readonly string[],
  statuses: readonly OrderLineStatus[],
): Promise<OrderLine[]> {
  const lineRows = await loadLineRowsOfOrders(db, orderIds, statuses);
  const lineIds = lineRows.map((line) => line.id);
  const [modifiers, components] = await Promise.all([
    loadLineModifierRows(db, lineIds),
    loadLineComboComponentRows(db, lineIds),
  ]);
  return mapOrderLineRows(lineRows, modifiers, [], [], components);
}
