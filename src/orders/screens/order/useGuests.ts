import { useState } from "react";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { updateOrderGuestCount } from "../../data/orderEdits.ts";
import { readGuestsParam } from "../../rules/order/guestCount.ts";
import { wasEmptied } from "../../rules/orderGuards.ts";
import { EDIT_GUESTS_TEXTS } from "./GuestCountPrompt.tsx";
import type { OrderLoad } from "./useOrderLoad.ts";

/** The order's guests. Until the first product opens the order, they wait here as `pending`. */
export function useGuests({ order, table, loadAll }: OrderLoad, guestsParam: string | undefined) {
  const [pending, setPending] = useState(() => readGuestsParam(guestsParam));
  const [asking, setAsking] = useState(false);
  const emptied = order && wasEmptied(order.order) ? order.order.guest_count : pending;
  if (emptied !== pending) setPending(emptied);
  const count = order?.order.guest_count ?? pending ?? table?.seats ?? 1;

  async function confirm(guests: number): Promise<void> {
    setAsking(false);
    if (!order) return setPending(guests);
    try {
      await updateOrderGuestCount(await getLocalDatabase(), order.order.id, guests);
      await loadAll();
    } catch {
      // The chip goes on showing the stored count.
    }
  }

  return {
    count,
    pending,
    ask: () => setAsking(true),
    prompt: {
      ...(order && EDIT_GUESTS_TEXTS),
      visible: asking,
      initial: count,
      onCancel: () => setAsking(false),
      onConfirm: confirm,
    },
  };
}
