/*
 * Gathers the whole state of the order screen into one model: the loaded order, running work, the
 * notice, guests, menu, sending, serving and the account. The load and the busy keys are made
 * first and handed to the hooks that act on the order, so that these work on the same order and
 * share one record of what is running. The permissions worked out from the route, the order and
 * the session's role decide whether products may be pressed, and they also shape the layout.
 */
import { useEffect } from "react";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useNotice } from "#src/ui/hooks/useNotice.ts";
import { PLATFORM } from "#src/ui/layout/insets.ts";
import { useBottomSafeSpacing, useWindowSize } from "#src/ui/layout/viewport.ts";
import { useRouteParams } from "#src/ui/navigation/screenHooks.ts";
import { activeLinesOf, resolveCapturePermissions } from "../../rules/order/orderCapture.ts";
import { tableActionSuccessMessage } from "../../rules/order/tableActionCopy.ts";
import { useOrderAccount } from "./account/useOrderAccount.ts";
import { useMenuFilter } from "./menu/useMenuFilter.ts";
import { useProductPress } from "./menu/useProductPress.ts";
import { resolveOrderContentWidths, resolveOrderScreenLayout } from "./orderScreenLayout.ts";
import { useBusyKeys } from "./useBusyKeys.ts";
import { useGuests } from "./useGuests.ts";
import { useOrderLoad } from "./useOrderLoad.ts";
import { useSendToKitchen } from "./useSendToKitchen.ts";
import { useServeAll } from "./useServeAll.ts";

const NOTICE_MS = 6000;

export type OrderScreenModel = ReturnType<typeof useOrderScreen>;

export function useOrderScreen() {
  const params = useRouteParams();
  const load = useOrderLoad(params);
  const busy = useBusyKeys();
  // A null `block` means that products may be added; the product presses and the layout below both
  // read it so. The loaded order is an input, so the answer can change once the load ends.
  const { block, canCharge } = resolveCapturePermissions(params, load.order, getCurrentLocalSession()?.role);

  const [notice, showNotice] = useNotice(NOTICE_MS, params.notice);
  // Runs again when the route brings another notice to a screen that is already mounted; a missing
  // one is passed on as the empty string.
  useEffect(() => showNotice(params.notice ?? ""), [params.notice, showNotice]);
  // Holds the loaded table's number only when the route names a different table. A route with
  // `table_1` and a loaded `table_2` numbered 5 give 5, while no route table or no loaded table
  // gives a falsy value and no message. The effect depends on this value, so a reload with the
  // same number does not announce the move again.
  const movedTo = params.tableId && params.tableId !== load.table?.id && load.table?.number;
  useEffect(() => {
    if (movedTo) showNotice(tableActionSuccessMessage("move", movedTo));
  }, [movedTo, showNotice]);

  const guests = useGuests(load, params.guests);
  const filter = useMenuFilter(load.state.status === "ready" ? load.state.catalog : null);
  const products = useProductPress(load, busy, { allowed: block === null, party: guests.party });
  const kitchen = useSendToKitchen(load, busy);
  const serving = useServeAll(load, busy);
  const account = useOrderAccount(load, busy);
  const hasActionBar = canCharge || activeLinesOf(load.order).length > 0;
  // This condition is wider than the model's `hasActionBar`: with no active lines, no right to
  // charge and a null `block`, the flag is false but the room is kept.
  const layout = useOrderScreenLayout(hasActionBar || block === null);

  return {
    params,
    load,
    busy,
    block,
    canCharge,
    notice,
    showNotice,
    guests,
    filter,
    products,
    kitchen,
    serving,
    account,
    hasActionBar,
    layout,
  };
}

/** The bar has its place before the first product brings it, or it would come up under the finger. */
function useOrderScreenLayout(hasActionBar: boolean) {
  const widths = resolveOrderContentWidths(useWindowSize().width);
  const safeAreaBottom = useBottomSafeSpacing().systemBottom;
  const layout = resolveOrderScreenLayout({ ...widths, platform: PLATFORM, safeAreaBottom, hasActionBar });
  return { ...layout, contentWidth: widths.screenWidth };
}
