import { sumBy } from "#src/lib/numbers.ts";
import { isCountedPayment, type PaymentStatus } from "#src/orders/rules/orderVocabulary.ts";
import type { Json } from "../http/input.ts";
import type { Organization, StoredRecord } from "../organization/organization.ts";
import { contentsOf } from "./orderMerge.ts";
import { receivingOrder } from "./orderRecords.ts";
import { findRecord, listRecords, touchRecord } from "./records.ts";

/**
 * A device that missed a payment pushes its order as if there were none. So what payments decide about an
 * order is taken from their records, whenever either arrives: they may come in any order.
 */
export function alignOrderWithPayments(organization: Organization, orderId: unknown): void {
  const order = standingOrder(organization, orderId);
  if (!order) return;
  const payments = gatherPayments(organization, order);
  if (payments.length === 0) return;
  const rules = [withTips, withEmptiedStatus, withAnnulments];
  const aligned = rules.reduce((payload, rule) => rule(payload, payments), order.payload);
  if (aligned !== order.payload) touchRecord(organization, order, aligned);
}

/** The order, or the one that it was merged into. */
function standingOrder(organization: Organization, orderId: unknown): StoredRecord | undefined {
  const order = findRecord(organization, "order", orderId);
  return order?.payload.mergedIntoOrderId ? receivingOrder(organization, order.payload) : order;
}

/** The payments of a bill that was merged away follow its lines, which would otherwise be charged again. */
function gatherPayments(organization: Organization, { aggregateId: orderId }: StoredRecord): Json[] {
  const payments = listRecords(organization, "payment").filter(
    ({ payload }) => standingOrder(organization, payload.orderId)?.aggregateId === orderId,
  );
  for (const payment of payments) {
    if (payment.payload.orderId !== orderId)
      touchRecord(organization, payment, { ...payment.payload, orderId });
  }
  return payments.map(({ payload }) => payload);
}

/** A payment's amount holds its tip; were the order to forget it, the tip would pay for dishes. */
function withTips(order: Json, payments: Json[]): Json {
  const standing = payments.filter(({ status }) => status !== "cancelled");
  const tip = sumBy(standing, ({ tipAmount }) => Number(tipAmount ?? 0));
  const ownTip = Number(order.tip ?? 0);
  // Unless one was annulled, a larger tip on the order is that of a payment still on its way.
  const isBehind = tip > ownTip || (tip < ownTip && standing.length < payments.length);
  return isBehind ? { ...order, tip, total: Number(order.subtotal ?? 0) + tip } : order;
}

/** A bill whose lines were all cancelled stays paid while it holds money: only there can that be returned. */
function withEmptiedStatus(order: Json, payments: Json[]): Json {
  if (contentsOf(order).lines.some(({ status }) => status !== "cancelled")) return order;
  const received = payments.findLast(isReceived);
  if (order.status === "cancelled" && received)
    return { ...order, status: "paid", closedAt: received.createdAt };
  return order.status === "paid" && !received ? { ...order, status: "cancelled" } : order;
}

/**
 * A bill that was closed on the strength of an annulled payment is owed again. The payment that replaces
 * it may just be on its way, so the record keeps the closing time to return to; devices don't read it.
 */
function withAnnulments(order: Json, payments: Json[]): Json {
  const pending = payments.filter(({ status }) => status === "pending_integrated");
  const owed = Number(order.total) - sumBy(pending, ({ tipAmount }) => Number(tipAmount ?? 0));
  const isCovered = sumBy(payments.filter(isReceived), ({ amount }) => Number(amount)) >= owed;
  if (isCovered && "suspendedClose" in order) {
    const { suspendedClose: closedAt, ...rest } = order;
    return { ...rest, status: "paid", closedAt };
  }
  const isOwed =
    order.status === "paid" && !isCovered && payments.some(({ status }) => status === "cancelled");
  if (!isOwed) return order;
  return { ...order, status: "ready_for_payment", closedAt: null, suspendedClose: order.closedAt ?? null };
}

function isReceived({ status }: Json): boolean {
  return isCountedPayment({ status: status as PaymentStatus });
}
