/*
 * Sends an order under the `send` busy key, and reads that same key to ignore repeated presses and
 * to switch off the back guard. The send goes through `current.afterAdditions` and is followed by
 * a reload, while errors from either go to `fail`. The unsent count comes from the loaded lines,
 * so the guard follows each reload.
 */
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { useBackGuard } from "#src/ui/navigation/screenHooks.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { countDraftUnits } from "../../rules/lineUnits.ts";
import { unsentDraftMessage } from "../../rules/order/orderCapture.ts";
import { sendOrderWithWarnings } from "./sendOrder.ts";
import type { BusyKeys } from "./useBusyKeys.ts";
import type { OrderLoad } from "./useOrderLoad.ts";

/** Sends the unsent lines, and asks before the waiter walks away from them. */
export function useSendToKitchen({ order, current, loadAll, fail }: OrderLoad, busy: BusyKeys) {
  const sending = busy.has("send");
  const unsent = countDraftUnits(order?.lines ?? []);

  const send = useStableCallback(async () => {
    // A press before the order is loaded, or during a running send, does nothing.
    if (!order || sending) return;
    await busy.during("send", async () => {
      try {
        const db = await getLocalDatabase();
        await current.afterAdditions(() => sendOrderWithWarnings(db, order, busy.any));
        // Stays inside the `send` key, so the reload counts as part of the send.
        await loadAll();
      } catch (error) {
        fail(error, "No se pudo enviar a cocina.");
      }
    });
  });

  // Only the destructive choice calls `leave`. Sending from the dialog keeps the waiter on the
  // screen.
  useBackGuard(unsent > 0 && !sending, (leave) => {
    void showAlert("Platillos sin enviar", unsentDraftMessage(unsent), [
      { text: "Quedarme", style: "cancel" },
      { text: "Salir sin enviar", style: "destructive", onPress: leave },
      { text: "Enviar a cocina", onPress: send },
    ]);
  });

  return { send, sending };
}
