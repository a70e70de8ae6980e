/*
 * Turns a press on a product into an order line, directly or by way of its configuration. A
 * profile returned by the first attempt means that choices are needed, and it is held in state
 * until addConfigured completes it or it is dismissed. Both paths run under a busy key and reload
 * the order after adding. A failed press goes to the load's fail, while a failed configured add is
 * thrown back to its caller.
 */
import { useEffect, useRef, useState } from "react";
import { loadProductProfile } from "#src/catalog/data/productProfiles.ts";
import type { ProductProfile } from "#src/catalog/rules/profiles/productProfile.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession, requireCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { useRouteParams } from "#src/ui/navigation/screenHooks.ts";
import type { ProductToAdd } from "../../../data/currentOrder.ts";
import type { ItemChoices } from "../../../rules/order/itemPicks.ts";
import { resolveCaptureServiceType } from "../../../rules/order/orderCapture.ts";
import type { Party } from "../../../rules/order/party.ts";
import type { BusyKeys } from "../useBusyKeys.ts";
import type { OrderLoad } from "../useOrderLoad.ts";

export const ADD_FAILED = "No se pudo agregar el producto.";

/** A pressed product goes into the order at once, or, when it has choices, through its sheet. */
export function useProductPress(
  { state, current, reloadOrder, fail }: OrderLoad,
  busy: BusyKeys,
  { allowed, party }: { allowed: boolean; party: Party },
) {
  const params = useRouteParams();
  const [configuring, setConfiguring] = useState<ProductProfile | null>(null);

  // Built at the moment of adding, so it takes the opener and guests the party has by then. The
  // session is required only when the party names no opener.
  const productOf = (menuItemId: string): ProductToAdd => ({
    menuItemId,
    serviceType: resolveCaptureServiceType(params),
    customerId: params.customerId,
    openedByUserId: party.openedByUserId ?? requireCurrentLocalSession().userId,
    guestCount: party.guestCount ?? undefined,
  });

  const press = useStableCallback(async ({ id }: { id: string }) => {
    if (!allowed || !getCurrentLocalSession()) return;
    await busy.during(id, async () => {
      try {
        const profile = await current.addUnlessConfigurable(await getLocalDatabase(), productOf(id));
        if (profile) setConfiguring(profile);
        else await reloadOrder();
      } catch (error) {
        fail(error, ADD_FAILED);
      }
    });
  });

  /** A refusal rejects, for the sheet to show, which then offers what is still on sale. */
  function addConfigured(profile: ProductProfile, choices: ItemChoices, notes: string): Promise<void> {
    return busy.during(`config:${profile.item.id}`, async () => {
      const db = await getLocalDatabase();
      try {
        await current.add(db, { ...productOf(profile.item.id), ...choices, notes });
      } catch (refusal) {
        const onSale = await loadProductProfile(db, profile.item.id);
        // Compared by identity: if the sheet was closed or another product opened during the add,
        // that state stays. If no profile can be found any more, the old one is kept.
        setConfiguring((open) => (open === profile ? (onSale ?? open) : open));
        throw refusal;
      }
      await reloadOrder();
      // The same comparison closes only the sheet this add came from, not one opened since.
      setConfiguring((open) => (open === profile ? null : open));
    });
  }

  // The tables tab hands over a product that it cannot configure itself.
  const handedOver = useRef(false);
  useEffect(() => {
    // The effect runs again whenever the load's state changes, as after a reload, so the ref keeps
    // the product from being added a second time.
    if (handedOver.current || state.status !== "ready" || !params.configureItemId) return;
    // Set before the lookup, so a product that is not in the catalog is given up and not tried
    // again later.
    handedOver.current = true;
    const item = state.catalog.items.find(({ id }) => id === params.configureItemId);
    if (item) void press(item);
  }, [state, params.configureItemId, press]);

  return { press, configuring, addConfigured, stopConfiguring: () => setConfiguring(null) };
}
