/*
 * Carries out the staff's answer to an online order. Accepting supplies the shared guest-order
 * flow with the steps for this kind of order; rejecting checks the order first and then tells the
 * server. Both start a recount of the pending orders when they end, whether they succeeded or
 * failed.
 */
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import {
  acceptCustomerOrder,
  loadCustomerOrders,
  loadPendingCustomerOrders,
  rejectCustomerOrder,
} from "../../api/customerOrdersClient.ts";
import { acceptGuestOrder } from "../../data/incoming/acceptGuestOrder.ts";
import { findImportedOrder, type ImportedOrder } from "../../data/incoming/importedOrders.ts";
import { importPublicCustomerOrderIntoLocalOrder } from "../../data/incoming/publicOrderImport.ts";
import { assertIsPending } from "../../data/incoming/stillPending.ts";
import { ONLINE_ORDER_ANSWERED, ORDER_ALREADY_IMPORTED } from "../../rules/orderAnswers.ts";
import { POS_REJECTION_REASON, type PublicCustomerOrder } from "../../rules/publicOrders.ts";
import { recountPendingOnlineOrders } from "./usePendingOnlineOrdersCount.ts";

export async function acceptOnlineOrder(order: PublicCustomerOrder): Promise<ImportedOrder> {
  const db = await getLocalDatabase();
  // Null when nobody is signed in on this device.
  const openedByUserId = getCurrentLocalSession()?.userId ?? null;
  return acceptGuestOrder({
    db,
    orderId: order.id,
    answered: ONLINE_ORDER_ANSWERED,
    loadOrders: loadCustomerOrders,
    // The steps are passed as functions, so nothing is imported or accepted until acceptGuestOrder
    // calls them.
    takeIn: () => importPublicCustomerOrderIntoLocalOrder({ db, order, openedByUserId }),
    findBill: () => findImportedOrder(db, order.id),
    accept: () => acceptCustomerOrder(order.id),
  }).finally(recountPendingOnlineOrders);
}

export async function rejectOnlineOrder(orderId: string): Promise<void> {
  try {
    // Both checks must come before the rejection is sent, because the customer sees it at once.
    await assertIsPending(orderId, loadPendingCustomerOrders, ONLINE_ORDER_ANSWERED);
    // An order that already has a local bill can't be rejected: the customer would read that it
    // was refused while the bill still stood.
    if (await findImportedOrder(await getLocalDatabase(), orderId)) throw new Error(ORDER_ALREADY_IMPORTED);
    await rejectCustomerOrder(orderId, POS_REJECTION_REASON);
  } finally {
    // Also runs after a failed check, when the count on screen may well be out of date.
    recountPendingOnlineOrders();
  }
}
