/*
 * Decides which guest count to show and where a new one is kept: in the database for an open
 * order, in local state before there is one.
 */
import { useState } from "react";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { isOpenOrderStatus } from "#src/store/rules/orderVocabulary.ts";
import { updateOrderGuestCount } from "../../data/orderEdits.ts";
import { readGuestsParam } from "../../rules/order/guestCount.ts";
import { type Party, partyOf } from "../../rules/order/party.ts";
import { EDIT_GUESTS_TEXTS } from "./GuestCountPrompt.tsx";
import type { OrderLoad } from "./useOrderLoad.ts";

/** The order's guests. Until the next product opens an order, they wait here as the `party`. */
export function useGuests({ order, table, loadAll }: OrderLoad, guestsParam: string | undefined) {
  const [party, setParty] = useState<Party & { lastOrderId?: string }>(() => ({
    guestCount: readGuestsParam(guestsParam),
  }));
  const [asking, setAsking] = useState(false);
  const open = order && isOpenOrderStatus(order.order.status) ? order.order : null;
  // Runs during rendering, once for each closed order: remembering its id stops the state update
  // from repeating endlessly, and its party carries over to the next order.
  if (order && !open && order.order.id !== party.lastOrderId) {
    setParty({ ...partyOf(order.order), lastOrderId: order.order.id });
  }
  // The first known value wins: without an open order or a party count, a table with 4 seats gives
  // 4, and no table gives 1.
  const count = open?.guest_count ?? party.guestCount ?? table?.seats ?? 1;

  async function confirm(guests: number): Promise<void> {
    setAsking(false);
    // Without an open order there is no row to update, so the count waits in the party.
    if (!open) return setParty({ ...party, guestCount: guests });
    try {
      await updateOrderGuestCount(await getLocalDatabase(), open.id, guests);
      await loadAll();
    } catch {
      // The chip goes on showing the stored count.
    }
  }

  return {
    count,
    party,
    ask: () => setAsking(true),
    prompt: {
      ...(open && EDIT_GUESTS_TEXTS),
      visible: asking,
      initial: count,
      onCancel: () => setAsking(false),
      onConfirm: confirm,
    },
  };
}
