/*
 * Drives the home screen from one local load and two followers that need the server. When the
 * local data arrives, one follower pushes pending changes and reads the sync status again, while
 * the other fetches the pending online orders. Both key their work on the identity of the loaded
 * record, so each new load starts them over. Answering an online order shares the load's reload
 * function, which ties the order list back to the local figures.
 */
import { useEffect, useState } from "react";
import type { PublicCustomerOrder } from "#src/customers/rules/publicOrders.ts";
import {
  acceptOnlineOrder,
  rejectOnlineOrder,
} from "#src/customers/screens/onlineOrders/decideOnlineOrder.ts";
import { usePendingOnlineOrders } from "#src/customers/screens/onlineOrders/usePendingOnlineOrders.ts";
import { type ActionNotice, successNotice } from "#src/lib/actionNotice.ts";
import { useRowAction } from "#src/orders/screens/service/useRowAction.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { loadLocalSyncStatus } from "#src/sync/data/outbox/syncStatus.ts";
import { syncLocalChangesWithBackend } from "#src/sync/data/syncRun.ts";
import { subscribeToSyncChanges } from "#src/sync/data/syncStall.ts";
import type { LocalSyncStatus } from "#src/sync/rules/status/localSyncStatus.ts";
import { type Load, useLoad } from "#src/ui/hooks/useLoad.ts";
import { useVisitNotice } from "#src/ui/navigation/screenHooks.ts";
import { EMPTY_HOME, type HomeData, loadHomeData } from "./homeData.ts";

const ACCEPTANCE = {
  done: "Pedido online aceptado. Ábrelo en Pedidos y presiona Enviar a cocina.",
  failed: "No se pudo aceptar el pedido.",
};
const REJECTION = { done: "Pedido online rechazado.", failed: "No se pudo rechazar el pedido." };

/** What needs the server follows each local load, so that a dead connection never holds back the figures. */
export function useHome({ showsOnlineOrders }: { showsOnlineOrders: boolean }) {
  const home = useLoad(loadHomeData, [], { fallbackError: "No se pudo cargar el inicio." });
  const latestSyncStatus = useLatestSyncStatus(home.data);
  const { notice, dismissNotice, ...onlineOrders } = useOnlineOrders(home, showsOnlineOrders);

  // Before the first load the empty record fills in, so callers can read each field without a
  // check. The later sync status must come after the spread, or the one read with the load would
  // overwrite it.
  const data = home.data ?? EMPTY_HOME;
  return {
    ...data,
    syncStatus: latestSyncStatus ?? data.syncStatus,
    error: home.state.status === "error" ? home.state.error : null,
    notice,
    dismissNotice,
    onlineOrders,
    refreshButton: { refreshing: home.refreshing, screenStatus: home.state.status, onPress: home.refresh },
  };
}

/** The status after the push that follows a load, and again whenever sync stops or resumes. */
function useLatestSyncStatus(data: HomeData | undefined): LocalSyncStatus | undefined {
  // The status is stored with the load it followed, which lets the return below tell whether it is
  // still current.
  const [latest, setLatest] = useState<{ after: HomeData; status: LocalSyncStatus }>();
  useEffect(() => {
    if (!data) return;
    let isCurrent = true;
    const reread = async () => {
      // A failed read becomes null, and the status already shown stays in place.
      const status = await getLocalDatabase()
        .then(loadLocalSyncStatus)
        .catch(() => null);
      if (status && isCurrent) setLatest({ after: data, status });
    };
    // The status is read again whether the push succeeds or fails, because a failed push may also
    // have changed the local counts.
    getLocalDatabase().then(syncLocalChangesWithBackend).then(reread, reread);
    const unsubscribe = subscribeToSyncChanges(reread);
    return () => {
      // A read still under way when the data changes or the screen unmounts must not store its
      // result.
      isCurrent = false;
      unsubscribe();
    };
  }, [data]);
  // Compares by identity: if load A stored a status and load B then arrives, A's status is dropped
  // and the caller falls back to the one that B read.
  return latest?.after === data ? latest?.status : undefined;
}

function useOnlineOrders({ data, reload }: Load<HomeData>, enabled: boolean) {
  // Waits for the first local load, then follows each new record. Its own loading on focus is
  // turned off, as the change of data already triggers it.
  const pending = usePendingOnlineOrders(enabled && data !== undefined, [data], {
    onFocus: false,
  });
  const [notice, setNotice] = useVisitNotice<ActionNotice | null>(null);
  const answer = useRowAction(setNotice, reload);

  // Runs one answer under the order's id, which is what marks that row as busy. The failure text
  // goes along for the case where the callback throws.
  function decide(orderId: string, send: () => Promise<unknown>, { done, failed }: typeof ACCEPTANCE) {
    return answer.run(orderId, failed, async () => {
      await send();
      // Comes after the awaited send, so an order whose answer failed stays in the list and can be
      // answered again.
      pending.update((orders) => orders.filter((order) => order.id !== orderId));
      return successNotice(done);
    });
  }

  return {
    notice: notice?.text,
    dismissNotice: () => setNotice(null),
    orders: pending.data ?? null,
    error: pending.error,
    busyOrderId: answer.busyId,
    onAccept: (order: PublicCustomerOrder) => decide(order.id, () => acceptOnlineOrder(order), ACCEPTANCE),
    onReject: (orderId: string) => decide(orderId, () => rejectOnlineOrder(orderId), REJECTION),
  };
}
