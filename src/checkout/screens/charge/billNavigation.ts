import type { OrderRow } from "#src/orders/rules/orderRecords.ts";
import { goBackOr, router } from "#src/ui/navigation/router.ts";

/** Back to where the bill was opened from, or else to the list that it belongs to. */
export function leaveBill(order: OrderRow | undefined): void {
  const isListed = order?.service_type === "delivery" || order?.service_type === "takeout";
  goBackOr(router, isListed ? "/(tabs)/pedidos" : "/(tabs)/tables");
}
