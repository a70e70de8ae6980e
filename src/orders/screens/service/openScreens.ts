/*
 * Opens the order and charge screens by pushing their route, with everything the screen needs
 * passed as route parameters.
 */
import { router } from "#src/ui/navigation/router.ts";

/** With `configureItemId` the order screen opens that product's sheet. `guests` count only for a new order. */
export function openTableOrderScreen(
  table: { id: string; activeOrderId?: string },
  { configureItemId, guests }: { configureItemId?: string; guests?: number | null } = {},
): void {
  const orderId = table.activeOrderId;
  // Sent as text, and only when the table has no open order: 4 guests give "4" at a free table and
  // undefined at an occupied one. Zero and null are left out too.
  const newGuests = guests && !orderId ? String(guests) : undefined;
  router.push({
    pathname: "/order",
    params: { tableId: table.id, orderId, configureItemId, guests: newGuests },
  });
}

export function openToGoOrderScreen(
  serviceType: "takeout" | "delivery",
  params: { orderId?: string; customerId?: string },
): void {
  router.push({ pathname: "/order", params: { serviceType, ...params } });
}

export function openChargeScreen(orderId: string): void {
  router.push({ pathname: "/charge", params: { orderId } });
}
