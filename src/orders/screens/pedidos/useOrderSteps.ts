import { useState } from "react";
import { updateCustomerOrderStatus } from "#src/customers/api/customerOrdersClient.ts";
import { advanceDeliveryOrder } from "#src/customers/data/deliveryOrders.ts";
import type { PublicOrderStatus } from "#src/customers/rules/publicOrders.ts";
import { successNotice } from "#src/lib/actionNotice.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { askConfirmation, showAlert } from "#src/ui/overlays/dialogs.ts";
import { markPlatformOrderDelivered } from "../../data/kitchen/kitchenTickets.ts";
import { markTakeoutOrderServed } from "../../data/kitchen/serving.ts";
import type { DeliveryOrderSummary } from "../../rules/orderSummaries.ts";
import { deliveryAdvanceNotice } from "../../rules/pedidos/orderRowTexts.ts";
import { type ShowNotice, useRowAction } from "../service/useRowAction.ts";
import type { CounterOrders } from "./loadCounterOrders.ts";

export type OrderSteps = ReturnType<typeof useOrderSteps>;

/** Moves a listed order one step on. */
export function useOrderSteps(
  lists: CounterOrders | null | undefined,
  showNotice: ShowNotice,
  reload: () => Promise<void>,
) {
  const currentUserId = getCurrentLocalSession()?.userId ?? null;
  const takeout = useRowAction(showNotice, reload);
  const delivery = useRowAction(showNotice, reload);
  const [awaitingDriverId, setAwaitingDriverId] = useState<string | null>(null);

  /** The staff's step is done once it is done here: only a failure to tell the customer is reported, afterwards. */
  function tellCustomer(publicOrderId: string | null, status: PublicOrderStatus, done: string): void {
    if (!publicOrderId) return;
    updateCustomerOrderStatus(publicOrderId, status).catch((error) => {
      const reason = errorMessage(error, "Inténtalo de nuevo.");
      showNotice({ text: `${done} No se pudo notificar al cliente: ${reason}`, tone: "warning" });
    });
  }

  const serveTakeout = (orderId: string) =>
    takeout.run(orderId, "No se pudo marcar la orden como servida.", async () => {
      const order = lists?.takeoutOrders.find(({ id }) => id === orderId);
      if (!order) throw new Error("La orden para llevar ya no esta disponible.");
      await markTakeoutOrderServed(await getLocalDatabase(), orderId);
      const done = "Orden para llevar marcada como servida.";
      tellCustomer(order.publicOrderId, "ready", done);
      return successNotice(done);
    });

  const advance = (orderId: string, driverUserId: string | null) =>
    delivery.run(orderId, "No se pudo avanzar la entrega.", async () => {
      const order = lists?.deliveryOrders.find(({ id }) => id === orderId);
      if (!order) throw new Error("La entrega ya no esta disponible.");
      const step = { driverUserId, shownStatus: order.deliveryStatus };
      const status = await advanceDeliveryOrder(await getLocalDatabase(), orderId, step);
      const done = deliveryAdvanceNotice(status);
      tellCustomer(order.publicOrderId, status, done);
      return successNotice(done);
    });

  async function advanceDelivery({
    id,
    deliveryStatus,
    takenElsewhere,
  }: DeliveryOrderSummary): Promise<void> {
    if (takenElsewhere && !(await confirmDeliveredElsewhere())) return;
    if (deliveryStatus === "ready") setAwaitingDriverId(id);
    else void advance(id, currentUserId);
  }

  function chooseDriver(driverUserId: string | null): void {
    setAwaitingDriverId(null);
    if (awaitingDriverId) void advance(awaitingDriverId, driverUserId);
  }

  async function handOverPlatformOrder(orderId: string): Promise<void> {
    try {
      await markPlatformOrderDelivered(await getLocalDatabase(), orderId);
    } catch (error) {
      void showAlert("No se pudo marcar el pedido", errorMessage(error, "Inténtalo de nuevo."));
    }
    await reload();
  }

  return {
    servingId: takeout.busyId,
    advancingId: delivery.busyId,
    serveTakeout,
    advanceDelivery,
    handOverPlatformOrder,
    driverPicker: {
      visible: awaitingDriverId !== null,
      options: lists?.driverOptions ?? [],
      currentUserId,
      onSelect: chooseDriver,
      onClose: () => setAwaitingDriverId(null),
    },
  };
}

/** Its one step skips the kitchen and the road, where it may well still be. */
function confirmDeliveredElsewhere(): Promise<boolean> {
  return askConfirmation({
    title: "Marcar como entregada",
    message:
      "Esta entrega se tomó en otro equipo. ¿El cliente ya la recibió? Saldrá de cocina y quedará por cobrar.",
    cancelLabel: "Todavía no",
    confirmLabel: "Sí, entregada",
  });
}
