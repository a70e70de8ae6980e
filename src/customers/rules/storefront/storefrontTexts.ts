/*
 * Holds the Spanish wording that a customer reads about his order: labels for fulfilment, payment
 * and status, and the lines under an order in the history. The functions only read the order they
 * are given.
 */
import type {
  FulfillmentType,
  PublicCustomerOrder,
  PublicOrderStatus,
  PublicPaymentMode,
} from "../publicOrders.ts";

export const FULFILLMENT_LABELS: Record<FulfillmentType, string> = {
  pickup: "Recoger",
  delivery: "Domicilio",
};

export const PAYMENT_MODE_LABELS: Record<PublicPaymentMode, string> = {
  prepaid: "Prepago",
  pay_on_delivery: "Al recibir",
  pay_at_pickup: "Al recoger",
};

/**
 * Partial on purpose of the type: a status without an entry is shown by its own code, so
 * "preparing" reads "preparing".
 */
const STATUS_LABELS: Partial<Record<PublicOrderStatus, string>> = {
  pending_confirmation: "Pendiente de confirmacion",
  awaiting_payment: "Esperando pago",
  accepted: "Confirmado",
  rejected: "Rechazado",
};

export function customerStatusLabel(status: PublicOrderStatus): string {
  return STATUS_LABELS[status] ?? status;
}

/** Where, when and, if it is still owed, how to pay: the lines under an order in the history. */
export function describeHandover(order: PublicCustomerOrder): string[] {
  // The address decides, not the fulfilment type: an order without one gets the pickup sentence.
  // Empty parts are dropped so that no stray commas remain.
  const place = order.deliveryAddress
    ? [order.deliveryAddress, order.deliveryNeighborhood, order.deliveryPostalCode].filter(Boolean).join(", ")
    : "Recoge en sucursal cuando el restaurante marque tu pedido como listo.";
  const eta = order.fulfillmentType === "delivery" ? "ETA domicilio" : "ETA recoger";
  const lines = [place, `${eta}: sujeto a confirmacion del restaurante.`];
  // Both conditions are needed: a prepaid order that is already "paid" gets two lines, not three.
  if (order.paymentMode === "prepaid" && order.status === "awaiting_payment") {
    lines.push("Pago en línea pendiente. El enlace aparecera aquí cuando el proveedor este conectado.");
  }
  return lines;
}
