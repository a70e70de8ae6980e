/*
 * Joins what the orders tab needs: the local order lists, the pending online orders, the notice
 * they share, and the hooks for order steps and the two new-order sheets. Local lists and online
 * orders keep separate loading states and errors, so one can fail while the other stays usable.
 * Accepting or rejecting an online order first drops it from the pending list, then reloads both
 * sides.
 */
import type { PublicCustomerOrder } from "#src/customers/rules/publicOrders.ts";
import {
  acceptOnlineOrder,
  rejectOnlineOrder,
} from "#src/customers/screens/onlineOrders/decideOnlineOrder.ts";
import { usePendingOnlineOrders } from "#src/customers/screens/onlineOrders/usePendingOnlineOrders.ts";
import { type ActionNotice, successNotice } from "#src/lib/actionNotice.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { useVisitNotice } from "#src/ui/navigation/screenHooks.ts";
import { useRowAction } from "../service/useRowAction.ts";
import { loadCounterOrders } from "./loadCounterOrders.ts";
import { useNewDelivery } from "./useNewDelivery.ts";
import { useNewTakeout } from "./useNewTakeout.ts";
import { useOrderSteps } from "./useOrderSteps.ts";

/**
 * Interval at which the local lists load again by themselves.
 */
const RELOAD_MS = 30_000;

export type OrdersTab = ReturnType<typeof useOrdersTab>;

/** The local lists and the online orders load apart, so the counter never waits for the server. */
export function useOrdersTab() {
  const [notice, showNotice] = useVisitNotice<ActionNotice | null>(null);
  const local = useLoad(loadCounterOrders, [], {
    everyMs: RELOAD_MS,
    fallbackError: "No se pudieron cargar los pedidos.",
  });
  const online = usePendingOnlineOrders(true, []);

  // The online reload is started but not awaited, so a step on a local order ends as soon as the
  // local lists are back.
  function reload(): Promise<void> {
    void online.reload();
    return local.reload();
  }

  // Unlike `reload`, this waits for both sides before an answered row is done.
  const answer = useRowAction(showNotice, () => Promise.all([local.reload(), online.reload()]));

  /** Should the reload fail, the list stays as it is. */
  const dropAnswered = (orderId: string) =>
    online.update((pending) => pending.filter(({ id }) => id !== orderId));

  const onAccept = (order: PublicCustomerOrder) =>
    answer.run(order.id, "No se pudo aceptar el pedido externo.", async () => {
      const { orderId } = await acceptOnlineOrder(order);
      // Reached only after the acceptance has resolved, so a failed one keeps its row.
      dropAnswered(order.id);
      // Taken from the id of the order that the acceptance created, not from the online order's
      // own id: one that ends in "9f3a" is shown as 9F3A.
      const number = orderId.slice(-4).toUpperCase();
      return successNotice(`Pedido externo aceptado en orden ${number}. Ábrelo y presiona Enviar a cocina.`);
    });

  const onReject = (orderId: string) =>
    answer.run(orderId, "No se pudo rechazar el pedido externo.", async () => {
      await rejectOnlineOrder(orderId);
      dropAnswered(orderId);
      return successNotice("Pedido externo rechazado.");
    });

  return {
    local,
    notice,
    showNotice,
    refresh: () => Promise.all([local.refresh(), online.refresh()]),
    refreshing: local.refreshing || online.refreshing,
    onlineOrders: {
      orders: online.data ?? null,
      error: online.error,
      busyOrderId: answer.busyId,
      onAccept,
      onReject,
    },
    steps: useOrderSteps(local.data, showNotice, reload),
    newTakeout: useNewTakeout(local.data?.takeoutCustomers ?? []),
    newDelivery: useNewDelivery(reload),
  };
}
