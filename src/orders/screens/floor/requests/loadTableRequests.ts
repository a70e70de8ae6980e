import { loadPendingQrOrders, loadQrOrderSettings } from "#src/customers/api/qrOrdersClient.ts";
import { loadOpenWaiterCalls } from "#src/customers/api/waiterCallsClient.ts";
import {
  acceptQrOrderIfPending,
  processQrOrdersForMode,
} from "#src/customers/data/incoming/qrOrderAutoAccept.ts";
import type { QrOrder, WaiterCall } from "#src/customers/rules/tableRequests.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";

export type RequestList<Item> = { items: readonly Item[]; error: string | null };

export async function loadWaiterCallList(): Promise<RequestList<WaiterCall>> {
  try {
    return { items: await loadOpenWaiterCalls(), error: null };
  } catch (error) {
    return { items: [], error: errorMessage(error, "No se pudieron cargar las llamadas de mesero.") };
  }
}

/** Takes in the QR orders that need no approval, and gives those that are left for the staff. */
export async function loadQrOrderList(reloadBills: () => Promise<unknown>): Promise<RequestList<QrOrder>> {
  let pending: QrOrder[] = [];
  try {
    pending = await loadPendingQrOrders();
    if (pending.length === 0) return { items: [], error: null };

    const { qrOrderMode } = await loadQrOrderSettings();
    const pass = await processQrOrdersForMode({
      db: await getLocalDatabase(),
      mode: qrOrderMode,
      orders: pending,
      openedByUserId: getCurrentLocalSession()?.userId ?? null,
      // Another device goes through the same list.
      acceptOrder: acceptQrOrderIfPending,
    });
    // A failed one is on its bill too when only the word to the server was lost.
    if (pass.acceptedOrderIds.length + pass.failedOrderIds.length > 0) await reloadBills();
    return { items: pass.visibleOrders, error: pass.errorMessage };
  } catch (error) {
    return { items: pending, error: errorMessage(error, "No se pudieron cargar pedidos QR.") };
  }
}
