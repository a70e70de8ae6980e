import type { OrderRow } from "./orderRecords.ts";

export const ORDER_CLOSED_MESSAGE = "La orden ya esta cerrada.";

/** A paid bill must be reopened before its total may change. */
export function assertOrderIsNotPaid(order: OrderRow): void {
  if (order.status === "paid") throw new Error(ORDER_CLOSED_MESSAGE);
}

/** Nor may that of a bill that was joined to another: its dishes are there now. */
export function assertOrderIsStanding(order: OrderRow): void {
  if (order.merged_into_order_id) throw new Error(ORDER_CLOSED_MESSAGE);
  assertOrderIsNotPaid(order);
}

/**
 * Deleting its only product cancels an order that the kitchen never saw. One to go opens again with the next product,
 * and so keeps its customer and address.
 */
export function awaitsNextProduct(order: OrderRow): boolean {
  const { service_type, status, sent_at, merged_into_order_id } = order;
  const isToGo = service_type === "takeout" || service_type === "delivery";
  return isToGo && status === "cancelled" && !sent_at && !merged_into_order_id;
}

export function assertOrderAcceptsProducts(order: OrderRow): void {
  if (awaitsNextProduct(order)) return;
  const advice = "Cancela con autorización o crea una orden nueva.";
  if (order.service_type === "takeout" && order.status !== "open") {
    throw new Error(`La orden para llevar ya fue enviada. ${advice}`);
  }
  if (order.service_type === "delivery" && order.status !== "open") {
    throw new Error(`La orden delivery ya fue enviada. ${advice}`);
  }
  assertOrderIsStanding(order);
}
