import { MINUTE_MS, parseInstant } from "#src/lib/dates.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { updateCustomerOrderStatus } from "../../api/customerOrdersClient.ts";
import type { PublicCustomerOrder, PublicOrderStatus } from "../../rules/publicOrders.ts";
import { findMarkedOrder } from "./importedOrders.ts";

const NOTHING_TO_TELL: readonly PublicOrderStatus[] = [
  "pending_confirmation",
  "rejected",
  "completed",
  "cancelled",
];

/**
 * The screens tell a customer of the steps taken on them. This tells the rest: what was served from the kitchen
 * display or cancelled, and a step whose message was lost. None is a step back.
 */
export async function tellMissedSteps(db: SqlHandle, orders: readonly PublicCustomerOrder[]): Promise<void> {
  for (const { id, status } of orders) {
    if (NOTHING_TO_TELL.includes(status)) continue;
    const reached = await findStepReached(db, id);
    // One that the server refuses must not keep the others from their news.
    if (reached && reached !== status) await updateCustomerOrderStatus(id, reached).catch(() => {});
  }
}

async function findStepReached(db: SqlHandle, publicOrderId: string): Promise<PublicOrderStatus | null> {
  const order = await findMarkedOrder(db, publicOrderId);
  if (order?.status === "paid") return "completed";
  if (order?.status === "ready_for_payment") return order.serviceType === "delivery" ? "delivered" : "ready";
  return order?.status === "cancelled" && isClosedForGood(order.closedAt) ? "cancelled" : null;
}

/** An order left without products opens again with its next one, which somebody may be choosing. */
function isClosedForGood(closedAt: string | null): boolean {
  return Date.now() - (parseInstant(closedAt) ?? 0) > MINUTE_MS;
}
