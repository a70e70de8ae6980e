/*
 * Decides which kinds of new order a role may start, and where each one leads. The button's
 * visibility follows from the same filtered list, so it cannot show without an option behind it.
 * Dine-in leads to the table plan, while takeout and delivery lead to the orders tab with
 * parameters that ask for their sheet.
 */
import { canRoleAccessTab } from "#src/identity/rules/roleAccess.ts";
import { canEnterDineInOrders, canEnterOrders } from "#src/identity/rules/sensitiveActions.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import { getTabRoute } from "#src/store/rules/screenPaths.ts";
import type { IconName } from "#src/ui/display/Icon.tsx";
import type { Href } from "#src/ui/navigation/routes.ts";
import { createDeliverySheetRouteParams } from "../../rules/pedidos/deliveryOrderRules.ts";
import { createTakeoutSheetRouteParams } from "../../rules/pedidos/takeoutOrderRules.ts";

export interface NewOrderOption {
  action: "dine-in" | "takeout" | "delivery";
  title: string;
  description: string;
  icon: IconName;
}

const NEW_ORDER_OPTIONS: readonly NewOrderOption[] = [
  { action: "dine-in", title: "En mesa", description: "Elige la mesa en el plano", icon: "tables" },
  { action: "takeout", title: "Para llevar", description: "Captura directa al mostrador", icon: "bag" },
  { action: "delivery", title: "Delivery", description: "Cliente, dirección y reparto", icon: "truck" },
];

export function getNewOrderOptionsForRole(role: UserRole): NewOrderOption[] {
  // Both checks are needed: the right to enter the order, and access to the tab that the option
  // leads to.
  const atTable = canEnterDineInOrders(role) && canRoleAccessTab(role, "tables");
  // One answer covers takeout and delivery, so a role gets both or neither.
  const toGo = canEnterOrders(role) && canRoleAccessTab(role, "pedidos");
  return NEW_ORDER_OPTIONS.filter(({ action }) => (action === "dine-in" ? atTable : toGo));
}

export function isNewOrderButtonVisibleForRole(role: UserRole): boolean {
  return getNewOrderOptionsForRole(role).length > 0;
}

export function routeForNewOrder(action: NewOrderOption["action"]): Href {
  // No parameters here: the table still has to be picked on the plan.
  if (action === "dine-in") return getTabRoute("tables");
  const params = action === "takeout" ? createTakeoutSheetRouteParams() : createDeliverySheetRouteParams();
  return { pathname: getTabRoute("pedidos"), params };
}
