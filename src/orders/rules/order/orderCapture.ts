import { canEnterDineInOrders } from "#src/identity/rules/sensitiveActions.ts";
import {
  isActiveLine,
  isOpenOrderStatus,
  type OrderLineStatus,
  type ServiceType,
} from "#src/store/rules/orderVocabulary.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import { awaitsNextProduct } from "../orderGuards.ts";
import type { OrderDetails, OrderRow } from "../orderRecords.ts";
import { canChargeOrderLines } from "../orderStatusRules.ts";
import { canChargeTakeoutOrder, canModifyTakeoutOrder } from "../pedidos/takeoutOrderRules.ts";

/** What the route says about the order to capture. */
export type CaptureParams = { tableId?: string; serviceType?: string };

/** Why no product may be added: the role only charges tables, or the order to go is closed. */
export type CaptureBlock = "charge_only" | "order_closed" | "order_cancelled";

export function isToGo(serviceType: string | undefined): serviceType is "takeout" | "delivery" {
  return serviceType === "takeout" || serviceType === "delivery";
}

export function resolveCaptureServiceType({ tableId, serviceType }: CaptureParams): ServiceType {
  if (isToGo(serviceType)) return serviceType;
  return tableId ? "table" : "takeout";
}

export function resolveCapturePermissions(
  params: CaptureParams,
  details: OrderDetails | null,
  role: UserRole | undefined,
): { block: CaptureBlock | null; canCharge: boolean } {
  const toGo = isToGo(params.serviceType) || isToGo(details?.order.service_type);
  const canCharge =
    details !== null &&
    canOpenChargeScreen(details, resolveCaptureServiceType(params)) &&
    (!toGo || canChargeTakeoutOrder(details.order.status));

  if (!toGo && role && !canEnterDineInOrders(role)) return { block: "charge_only", canCharge };
  return { block: toGo && details ? blockOfOrderToGo(details.order) : null, canCharge };
}

/**
 * Two devices at once can leave an open bill with a payment and no product. Only the charge screen annuls
 * that payment, and until then the bill blocks the day close.
 */
export function canOpenChargeScreen(
  { order, lines, payments }: OrderDetails,
  serviceType: ServiceType,
): boolean {
  if (lines.some(isActiveLine)) return canChargeOrderLines(lines, serviceType);
  return isOpenOrderStatus(order.status) && payments.some(({ status }) => status !== "cancelled");
}

function blockOfOrderToGo(order: OrderRow): CaptureBlock | null {
  if (canModifyTakeoutOrder(order.status) || awaitsNextProduct(order)) return null;
  return order.status === "cancelled" ? "order_cancelled" : "order_closed";
}

export function orderScreenTitle(params: CaptureParams, table: { number: string; seats: number } | null) {
  if (params.serviceType === "delivery") return "Delivery";
  if (params.serviceType === "takeout") return "Para llevar";
  return table ? `Mesa ${table.number} · ${table.seats} pers.` : "Orden";
}

/** A bill that a colleague charges stays on the screens that have it open. */
export function accountTitle({ status }: Pick<OrderRow, "status">): string {
  return status === "paid" ? "Cuenta pagada" : "Cuenta abierta";
}

export function activeLinesOf(details: OrderDetails | null) {
  return details?.lines.filter(isActiveLine) ?? [];
}

export function getOrderActionBarStatus(statuses: readonly OrderLineStatus[]): {
  label: string;
  tone: "success" | "warning";
} {
  const isCooked =
    statuses.length > 0 && statuses.every((status) => status === "served" || status === "ready");
  if (!isCooked) return { label: "En cocina", tone: "warning" };
  return { label: statuses.includes("ready") ? "Lista" : "Servida", tone: "success" };
}

export function unsentDraftMessage(count: number): string {
  const dishes = count === 1 ? "1 platillo" : `${count} platillos`;
  return `Hay ${dishes} sin enviar a cocina. ¿Salir sin enviar?`;
}
