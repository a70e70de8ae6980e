/*
 * Guards the list of closed bills behind a PIN and pages through it. The view moves from locked to
 * loading to ready, and a later failed reload turns it to error. Entering, refreshing and loading
 * more each have their own action, so their busy states don't mix.
 */
import { useCallback, useState } from "react";
import { requirePinnedLocalAuthorization } from "#src/identity/data/localAuthorization.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { loadClosedTableOrderSummaries } from "#src/orders/data/lists/closedOrders.ts";
import type { ClosedTableOrderSummary } from "#src/orders/rules/orderSummaries.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { useFocusEffect } from "#src/ui/navigation/screenHooks.ts";

type RecoveryView =
  | { status: "locked" | "loading" }
  | { status: "error"; error: string }
  | { status: "ready"; pages: ClosedTableOrderSummary[][]; authorizerName: string };

const ORDERS_OF_A_PAGE = 60;

export type OrderRecovery = ReturnType<typeof useOrderRecovery>;

/** The PIN is asked of everybody, once a visit. It opens the list only: each action asks for its own. */
export function useOrderRecovery() {
  const [view, setView] = useState<RecoveryView>({ status: "locked" });
  const [pin, setPin] = useState("");
  const entering = useAction();
  const refreshing = useAction();
  const loadingMore = useAction();

  // Reads every page from the start and replaces them together, so the pages on show come from the
  // same round of reads. A pageCount of 2 reads offsets 0 and 60.
  async function showOrders(authorizerName: string, pageCount = 1): Promise<void> {
    const db = await getLocalDatabase();
    const pages = await Promise.all(
      Array.from({ length: pageCount }, (_, page) =>
        loadClosedTableOrderSummaries(db, { limit: ORDERS_OF_A_PAGE, offset: page * ORDERS_OF_A_PAGE }),
      ),
    );
    setView({ status: "ready", pages, authorizerName });
  }

  async function unlock(): Promise<void> {
    const request = { action: "order.reopen", authorizationPin: pin } as const;
    const authorizer = await requirePinnedLocalAuthorization(await getLocalDatabase(), request);
    // Cleared only once the PIN was accepted; a refused one throws on the line before and stays in
    // the field.
    setPin("");
    setView({ status: "loading" });
    // A failed first read locks the view again and passes the error on, so it surfaces as the
    // entry's error beside the PIN field.
    await showOrders(authorizer.displayName).catch((error: unknown) => {
      setView({ status: "locked" });
      throw error;
    });
  }

  async function reload(morePages = 0): Promise<void> {
    // Also covers a focus before the PIN was given: nothing is read while locked.
    if (view.status !== "ready") return;
    await showOrders(view.authorizerName, view.pages.length + morePages).catch((error: unknown) =>
      setView({ status: "error", error: errorMessage(error, "No se pudieron cargar cuentas cerradas.") }),
    );
  }

  // A bill that was opened from here comes back changed.
  const reloadLatest = useStableCallback(() => reload());
  // The void makes the effect return nothing instead of a promise.
  useFocusEffect(useCallback(() => void reloadLatest(), [reloadLatest]));

  // A full last page of 60 suggests that more follow. With exactly 60 bills, one more load brings
  // an empty page, and hasMore then turns false.
  return {
    view,
    pin,
    setPin,
    pinError: entering.error,
    authorizing: entering.busy,
    authorize: () => entering.run(unlock, { fallbackError: "No se pudo autorizar la consulta." }),
    refreshing: refreshing.busy,
    refresh: () => refreshing.run(() => reload()),
    hasMore: view.status === "ready" && (view.pages.at(-1)?.length ?? 0) >= ORDERS_OF_A_PAGE,
    loadingMore: loadingMore.busy,
    // Asks for one page beyond those shown, so with one page loaded it reads two.
    showMore: () => loadingMore.run(() => reload(1)),
  };
}
