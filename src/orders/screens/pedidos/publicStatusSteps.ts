/*
 * Moves a delivery or takeout order one step on in the local database, then passes the new status
 * on to the customer's public order. The local write comes first and its failure rejects. The
 * remote call goes through one shared helper that catches its own failure and returns it as data.
 * Callers can thus tell a step that never happened (a rejection) from one that did happen without
 * the customer hearing of it (a result with `publicStatusError` set).
 */
import { updateCustomerOrderStatus } from "#src/customers/api/customerOrdersClient.ts";
import { advanceDeliveryOrder } from "#src/customers/data/deliveryOrders.ts";
import type { PublicOrderStatus } from "#src/customers/rules/publicOrders.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { markTakeoutOrderServed } from "../../data/kitchen/serving.ts";
import type { DeliveryOrderSummary, TakeoutOrderSummary } from "../../rules/orderSummaries.ts";
import type { DeliveryStatus } from "../../rules/pedidos/deliveryOrderRules.ts";

type UpdatePublicStatus = (publicOrderId: string, status: PublicOrderStatus) => Promise<unknown>;

/**
 * `publicStatusSynced` false with a null error means that nothing was sent, for want of a public
 * order or of a status to show. False with an error means that the call was tried and failed.
 */
export interface PublicStatusResult {
  publicOrderStatus: PublicOrderStatus | null;
  publicStatusSynced: boolean;
  publicStatusError: Error | null;
}

/**
 * A local status that is not listed here maps to null, and so is not sent.
 */
const STEPS_SHOWN_TO_CUSTOMER = ["preparing", "ready", "out_for_delivery", "delivered", "cancelled"] as const;

/** A local failure rejects. A failure to tell the customer never undoes the step: it is only reported. */
export async function advanceDeliveryOrderWithPublicStatus(step: {
  db: LocalDatabase;
  order: Pick<DeliveryOrderSummary, "id" | "deliveryStatus" | "publicOrderId">;
  driverUserId: string | null;
  advanceLocalDelivery?: typeof advanceDeliveryOrder;
  updatePublicStatus?: UpdatePublicStatus;
}): Promise<PublicStatusResult & { deliveryStatus: DeliveryStatus }> {
  const { db, order, advanceLocalDelivery = advanceDeliveryOrder, updatePublicStatus } = step;
  const shownStatus = order.deliveryStatus;
  // The driver goes along only on the step out of `ready`. For other statuses the argument is
  // dropped, so a caller may pass the current user without assigning them.
  const driverUserId = shownStatus === "ready" ? step.driverUserId : null;
  const deliveryStatus = await advanceLocalDelivery(db, order.id, { driverUserId, shownStatus });
  // Taken from the status that the local step returned, not from the one that was on screen.
  const publicStatus = mapDeliveryStatusToPublicOrderStatus(deliveryStatus);
  return { deliveryStatus, ...(await tellCustomer(order.publicOrderId, publicStatus, updatePublicStatus)) };
}

/** Fails and reports as `advanceDeliveryOrderWithPublicStatus` does. */
export async function markTakeoutOrderServedWithPublicStatus(step: {
  db: LocalDatabase;
  order: Pick<TakeoutOrderSummary, "id" | "publicOrderId">;
  markLocalTakeoutServed?: typeof markTakeoutOrderServed;
  updatePublicStatus?: UpdatePublicStatus;
}): Promise<PublicStatusResult> {
  const { db, order, markLocalTakeoutServed = markTakeoutOrderServed, updatePublicStatus } = step;
  await markLocalTakeoutServed(db, order.id);
  // A served takeout order is told as "ready". Without a public order the status is null, so the
  // result names no status that nobody was told.
  return tellCustomer(order.publicOrderId, order.publicOrderId ? "ready" : null, updatePublicStatus);
}

export function mapDeliveryStatusToPublicOrderStatus(status: string): PublicOrderStatus | null {
  return STEPS_SHOWN_TO_CUSTOMER.find((step) => step === status) ?? null;
}

async function tellCustomer(
  publicOrderId: string | null,
  publicOrderStatus: PublicOrderStatus | null,
  updatePublicStatus: UpdatePublicStatus = updateCustomerOrderStatus,
): Promise<PublicStatusResult> {
  const untold = { publicOrderStatus, publicStatusSynced: false, publicStatusError: null };
  if (!publicOrderId || !publicOrderStatus) return untold;
  try {
    await updatePublicStatus(publicOrderId, publicOrderStatus);
    return { ...untold, publicStatusSynced: true };
  } catch (error) {
    // A thrown value that is no Error is replaced, so that readers of the result can rely on
    // `message`.
    const publicStatusError = error instanceof Error ? error : new Error("No se pudo notificar al cliente.");
    return { ...untold, publicStatusError };
  }
}
