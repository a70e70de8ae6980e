import { reserveOrderFolio } from "#src/orders/data/orderFolioReservation.ts";
import { refreshTableStatus } from "#src/orders/data/tables/tableStatus.ts";
import { calculateOrderTotals } from "#src/orders/rules/orderTotals.ts";
import { mapOrderLineRows, readOrderDiscount } from "#src/orders/rules/posRowMappers.ts";
import type { OrderAdjustmentRow, OrderLineRow } from "#src/orders/rules/posRows.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { OPEN_ORDER_STATUSES } from "#src/store/rules/orderVocabulary.ts";
import { readText } from "../../rules/payloadFields.ts";
import { linkTo } from "../../rules/restore/childRows.ts";
import {
  int,
  optionalText,
  orOccurredAt,
  type RowValues,
  readColumns,
  required,
  requiredText,
  synced,
} from "../../rules/restore/columnReaders.ts";
import { areAlike, holdsNoMore, mergeOrders, type OrderCopy } from "../../rules/restore/mergedOrder.ts";
import type { MaterializedRecord, SyncPayload } from "../../rules/wire.ts";
import { loadLastPushedOrder, loadLinesFirstPushed } from "../outbox/outboxTable.ts";
import { crossingSince, loadSharedOrders } from "./appliedMarkers.ts";
import { rebuildKitchenTicketsFromLines } from "./kitchenTickets.ts";
import {
  type HeldParts,
  loadHeldParts,
  type OrderContext,
  readListedParts,
  takeLines,
  writeMergedParts,
} from "./orderLines.ts";
import { markIfUnreconciled } from "./reconcileOrders.ts";
import {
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

/**
 * A record is merged with what was done here since both had the same copy. It never takes away what can only come later:
 * a sent line, its progress or its cancellation, a merge, a payment or a delivery. An order that then holds more than the
 * record is pushed again, once `reconcilePulledOrders` has added it up.
 */
export async function restoreOrderRecord(
  tx: LocalTransaction,
  record: MaterializedRecord,
): Promise<RestoreOutcome> {
  const { payload } = record;
  const order = await readIncomingRow(tx, ORDER, withPlatformDefaults(branchPayload(record)), record);
  if (!order) return "skipped";
  const { local, values } = order;
  const orderId = readText(values.id);
  const context: OrderContext = { orderId, link: linkTo(values, "order_id", record.occurredAt) };
  const held = await loadHeldParts(tx, orderId, payload);
  const listed = readListedParts(payload, context.link, held);
  const mine: OrderCopy = { order: local ?? {}, ...held };
  const theirs: OrderCopy = { order: values, ...listed };
  const merged = mergeOrders(await loadSharedCopy(tx, record, { mine, theirs, held }), mine, theirs);

  const staysClosed = merged.order === mine.order;
  // Joined to another here, the order gets nothing back from it.
  if (!staysClosed || !mine.order.merged_into_order_id) {
    await takeLines(
      tx,
      orderId,
      held.lines.filter((line) => line.order_id !== orderId),
    );
  }
  await writeMergedParts(tx, orderId, merged, { held, listed });
  // What a merged order keeps goes to its receiver, which is pushed instead.
  const isAhead = !values.merged_into_order_id && !holdsNoMore(merged, theirs);
  const figures = isAhead && isOpen(merged.order) && !mine.order.source ? figuresOf(merged) : {};
  const row = {
    ...order,
    values: { ...merged.order, ...figures, sync_status: isAhead ? "pending" : "synced" },
  };
  await saveRow(tx, ORDER, await withFolio(tx, row));
  await markIfUnreconciled(tx, orderId);
  await refreshTableStatus(tx, ...tablesAffectedBy(row));
  if (!staysClosed) await rebuildKitchenTicketsFromLines(tx, payload, context);
  return outcomeOf(listed.isComplete);
}

/** The record's price is that of its own copy, and the bill may be charged before the pull's end adds it up. */
function figuresOf({ order, lines, adjustments }: OrderCopy): RowValues {
  const discounts = adjustments as OrderAdjustmentRow[];
  const { subtotal, total } = calculateOrderTotals(
    mapOrderLineRows(lines as OrderLineRow[], [], discounts),
    Number(order.tip),
    { orderDiscountAmount: readOrderDiscount(discounts).amount },
  );
  return { subtotal, total };
}

/**
 * The copy of the order that this device and the record's sender both had, as far as it can be known. Where that is
 * `mine`, nothing was done here and the record prevails; where it is `theirs`, the record brings nothing new.
 */
async function loadSharedCopy(
  tx: LocalTransaction,
  record: MaterializedRecord,
  { mine, theirs, held }: { mine: OrderCopy; theirs: OrderCopy; held: HeldParts },
): Promise<OrderCopy> {
  const orderId = readText(theirs.order.id);
  const readCopy = (payload: SyncPayload): OrderCopy => {
    const source = withPlatformDefaults(branchPayload({ ...record, payload }));
    const order = readColumns(ORDER.columns, source, record)?.values ?? {};
    const link = linkTo(order, "order_id", record.occurredAt);
    return { order, ...readListedParts(payload, link, held) };
  };
  if (!mine.order.id && mine.lines.length === 0) return mine;
  const isWaiting = mine.order.id !== undefined && mine.order.sync_status !== "synced";
  // This device's own push, whose reply was lost or has just come.
  const pushed = isWaiting && (await loadLastPushedOrder(tx, orderId, crossingSince(record.age)));
  if (pushed && areAlike(readCopy(pushed), theirs)) return theirs;

  const orderIds = new Set([orderId, ...mine.lines.map((line) => readText(line.order_id))]);
  const copies = (await loadSharedOrders(tx, orderIds, record.age)).map(readCopy);
  const copy = copies.find(({ order }) => order.id === orderId);
  if (!copy && !isWaiting) return mine;
  // Dishes that were typed here and have just left are news to a push on its way, even if they were pulled back since.
  const left = await loadLinesFirstPushed(tx, orderId, crossingSince(record.age));
  const fresh = mine.lines.filter(({ id, sync_status }) => left.includes(id) && sync_status !== "synced");
  const isFresh = ({ id }: RowValues) => fresh.some((line) => line.id === id);
  const hasCrossed = !theirs.lines.some(isFresh);
  return {
    order: copy?.order ?? {},
    lines: copies.flatMap(({ lines }) => lines).filter((line) => !(hasCrossed && isFresh(line))),
    adjustments: copies.flatMap(({ adjustments }) => adjustments),
  };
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
