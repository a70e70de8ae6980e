import { calculateOrderTotals } from "#src/orders/rules/orderTotals.ts";
import type { OrderLineStatus } from "#src/orders/rules/orderVocabulary.ts";
import { type Json, objectsOf } from "../http/input.ts";

/** Lines and adjustments, of a whole order or of the part of it that moves to another. */
export type OrderContents = { lines: Json[]; adjustments: Json[] };

/** Only the recall of its ticket takes a line back. */
const KITCHEN_PROGRESS: Partial<Record<OrderLineStatus, number>> = { in_preparation: 1, ready: 2, served: 3 };

export function contentsOf(order: Json): OrderContents {
  return { lines: objectsOf(order.lines), adjustments: objectsOf(order.adjustments) };
}

/** Parts an order into the chosen lines, with their adjustments, and the order without them. */
export function splitOrder(order: Json, isChosen: (line: Json) => boolean): [OrderContents, rest: Json] {
  const { lines, adjustments } = contentsOf(order);
  const chosenIds = new Set(lines.filter(isChosen).map((line) => line.id));
  const chosen = {
    lines: lines.filter((line) => chosenIds.has(line.id)),
    adjustments: adjustments.filter((adjustment) => chosenIds.has(adjustment.orderLineId)),
  };
  if (chosenIds.size === 0) return [chosen, order];
  const rest = withContents(order, {
    lines: lines.filter((line) => !chosenIds.has(line.id)),
    adjustments: adjustments.filter((adjustment) => !chosenIds.has(adjustment.orderLineId)),
  });
  return [chosen, rest];
}

/**
 * The order, plus what another view of it holds that must not be lost. Devices never delete a sent line or
 * a cancellation, so the record has to keep them too. Drafts and discounts follow `order` alone.
 */
export function mergeOrder(order: Json, other: OrderContents): Json {
  const own = contentsOf(order);
  const otherLines = new Map(other.lines.map((line) => [line.id, line]));
  const settledLines = own.lines.map((line) => settleLine(line, otherLines.get(line.id)));
  const keptLines = missingFrom(own.lines, other.lines).filter((line) => line.status !== "draft");
  const keptCancels = missingFrom(own.adjustments, other.adjustments).filter(({ type }) => type === "cancel");

  const isUnchanged =
    keptLines.length + keptCancels.length === 0 &&
    settledLines.every((line, index) => line === own.lines[index]);
  if (isUnchanged) return order;

  // Whoever emptied the order didn't know of these lines, and they are still to be charged.
  const revives =
    order.status === "cancelled" &&
    !order.mergedIntoOrderId &&
    keptLines.some(({ status }) => status !== "cancelled");
  return withContents(revives ? { ...order, status: "sent", closedAt: null } : order, {
    lines: [...settledLines, ...keptLines],
    adjustments: [...own.adjustments, ...keptCancels],
  });
}

/** A line never returns to draft nor leaves cancelled; the later correction wins, and then the further step. */
function settleLine(line: Json, other: Json | undefined): Json {
  if (!other) return line;
  if (line.status === "draft" && other.status !== "draft") return other;
  if (other.status === "cancelled" && line.status !== "cancelled") return other;
  if (line.status === "cancelled" && other.status !== "cancelled") return line;
  const laterCorrections = Number(other.revision ?? 0) - Number(line.revision ?? 0);
  if (laterCorrections !== 0) return laterCorrections > 0 ? other : line;
  return progressOf(other) > progressOf(line) ? other : line;
}

function progressOf(line: Json): number {
  return KITCHEN_PROGRESS[line.status as OrderLineStatus] ?? 0;
}

function missingFrom(own: Json[], others: Json[]): Json[] {
  const ownIds = new Set(own.map((item) => item.id));
  return others.filter((item) => !ownIds.has(item.id));
}

function withContents(order: Json, { lines, adjustments }: OrderContents): Json {
  const discountOf = (lineId: unknown) =>
    adjustments
      .filter(({ type, orderLineId }) => type === "discount" && (orderLineId ?? null) === lineId)
      .reduce((sum, { amount }) => sum + Number(amount), 0);
  const pricedLines = lines.map((line) => ({
    id: String(line.id),
    quantity: Number(line.quantity ?? 1),
    unitPrice: Number(line.unitPrice ?? 0),
    status: line.status as OrderLineStatus,
    discountAmount: discountOf(line.id),
  }));
  const { subtotal, total } = calculateOrderTotals(pricedLines, Number(order.tip ?? 0), {
    orderDiscountAmount: discountOf(null),
  });
  const adopt = (child: Json) => ({ ...child, orderId: order.id });
  return { ...order, subtotal, total, lines: lines.map(adopt), adjustments: adjustments.map(adopt) };
}
