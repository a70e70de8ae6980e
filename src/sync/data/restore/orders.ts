import { reserveOrderFolio } from "#src/orders/data/orderFolioReservation.ts";
import { recalculateOrder } from "#src/orders/data/orderState.ts";
import { refreshTableStatus } from "#src/orders/data/tables/tableStatus.ts";
import { EDITED_COLUMNS } from "#src/orders/rules/orderRecords.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { updateById } from "#src/store/database/sql.ts";
import { OPEN_ORDER_STATUSES } from "#src/store/rules/orderVocabulary.ts";
import { readText } from "../../rules/payloadFields.ts";
import { linkTo } from "../../rules/restore/childRows.ts";
import {
  int,
  optionalText,
  orOccurredAt,
  type RowValues,
  required,
  requiredText,
  synced,
} from "../../rules/restore/columnReaders.ts";
import {
  isNewerLine,
  missedClosing,
  missedDelivery,
  NEWS_TAKES_MS,
  type OrderCopy,
} from "../../rules/restore/newerState.ts";
import type { RestoredLine } from "../../rules/restore/restoredLines.ts";
import type { MaterializedRecord, SyncPayload } from "../../rules/wire.ts";
import { rebuildKitchenTicketsFromLines } from "./kitchenTickets.ts";
import { findMissedEdits, findRecentEdits } from "./missedEdits.ts";
import {
  loadOrderContents,
  type OrderContext,
  restoreNewerLines,
  restoreOrderContents,
} from "./orderLines.ts";
import { markIfUnreconciled } from "./reconcileOrders.ts";
import {
  admitRow,
  BRANCH_ROW_COLUMNS,
  branchPayload,
  type IncomingRow,
  outcomeOf,
  type RestoreOutcome,
  type RowShape,
  readIncomingRow,
  saveRow,
} from "./restoreRow.ts";

const ORDER: RowShape = {
  table: "orders",
  columns: {
    ...BRANCH_ROW_COLUMNS,
    source: readSource,
    service_type: requiredText,
    status: requiredText,
    opened_at: required(orOccurredAt),
    table_id: optionalText,
    customer_id: optionalText,
    guest_count: int(1),
    opened_by_user_id: optionalText,
    note: optionalText,
    merged_into_order_id: optionalText,
    sent_at: optionalText,
    closed_at: optionalText,
    subtotal: int(0),
    tip: int(0),
    total: int(0),
    sync_status: synced,
  },
};

const AHEAD_OF_RECORD = { sync_status: "pending", pull_before_push: 1 };

/**
 * A record never takes away a sent line, its progress or its cancellation, nor a merge, a payment or a delivery
 * that is held here. The order then waits to be pushed again, once `reconcilePulledOrders` has added it up.
 */
export async function restoreOrderRecord(
  tx: LocalTransaction,
  record: MaterializedRecord,
): Promise<RestoreOutcome> {
  const { payload } = record;
  const order = await admitRow(tx, ORDER, withPlatformDefaults(branchPayload(record)), record);
  if (!order) return "skipped";
  const { local, values } = order;
  const orderId = readText(values.id);
  const { context, contents, pulled, held } = await loadCopies(tx, record, order);
  if (held && missedClosing(pulled, held)) {
    await restoreNewerLines(tx, contents);
    await updateById(tx, "orders", orderId, AHEAD_OF_RECORD);
    await markIfUnreconciled(tx, orderId);
    return outcomeOf(contents.isComplete);
  }

  const missed = held ? await findMissedEdits(tx, pulled, held) : [];
  const keepsContents = await restoreOrderContents(tx, orderId, contents, missed);
  const combined = { ...order, values: combineRows(values, local, { missed, keepsContents }) };
  await saveRow(tx, ORDER, await withFolio(tx, combined));
  await markIfUnreconciled(tx, orderId);
  await refreshTableStatus(tx, ...tablesAffectedBy(combined));
  await rebuildKitchenTicketsFromLines(tx, payload, context);
  return outcomeOf(contents.isComplete);
}

async function loadCopies(tx: LocalTransaction, record: MaterializedRecord, { local, values }: IncomingRow) {
  const orderId = readText(values.id);
  const context: OrderContext = { orderId, link: linkTo(values, "order_id", record.occurredAt) };
  const contents = await loadOrderContents(tx, record.payload, context);
  const { localLines, localAdjustments } = contents;
  const pulled: OrderCopy = {
    order: values,
    lines: contents.lines?.map(({ row }) => row) ?? localLines,
    adjustments: contents.adjustments ?? localAdjustments,
  };
  const held: OrderCopy | null = local && { order: local, lines: localLines, adjustments: localAdjustments };
  return { context, contents, pulled, held };
}

/**
 * For an order that holds an edit which has yet to leave: takes from the record what others did meanwhile. Unless all of
 * the edit is recent, it can't be told from that, and only what was done to sent lines is taken.
 */
