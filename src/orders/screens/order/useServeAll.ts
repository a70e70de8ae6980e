import { errorMessage } from "#src/lib/errorMessage.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { markOrderServed } from "../../data/kitchen/serving.ts";
import type { BusyKeys } from "./useBusyKeys.ts";
import type { OrderLoad } from "./useOrderLoad.ts";

/** A table is charged only for what it was served, and the floor's panel is not always there to serve it. */
export function useServeAll({ order, current, reloadOrder }: OrderLoad, busy: BusyKeys) {
  async function serveAll(): Promise<void> {
    if (!order) return;
    await busy.during("serve", async () => {
      try {
        const db = await getLocalDatabase();
        await current.afterAdditions(() => markOrderServed(db, order.order.id, order.lines));
      } catch (error) {
        void showAlert("No se pudo servir", errorMessage(error, "Inténtalo de nuevo."));
      }
      await reloadOrder();
    });
  }

  return { serveAll, busy: busy.has("serve") };
}
