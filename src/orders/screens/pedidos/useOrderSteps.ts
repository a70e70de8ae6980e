/*
 * Runs the one-step actions on the orders listed at the counter: serving a takeout order,
 * advancing a delivery and handing over a platform order. The first two go through a row action,
 * which shows the resulting notice and reloads the lists. A delivery that is ready takes two
 * calls: the first opens the driver picker, and the choice made there does the advance. The order
 * id that waits for a driver is the only state kept here.
 */
import { useState } from "react";
import { type ActionNotice, successNotice } from "#src/lib/actionNotice.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { askConfirmation, showAlert } from "#src/ui/overlays/dialogs.ts";
import { markPlatformOrderDelivered } from "../../data/kitchen/kitchenTickets.ts";
import type { DeliveryOrderSummary } from "../../rules/orderSummaries.ts";
import { deliveryAdvanceNotice } from "../../rules/pedidos/orderRowTexts.ts";
import { type ShowNotice, useRowAction } from "../service/useRowAction.ts";
import type { CounterOrders } from "./loadCounterOrders.ts";
import {
  advanceDeliveryOrderWithPublicStatus,
  markTakeoutOrderServedWithPublicStatus,
  type PublicStatusResult,
} from "./publicStatusSteps.ts";

export type OrderSteps = ReturnType<typeof useOrderSteps>;

/** Moves a listed order one step on. */
export function useOrderSteps(
  lists: CounterOrders | null | undefined,
  showNotice: ShowNotice,
  reload: () => Promise<void>,
) {
  const currentUserId = getCurrentLocalSession()?.userId ?? null;
  // Takeout and delivery each have their own row action, so a busy row of one kind does not mark
  // the other kind as busy.
  const takeout = useRowAction(showNotice, reload);
  const delivery = useRowAction(showNotice, reload);
  // The delivery that waits for a driver. The picker shows exactly while this is not null.
  const [awaitingDriverId, setAwaitingDriverId] = useState<string | null>(null);

  const serveTakeout = (orderId: string) =>
    takeout.run(orderId, "No se pudo marcar la orden como servida.", async () => {
      // Looked up inside the task, so an order missing from the lists becomes a failure notice
      // followed by a reload, not an unhandled rejection.
      const order = lists?.takeoutOrders.find(({ id }) => id === orderId);
      if (!order) throw new Error("La orden para llevar ya no esta disponible.");
      const result = await markTakeoutOrderServedWithPublicStatus({ db: await getLocalDatabase(), order });
      return stepNotice("Orden para llevar marcada como servida.", result);
    });

  const advance = (orderId: string, driverUserId: string | null) =>
    delivery.run(orderId, "No se pudo avanzar la entrega.", async () => {
      const order = lists?.deliveryOrders.find(({ id }) => id === orderId);
      if (!order) throw new Error("La entrega ya no esta disponible.");
      const db = await getLocalDatabase();
      // `order` carries the status that was listed, which the local step receives as
      // `shownStatus`.
      const result = await advanceDeliveryOrderWithPublicStatus({ db, order, driverUserId });
      return stepNotice(deliveryAdvanceNotice(result.deliveryStatus), result);
    });

  async function advanceDelivery({
    id,
    deliveryStatus,
    takenElsewhere,
  }: DeliveryOrderSummary): Promise<void> {
    // Declining leaves the order untouched: neither the picker nor the advance follows.
    if (takenElsewhere && !(await confirmDeliveredElsewhere())) return;
    // Nothing is written yet for a ready order. Closing the picker without a choice leaves it
    // ready.
    if (deliveryStatus === "ready") setAwaitingDriverId(id);
    else void advance(id, currentUserId);
  }

  function chooseDriver(driverUserId: string | null): void {
    setAwaitingDriverId(null);
    // Still the id from this render: the reset above only takes effect in the next one, so the
    // advance gets the right order.
    if (awaitingDriverId) void advance(awaitingDriverId, driverUserId);
  }

  // Works without a row action: a failure shows as an alert, success gives no notice, and no row
  // is marked busy. The lists reload either way.
  async function handOverPlatformOrder(orderId: string): Promise<void> {
    try {
      await markPlatformOrderDelivered(await getLocalDatabase(), orderId);
    } catch (error) {
      void showAlert("No se pudo marcar el pedido", errorMessage(error, "Inténtalo de nuevo."));
    }
    await reload();
  }

  return {
    isServing: takeout.isBusy,
    isAdvancing: delivery.isBusy,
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

/**
 * The step itself succeeded even when the customer was not told, so its text stays and the notice
 * only turns into a warning. With an error "timeout" the text becomes "Orden para llevar marcada
 * como servida. No se pudo notificar al cliente: timeout".
 */
function stepNotice(text: string, { publicStatusError }: PublicStatusResult): ActionNotice {
  if (!publicStatusError) return successNotice(text);
  return { text: `${text} No se pudo notificar al cliente: ${publicStatusError.message}`, tone: "warning" };
}
