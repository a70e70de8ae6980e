import { loadPendingQrOrders, loadQrOrderSettings } from "#src/customers/api/qrOrdersClient.ts";
import {
  acceptQrOrderIfPending,
  processQrOrdersForMode,
} from "#src/customers/data/incoming/qrOrderAutoAccept.ts";
import type { QrOrder } from "#src/customers/rules/tableRequests.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";

export type QrOrderList = { items: readonly QrOrder[]; error: string | null };

/** Takes in the QR orders that need no approval, and gives those that are left for the staff. */
export async function loadQrOrderList(
  onTakenIn: (orders: readonly QrOrder[]) => Promise<unknown>,
): Promise<QrOrderList> {
  const pending = await loadPendingQrOrders();
  if (pending.length === 0) return { items: [], error: null };
  try {
    const { qrOrderMode } = await loadQrOrderSettings();
    const pass = await processQrOrdersForMode({
      db: await getLocalDatabase(),
      mode: qrOrderMode,
      orders: pending,
      openedByUserId: getCurrentLocalSession()?.userId ?? null,
      // Another device goes through the same list.
      acceptOrder: acceptQrOrderIfPending,
    });
    // An order that counts as failed may be on its bill all the same: when only telling the server of it failed.
    if (pass.acceptedOrderIds.length + pass.failedOrderIds.length > 0) {
      await onTakenIn(pending.filter(({ id }) => pass.acceptedOrderIds.includes(id)));
    }
    return { items: pass.visibleOrders, error: pass.errorMessage };
  } catch (error) {
    return { items: pending, error: errorMessage(error, "No se pudieron cargar pedidos QR.") };
  }
}