export async function restoreBeneathEdit(
  tx: LocalTransaction,
  record: MaterializedRecord,
  nothingWaitedAt: number,
): Promise<void> {
  const order = await readIncomingRow(tx, ORDER, branchPayload(record), record);
  if (!order) return;
  const { contents, pulled, held } = await loadCopies(tx, record, order);
  if (held && isOpen(held.order) && pulled.order.merged_into_order_id) {
    // Pushed from here, it would stand open again. What was typed on it goes to the order that received it.
    await updateById(tx, "orders", readText(held.order.id), { sync_status: "synced" });
    await restoreOrderRecord(tx, record);
    return;
  }
  const isRecent =
    nothingWaitedAt > Date.now() - NEWS_TAKES_MS || (await hasJustLeft(tx, readText(order.values.id)));
  if (!held || !isOpen(held.order) || !isOpen(pulled.order) || !isRecent) {
    const sent = contents.lines?.filter(({ row }) => row.status !== "draft") ?? [];
    return restoreNewerLines(tx, { ...contents, lines: sent });
  }
  const edits = Object.values(await findRecentEdits(tx, pulled, held)).flat();
  const orderId = readText(held.order.id);
  // A dish that was sent here too keeps its ticket.
  const isNews = ({ row }: RestoredLine) =>
    row.status === "draft" || held.lines.every((line) => line.id !== row.id || isNewerLine(row, line));
  const lines = contents.lines?.filter(isNews) ?? null;
  await restoreOrderContents(tx, orderId, { ...contents, lines }, edits);
  const columns = EDITED_COLUMNS.filter((column) => !edits.includes(column));
  await updateById(tx, "orders", orderId, {
    ...Object.fromEntries(columns.map((column) => [column, pulled.order[column] ?? null])),
    status: held.order.status === "open" ? pulled.order.status : held.order.status,
    sent_at: held.order.sent_at ?? pulled.order.sent_at,
  });
  await refreshTableStatus(tx, readText(held.order.table_id), readText(pulled.order.table_id));
  await recalculateOrder(tx, orderId);
}

/** Whatever has yet to leave of the order was then done after that. */
async function hasJustLeft(tx: LocalTransaction, orderId: string): Promise<boolean> {
  const event = await tx.getFirstAsync(
    `SELECT 1 FROM sync_outbox
     WHERE aggregate_type = 'order' AND aggregate_id = ? AND status = 'synced' AND created_at > ?`,
    [orderId, new Date(Date.now() - NEWS_TAKES_MS).toISOString()],
  );
  return event !== null;
}

/** The record's row with what its sender had missed. `keepsContents`: so were some of the order's lines. */
function combineRows(
  pulled: RowValues,
  held: RowValues | null,
  { missed, keepsContents }: { missed: string[]; keepsContents: boolean },
): RowValues {
  // What a merged order keeps goes to its receiver, which is pushed instead.
  if (pulled.merged_into_order_id) return pulled;
  const columns = Object.entries(held ?? {}).filter(([column]) => missed.includes(column));
  const status = held && missedDelivery(pulled, held) && { status: held.status };
  const isAhead = keepsContents || columns.length > 0 || status;
  return { ...pulled, ...Object.fromEntries(columns), ...status, ...(isAhead && AHEAD_OF_RECORD) };
}

function isDeliveryPlatform(source: unknown): source is "uber" | "rappi" {
  return source === "uber" || source === "rappi";
}

/** Devices never push the source, so a record without one says nothing about it. */
function readSource(value: unknown) {
  if (typeof value !== "string") return { whenNew: null };
  return isDeliveryPlatform(value) ? value : null;
}

/** A platform's order is a delivery already on its way to the kitchen; its note holds the customer's name. */
function withPlatformDefaults(order: SyncPayload): SyncPayload {
  if (!isDeliveryPlatform(order.source)) return order;
  return {
    ...order,
    serviceType: readText(order.serviceType, "delivery"),
    status: readText(order.status, "sent"),
    note: typeof order.customerName === "string" ? order.customerName : order.note,
  };
}

/** Folios never travel: each device numbers an order once, in the business day on which it was opened. */
async function withFolio(tx: LocalTransaction, order: IncomingRow): Promise<IncomingRow> {
  if (typeof order.local?.folio === "number") return order;
  const { folio, folioDate } = await reserveOrderFolio(tx, {
    organizationId: readText(order.values.organization_id),
    branchId: readText(order.values.branch_id),
    nowIso: readText(order.values.opened_at),
  });
  return { ...order, values: { ...order.values, folio, folio_date: folioDate } };
}

/** A table's status does not travel with its order, so one paid or moved elsewhere would stay occupied. */
function tablesAffectedBy({ local, values }: IncomingRow): string[] {
  if (local && local.table_id === values.table_id && local.status === values.status) return [];
  return [local, values].flatMap((order) => (order && isOpen(order) ? readText(order.table_id) : []));
}

function isOpen(order: RowValues): boolean {
  return OPEN_ORDER_STATUSES.some((status) => status === order.status);
}
