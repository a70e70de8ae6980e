import { isOpenOrderStatus, type OrderStatus } from "#src/store/rules/orderVocabulary.ts";
import { normalizeSheetIntent, type RouteParamValue } from "./sheetIntent.ts";

export type TakeoutOrderListAction = "edit" | "mark_served" | "charge" | "view";

export const TAKEOUT_SHEET_INTENT_PARAM = "takeoutIntent";

export function createTakeoutSheetRouteParams(now = Date.now()): { takeoutIntent: string } {
  return { [TAKEOUT_SHEET_INTENT_PARAM]: String(now) };
}

export function normalizeTakeoutSheetIntent(value: RouteParamValue): string | null {
  return normalizeSheetIntent(value);
}

/**
 * Entering takeout always starts from the list of open orders.
 * @public
 */
export function getTakeoutEntryAction(_context?: unknown): "show_open_orders" {
  return "show_open_orders";
}

export function canChargeTakeoutOrder(status: OrderStatus): boolean {
  return isOpenOrderStatus(status);
}

export function canModifyTakeoutOrder(status: OrderStatus): boolean {
  return isOpenOrderStatus(status);
}

/**
 * Only while the kitchen has not seen the order.
 * @public
 */
export function canDeleteTakeoutOrder(status: OrderStatus): boolean {
  return status === "open";
}

const LIST_ACTIONS: Partial<Record<OrderStatus, TakeoutOrderListAction>> = {
  open: "edit",
  sent: "mark_served",
  ready_for_payment: "charge",
};

/** The one action that the orders list offers for a takeout order. */
export function getTakeoutOrderListAction(status: OrderStatus): TakeoutOrderListAction {
  return LIST_ACTIONS[status] ?? "view";
}
