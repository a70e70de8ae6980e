import { OPEN_ORDER_STATUSES } from "#src/orders/rules/orderVocabulary.ts";
import type { Json } from "../http/input.ts";
import type { Organization, RecordChange, StoredRecord } from "../organization/organization.ts";
import { contentsOf, mergeOrder, type OrderContents, splitOrder } from "./orderMerge.ts";
import { findRecord, listRecords, putRecord, touchRecord } from "./records.ts";

/** Stores an order so that every sent line stays in exactly one order's record, whoever pushes what. */
export function storeOrder(
  organization: Organization,
  change: RecordChange,
  { mayReopen = false } = {},
): void {
  const stored = findRecord(organization, "order", change.id);
  const pushed = change.payload;
  const missedPayment = !mayReopen && wouldReopen(organization, change);
  if (stored && (missedPayment || missedMerge(organization, stored, pushed))) {
    keepLinesOfStaleOrder(organization, stored, pushed);
    return;
  }
  const known = [contentsOf(stored?.payload ?? {}), ...takeLinesFromOtherOrders(organization, change)];
  const merged = known.reduce(mergeOrder, pushed);
  saveOrder(organization, change, reopenIfGrown(merged, pushed, stored?.payload));
  if (!stored) forwardStrandedLines(organization);
}

/** Whether the snapshot shows as open a bill that the record has as paid. */
export function wouldReopen(organization: Organization, { id, payload }: RecordChange): boolean {
  const isPaid = findRecord(organization, "order", id)?.payload.status === "paid";
  return isPaid && OPEN_ORDER_STATUSES.some((status) => status === payload.status);
}

/** What the sender did to its lines still counts, but each stays in the order that holds it. */
function keepLinesOfStaleOrder(organization: Organization, stored: StoredRecord, pushed: Json): void {
  const holderOf = (line: Json) => otherOrderListing(organization, line, stored.aggregateId) ?? stored;
  const holders = new Set([stored, ...contentsOf(pushed).lines.map(holderOf)]);
  const shares = [...holders].map((holder) => {
    const [share] = splitOrder(pushed, (line) => holderOf(line) === holder);
    return { orderId: holder.aggregateId, share };
  });
  for (const { orderId, share } of shares) {
    // Read anew, since saving a merged order also changes the one that received it.
    const holder = findRecord(organization, "order", orderId);
    if (holder) saveOrder(organization, asChange(holder), addToOrder(holder.payload, share));
  }
}

function addToOrder(order: Json, contents: OrderContents): Json {
  return reopenIfGrown(mergeOrder(order, contents), order);
}

/** A paid bill that has outgrown all that any cashier saw of it goes back to its table, to charge the rest. */
function reopenIfGrown(order: Json, ...views: (Json | undefined)[]): Json {
  const charged = views.flatMap((view) => (view?.status === "paid" ? [Number(view.subtotal)] : []));
  const hasGrown = order.status === "paid" && Number(order.subtotal) > Math.max(...charged);
  return hasGrown ? { ...order, status: "sent", closedAt: null } : order;
}

/** A merge can arrive before the bill that it went into; its late lines wait for that bill. */
function forwardStrandedLines(organization: Organization): void {
  for (const record of listRecords(organization, "order")) {
    const isStranded = record.payload.mergedIntoOrderId && contentsOf(record.payload).lines.length > 0;
    if (isStranded && receivingOrder(organization, record.payload)) {
      saveOrder(organization, asChange(record), record.payload);
    }
  }
}

function asChange({ aggregateId: id, branchId, occurredAt, payload }: StoredRecord): RecordChange {
  return { type: "order", id, branchId, occurredAt, payload };
}

function missedMerge(organization: Organization, stored: StoredRecord, pushed: Json): boolean {
  if (stored.payload.mergedIntoOrderId) return true;
  // Two devices merged the same two bills in opposite directions: the first merge stands.
  return receivingOrder(organization, pushed)?.aggregateId === stored.aggregateId;
}

/** Lines that a merged order still holds were sent by a device that missed the merge: they follow the bill. */
function saveOrder(organization: Organization, change: RecordChange, order: Json): void {
  const receiver = receivingOrder(organization, order);
  const [leftBehind, payload] = splitOrder(order, () => receiver !== undefined);
  putRecord(organization, { ...change, payload });
  noteLines(organization, change.id, payload);
  if (!receiver || leftBehind.lines.length === 0) return;
  const received = addToOrder(receiver.payload, leftBehind);
  touchRecord(organization, receiver, received);
  noteLines(organization, receiver.aggregateId, received);
}

function takeLinesFromOtherOrders(organization: Organization, change: RecordChange): OrderContents[] {
  const { lines } = contentsOf(change.payload);
  const listedIds = new Set(lines.map((line) => line.id));
  const formerOrders = new Set(
    lines.flatMap((line) => otherOrderListing(organization, line, change.id) ?? []),
  );
  return [...formerOrders].map((former) => {
    const [taken, rest] = splitOrder(former.payload, (line) => listedIds.has(line.id));
    touchRecord(organization, former, rest);
    return taken;
  });
}

/** The order at the end of a chain of merges; none for an order that wasn't merged into a known one. */
export function receivingOrder(organization: Organization, order: Json): StoredRecord | undefined {
  const visited = new Set<StoredRecord>();
  let receiver = findRecord(organization, "order", order.mergedIntoOrderId);
  while (receiver?.payload.mergedIntoOrderId) {
    if (visited.has(receiver)) return undefined;
    visited.add(receiver);
    receiver = findRecord(organization, "order", receiver.payload.mergedIntoOrderId);
  }
  return receiver;
}

function otherOrderListing(
  organization: Organization,
  line: Json,
  orderId: string,
): StoredRecord | undefined {
  const holderId = organization.sync.orderIdByLine[String(line.id)];
  return holderId === orderId ? undefined : findRecord(organization, "order", holderId);
}

function noteLines(organization: Organization, orderId: string, order: Json): void {
  for (const line of contentsOf(order).lines) organization.sync.orderIdByLine[String(line.id)] = orderId;
}
