import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import {
  acceptCustomerOrder,
  loadCustomerOrders,
  rejectCustomerOrder,
} from "../../api/customerOrdersClient.ts";
import { confirmAcceptance } from "../../data/incoming/confirmAcceptance.ts";
import { findImportedOrder, type ImportedOrder } from "../../data/incoming/importedOrders.ts";
import { importPublicCustomerOrderIntoLocalOrder } from "../../data/incoming/publicOrderImport.ts";
import { assertOnlineOrderIsPending } from "../../data/incoming/stillPending.ts";
import { AlreadyAnsweredError, ORDER_ALREADY_IMPORTED } from "../../rules/orderAnswers.ts";
import { POS_REJECTION_REASON, type PublicCustomerOrder } from "../../rules/publicOrders.ts";
import { recountPendingOnlineOrders } from "./usePendingOnlineOrdersCount.ts";

/**
 * The customer is told only once the order exists here. Safe to repeat after any failure: where only the reply was
 * lost, the order is found answered, and here.
 */
export async function acceptOnlineOrder(order: PublicCustomerOrder): Promise<ImportedOrder> {
  const db = await getLocalDatabase();
  try {
    return await answerIfPending(order.id, async () => {
      const openedByUserId = getCurrentLocalSession()?.userId ?? null;
      const imported = await importPublicCustomerOrderIntoLocalOrder({ db, order, openedByUserId });
      await confirmAcceptance({
        db,
        orderId: order.id,
        accept: () => acceptCustomerOrder(order.id),
        loadOrders: loadCustomerOrders,
      });
      return imported;
    });
  } catch (error) {
    const imported = error instanceof AlreadyAnsweredError && (await findImportedOrder(db, order.id));
    if (!imported) throw error;
    return imported;
  }
}

export function rejectOnlineOrder(orderId: string): Promise<void> {
  return answerIfPending(orderId, async () => {
    if (await findImportedOrder(await getLocalDatabase(), orderId)) throw new Error(ORDER_ALREADY_IMPORTED);
    await rejectCustomerOrder(orderId, POS_REJECTION_REASON);
  });
}

function answerIfPending<Result>(orderId: string, answer: () => Promise<Result>): Promise<Result> {
  return assertOnlineOrderIsPending(orderId).then(answer).finally(recountPendingOnlineOrders);
}
