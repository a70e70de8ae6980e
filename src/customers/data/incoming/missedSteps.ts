import { MINUTE_MS, parseInstant } from "#src/lib/dates.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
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

/** How the server says that it will never take a step, unlike one that a new session or a calmer minute would. */
const REFUSALS = [400, 404, 409, 422];

const refused = new Set<string>();

/**
 * The screens tell a customer of the steps taken on them. This tells the rest: what was served from the kitchen
 * display or cancelled, and a step whose message was lost. None is a step back.
 */
export async function tellMissedSteps(db: SqlHandle, orders: readonly PublicCustomerOrder[]): Promise<void> {
  for (const { id, status } of orders) {
    if (NOTHING_TO_TELL.includes(status)) continue;
    const reached = await findStepReached(db, id);
    const step = `${id} ${reached}`;
    if (!reached || reached === status || refused.has(step)) continue;
    await updateCustomerOrderStatus(id, reached).catch((error) => {
      if (error instanceof BackendApiError && REFUSALS.includes(error.status)) refused.add(step);
    });
  }
}

async function findStepReached(db: SqlHandle, publicOrderId: string): Promise<PublicOrderStatus | null> {
  const order = await findMarkedOrder(db, publicOrderId);
  if (order?.status === "paid") return "completed";
  if (order?.status === "ready_for_payment") {
    if (order.serviceType === "delivery") return "delivered";
    return (await isAllServed(db, order.orderId)) ? "ready" : null;
  }
  return order?.status === "cancelled" && isClosedForGood(order.closedAt) ? "cancelled" : null;
}

/** A takeout also awaits payment once a part of it was paid, still being cooked. */
async function isAllServed(db: SqlHandle, orderId: string): Promise<boolean> {
  return !(await db.getFirstAsync(
    "SELECT 1 FROM order_lines WHERE order_id = ? AND status NOT IN ('served', 'cancelled')",
    orderId,
  ));
}

/** An order left without products opens again with its next one, which somebody may be choosing. */
function isClosedForGood(closedAt: string | null): boolean {
  return Date.now() - (parseInstant(closedAt) ?? 0) > MINUTE_MS;
}
