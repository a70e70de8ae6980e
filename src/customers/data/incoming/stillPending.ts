import { loadPendingCustomerOrders } from "../../api/customerOrdersClient.ts";
import { loadPendingQrOrders } from "../../api/qrOrdersClient.ts";
import { requireStaffSession } from "../../api/staffApi.ts";
import { AlreadyAnsweredError, ONLINE_ORDER_ANSWERED, QR_ORDER_ANSWERED } from "../../rules/orderAnswers.ts";

// A screen keeps its list for minutes, in which another device may have answered any order on it.

export function assertOnlineOrderIsPending(orderId: string): Promise<void> {
  return assertListed(orderId, loadPendingCustomerOrders, ONLINE_ORDER_ANSWERED);
}

export function assertQrOrderIsPending(orderId: string): Promise<void> {
  return assertListed(orderId, loadPendingQrOrders, QR_ORDER_ANSWERED);
}

async function assertListed(
  orderId: string,
  loadPending: () => Promise<{ id: string }[]>,
  answered: string,
): Promise<void> {
  // Without a session an empty list would say nothing of the order.
  await requireStaffSession();
  if (!(await loadPending()).some(({ id }) => id === orderId)) throw new AlreadyAnsweredError(answered);
}
