import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { markOrderLineServed, markOrderServed, wereCorrected } from "../../../data/kitchen/serving.ts";
import { addMenuItemUnlessConfigurable } from "../../../data/lines/addMenuItem.ts";
import { updateOrderGuestCount, updateOrderLineQuantity } from "../../../data/orderEdits.ts";
import { describeBillMove } from "../../../data/tables/tableActionReads.ts";
import { summarizeQuickAccount } from "../../../rules/floor/quickAccount.ts";
import type { TableLayoutTable } from "../../../rules/floor/tableLayout.ts";
import { type Party, partyOf } from "../../../rules/order/party.ts";
import type { OrderLine, OrderRow } from "../../../rules/orderRecords.ts";
import { sendOrderWithWarnings } from "../../order/sendOrder.ts";
import { openChargeScreen, openTableOrderScreen } from "../../service/openScreens.ts";
import type { ShowNotice } from "../../service/useRowAction.ts";
import { useBillWrites } from "./useBillWrites.ts";
import { useFloorRefresh } from "./useFloorRefresh.ts";
import { useQuickMenu } from "./useQuickMenu.ts";
import { useTableOrder } from "./useTableOrder.ts";
import { useTableVisit } from "./useTableVisit.ts";

interface QuickAccountInput {
  table: TableLayoutTable | undefined;
  canEnter: boolean;
  showNotice: ShowNotice;
  onChanged(): void;
}

export type QuickAccount = ReturnType<typeof useQuickAccount>;

/** The selected table's bill, and what a waiter does with it without leaving the floor. */
export function useQuickAccount({ table, canEnter, showNotice, onChanged }: QuickAccountInput) {
  const { order, loading, reload } = useTableOrder(table?.id);
  const [visit, change, keepGuests] = useTableVisit(table, canEnter, order !== null);
  const { pendingGuests } = visit;
  const hasParty = order !== null || pendingGuests !== null;
  const menu = useQuickMenu({ hasTable: table !== undefined, menuOpen: visit.menuOpen });
  const writes = useBillWrites({ showNotice, reload, onRefused: catchUp });
  const floor = useFloorRefresh({
    onChanged,
    menuOpen: visit.menuOpen,
    isOccupied: table?.status === "occupied",
  });
  const run = (...write: Parameters<typeof writes.run>) =>
    writes.run(...write).then(() => {
      floor.afterChange();
      void noticeMove();
    });

  // The product may have been withdrawn since the menu opened, or the bill moved to another table.
  function catchUp(): void {
    void menu.markWithdrawn();
    onChanged();
  }

  /** True once a colleague has moved the bill: the taps still to come would be for whoever sits at this table next. */
  async function noticeMove(): Promise<boolean> {
    const move = order && (await findBillMove(order.order));
    if (!move) return false;
    change({ menuOpen: false });
    void showAlert("Cuenta en otra mesa", move);
    return true;
  }

  /** The order screen finds the table's open order by itself when the panel knows of none. */
  function openFull(configureItemId?: string): void {
    if (!table) return;
    // Back from the bill, a notice that asked for something there would ask again.
    showNotice(null);
    change({ menuOpen: false });
    openTableOrderScreen(
      { id: table.id, activeOrderId: order?.order.id },
      { configureItemId, guests: pendingGuests },
    );
  }

  /** Once the party has paid, an open menu would cover the floor and seat the next one unasked. */
  function openCharge(orderId: string): void {
    change({ menuOpen: false });
    openChargeScreen(orderId);
  }

  /** Marks nothing busy: every tap counts, and drawing that would only delay the bill. */
  const addItem = useStableCallback(async (menuItemId: string) => {
    await writes.apply("No se pudo agregar el producto.", async (db) => {
      if (!table) return;
      if (await noticeMove()) throw new Error("El producto no se agregó.");
      const party: Party = order ? partyOf(order.order) : { guestCount: pendingGuests };
      const outcome = await addMenuItemUnlessConfigurable(db, {
        tableId: table.id,
        shownOrderId: order?.order.id,
        menuItemId,
        serviceType: "table",
        openedByUserId: party.openedByUserId ?? getCurrentLocalSession()?.userId,
        guestCount: party.guestCount ?? undefined,
      });
      if ("profile" in outcome) openFull(menuItemId);
    });
    floor.afterProduct();
  });

  function confirmGuests(guests: number): void {
    change({ guestPrompt: null, pendingGuests: order ? null : guests });
    // A colleague may have seated the table while they were counted.
    if (!order) return void reload().then(floor.afterChange);
    void run("guests", "No se pudieron guardar los comensales.", (db) =>
      updateOrderGuestCount(db, order.order.id, guests),
    );
  }

  async function changeQty(lineId: string, quantity: number): Promise<void> {
    await run(lineId, "No se pudo actualizar la cantidad.", (db) =>
      updateOrderLineQuantity(db, lineId, quantity),
    );
    // Without its only product the order is gone, but not its party.
    if (quantity < 1 && order) keepGuests(order.order);
  }

  return {
    ...visit,
    ...summarizeQuickAccount(table, order, pendingGuests),
    order,
    catalog: menu.catalog,
    loading,
    hasParty,
    isBusy: writes.busy.has,
    reload,
    closeMenu: () => change({ menuOpen: false }),
    /** A table that stayed selected after its party paid is still to be asked for the next one's guests. */
    openMenu: () => change({ menuOpen: true, ...(!hasParty && { guestPrompt: "seating" }) }),
    setActiveCat: (activeCat: string) => change({ activeCat }),
    guestPromptOpen: visit.guestPrompt === "correction" || (visit.guestPrompt === "seating" && !loading),
    editGuests: () => change({ guestPrompt: "correction" }),
    closeGuestPrompt: () => change({ guestPrompt: null }),
    /** For a table that has stayed selected while its party may have paid, moved or sat down. */
    async visitAgain(): Promise<void> {
      await reload();
      if (canEnter) change({ guestPrompt: "seating" });
    },
    openFull,
    openCharge,
    addItem,
    confirmGuests,
    changeQty,
    serveLine: (line: OrderLine) =>
      run(line.id, "No se pudo marcar el producto como servido.", async (db) => {
        if (await wereCorrected(db, [line]))
          throw new Error("El producto cambió. Revísalo antes de servirlo.");
        await markOrderLineServed(db, line.id);
      }),
    serve: () =>
      order &&
      run("serve", "No se pudo marcar la orden como servida.", (db) =>
        markOrderServed(db, order.order.id, order.lines),
      ),
    send: () =>
      order &&
      run("send", "No se pudo enviar a cocina.", (db) => sendOrderWithWarnings(db, order, writes.busy.any)),
  };
}

/** A bill whose only product was taken off is gone, and has moved nowhere. */
async function findBillMove(shown: OrderRow): Promise<string | undefined> {
  return describeBillMove(await getLocalDatabase(), shown).catch(() => undefined);
}
