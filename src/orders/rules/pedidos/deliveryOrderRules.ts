import type { OrderStatus } from "#src/store/rules/orderVocabulary.ts";
import { normalizeSheetIntent, type RouteParamValue } from "./sheetIntent.ts";

export type DeliveryStatus = "preparing" | "ready" | "out_for_delivery" | "delivered" | "cancelled";

export type DeliveryOrderListAction =
  "edit" | "charge" | "mark_ready" | "start_route" | "mark_delivered" | "view";

export const DELIVERY_SHEET_INTENT_PARAM = "deliveryIntent";

export function createDeliverySheetRouteParams(now = Date.now()): { deliveryIntent: string } {
  return { [DELIVERY_SHEET_INTENT_PARAM]: String(now) };
}

export function normalizeDeliverySheetIntent(value: RouteParamValue): string | null {
  return normalizeSheetIntent(value);
}

/**
 * The bill's status travels between devices and the trip's does not, so the bill alone says whether it was
 * delivered. A device with no trip stored has one step left to offer: the handing over. What waits for its driver
 * is not ready while the kitchen has a dish of it again, as after a correction.
 */
export function resolveDeliveryStatus(
  bill: OrderStatus,
  stored: DeliveryStatus | null,
  isInKitchen: boolean,
): DeliveryStatus {
  if (bill === "ready_for_payment") return "delivered";
  if (stored === "ready" && isInKitchen) return "preparing";
  return stored === null || stored === "delivered" ? "out_for_delivery" : stored;
}

const NEXT_ACTIONS: Record<DeliveryStatus, DeliveryOrderListAction> = {
  preparing: "mark_ready",
  ready: "start_route",
  out_for_delivery: "mark_delivered",
  delivered: "charge",
  cancelled: "view",
};

/** The one action that the orders list offers for a delivery. The bill's status comes before the trip's. */
export function getDeliveryOrderListAction(order: {
  status: OrderStatus;
  deliveryStatus: DeliveryStatus;
}): DeliveryOrderListAction {
  if (order.status === "open") return "edit";
  if (order.status === "ready_for_payment") return "charge";
  return NEXT_ACTIONS[order.deliveryStatus] ?? "view";
}

const ACTION_BUTTONS = {
  charge: { label: "Cobrar", variant: "primary" },
  mark_ready: { label: "Lista", variant: "ink" },
  start_route: { label: "En camino", variant: "ink" },
  mark_delivered: { label: "Entregar", variant: "ink" },
  edit: { label: "Editar", variant: "secondary" },
  view: { label: "Ver", variant: "secondary" },
} as const satisfies Record<DeliveryOrderListAction, unknown>;

const STATUS_PILLS = {
  preparing: { label: "En cocina", tone: "warning" },
  ready: { label: "Lista", tone: "success" },
  out_for_delivery: { label: "En ruta", tone: "accent" },
  delivered: { label: "Entregada", tone: "neutral" },
  cancelled: { label: "Cancelada", tone: "danger" },
} as const satisfies Record<DeliveryStatus, unknown>;

// The fallbacks cover values that a newer device may have synced.
const actionButton = (action: DeliveryOrderListAction) => ACTION_BUTTONS[action] ?? ACTION_BUTTONS.view;
const statusPill = (status: DeliveryStatus) => STATUS_PILLS[status] ?? STATUS_PILLS.preparing;

export function deliveryActionLabel(action: DeliveryOrderListAction): string {
  return actionButton(action).label;
}

export function deliveryActionVariant(action: DeliveryOrderListAction) {
  return actionButton(action).variant;
}

export function deliveryStatusLabel(status: DeliveryStatus): string {
  return statusPill(status).label;
}

export function deliveryStatusTone(status: DeliveryStatus) {
  return statusPill(status).tone;
}
