/*
 * Decides which status an order takes, whether it may be charged, and whether a line may be
 * removed or a payment cancelled. Nothing is stored here: statuses and removal actions are
 * returned for the caller to apply, a blocked charge comes back as the text of its reason, and a
 * refused cancellation is thrown.
 */
import {
  isActiveLine,
  type OrderLineStatus,
  type OrderStatus,
  type PaymentStatus,
  type ServiceType,
} from "#src/store/rules/orderVocabulary.ts";

type Lines = readonly { status: OrderLineStatus }[];

export type OrderLineRemovalAction = "locked" | "delete_draft" | "cancel_with_authorization";

/**
 * The current status is not asked for, so a paid order that owes again becomes ready_for_payment.
 * Active lines are checked first, because an emptied order may have no balance either and would
 * read as paid.
 */
export function getOrderStatusAfterPaymentChange(order: {
  balanceDue: number;
  hasActiveLines: boolean;
}): OrderStatus {
  if (!order.hasActiveLines) return "cancelled";
  return order.balanceDue <= 0 ? "paid" : "ready_for_payment";
}

/**
 * A cancelled order that has an active line again becomes open, not whatever it was before.
 */
export function getOrderStatusAfterLineChange(order: {
  currentStatus: OrderStatus;
  hasActiveLines: boolean;
}): OrderStatus {
  if (!order.hasActiveLines) return "cancelled";
  return order.currentStatus === "cancelled" ? "open" : order.currentStatus;
}

/** A table pays for what it has been served; every other order may pay in advance. */
export function canChargeOrderLines(lines: Lines, serviceType: ServiceType): boolean {
  return getChargeBlockedByServiceReason(lines, serviceType) === null;
}

export function getChargeBlockedByServiceReason(lines: Lines, serviceType: ServiceType): string | null {
  const active = lines.filter(isActiveLine);
  if (active.length === 0) return "La cuenta no tiene productos por cobrar.";
  const pending = active.filter((line) => line.status !== "served").length;
  if (serviceType !== "table" || pending === 0) return null;
  return pending === 1
    ? "Marca como servido el producto pendiente antes de cobrar."
    : `Marca como servidos los ${pending} productos pendientes antes de cobrar.`;
}

export function assertPaymentCanBeCancelled(payment: { status: PaymentStatus; amount: number }): void {
  if (payment.status === "cancelled") throw new Error("El pago ya esta cancelado.");
  if (payment.amount <= 0) throw new Error("El pago no tiene importe para cancelar.");
}

export function getOrderLineRemovalAction(line: {
  status: OrderLineStatus;
  paidAmount?: number;
}): OrderLineRemovalAction {
  // Comes before the draft check, so that a line with money on it is never offered for deletion.
  if (line.status === "cancelled" || (line.paidAmount ?? 0) > 0) return "locked";
  return line.status === "draft" ? "delete_draft" : "cancel_with_authorization";
}
