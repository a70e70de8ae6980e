/*
 * Marks the public counterpart of a local order as completed once the order is paid, and returns
 * the outcome as data instead of throwing. The lookup and the update can both be passed in, which
 * lets a caller replace the network call.
 */
import { updateCustomerOrderStatus } from "#src/customers/api/customerOrdersClient.ts";
import { loadPublicOrderIdForOrder } from "#src/orders/data/lists/openOrderLists.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { PaymentRegistrationResult } from "../../../rules/payments/paymentRecords.ts";

interface PaidOrder {
  db: SqlHandle;
  orderId: string;
  paymentStatus: PaymentRegistrationResult["status"];
  loadPublicOrderId?: typeof loadPublicOrderIdForOrder;
  updatePublicStatus?: (publicOrderId: string, status: "completed") => Promise<unknown>;
}

interface PublicOrderCompletionResult {
  publicOrderId: string | null;
  publicStatusSynced: boolean;
  publicStatusError: Error | null;
}

/** Tells an online customer that the order is complete. Never fails: the payment stands either way. */
export async function syncPublicOrderCompletionForPaidOrder({
  db,
  orderId,
  paymentStatus,
  loadPublicOrderId = loadPublicOrderIdForOrder,
  updatePublicStatus = updateCustomerOrderStatus,
}: PaidOrder): Promise<PublicOrderCompletionResult> {
  // Declared outside the try so that a failed update still tells which public order it was for. If
  // the lookup itself fails, it stays null.
  let publicOrderId: string | null = null;
  try {
    if (paymentStatus === "paid") publicOrderId = await loadPublicOrderId(db, orderId);
    if (publicOrderId) await updatePublicStatus(publicOrderId, "completed");
    // A partial payment or an order without a public id ends with synced false and no error, which
    // sets "nothing to announce" apart from a failure.
    return { publicOrderId, publicStatusSynced: publicOrderId !== null, publicStatusError: null };
  } catch (error) {
    const publicStatusError = error instanceof Error ? error : new Error("No se pudo notificar al cliente.");
    return { publicOrderId, publicStatusSynced: false, publicStatusError };
  }
}
