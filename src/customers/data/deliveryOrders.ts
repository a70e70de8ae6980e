/*
 * Opens delivery orders and moves them step by step until they can be charged. An order and its
 * delivery details are two rows, written in the same transaction so that they cannot part. Each
 * step first works out where the delivery really stands from the order, its details and the
 * kitchen, then writes the next status. The kitchen can therefore set a delivery back without
 * anyone editing the stored status.
 */
import { nowIso } from "#src/lib/dates.ts";
import { requiredText } from "#src/lib/text.ts";
import { clearFromKitchen } from "#src/orders/data/kitchen/serving.ts";
import { HAS_DISH_IN_KITCHEN } from "#src/orders/data/lists/openBills.ts";
import { insertOrder } from "#src/orders/data/openOrder.ts";
import { hasSentLines, loadOrderRow } from "#src/orders/data/orderRows.ts";
import { updateOrder } from "#src/orders/data/orderState.ts";
import { type DeliveryStatus, resolveDeliveryStatus } from "#src/orders/rules/pedidos/deliveryOrderRules.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { insertRow } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type { DeliveryOrderInput } from "../rules/customerRecords.ts";
import { trimmed } from "../rules/inputText.ts";

/** Opens a delivery order without lines and gives its id. */
export function startDeliveryOrder(db: LocalDatabase, input: DeliveryOrderInput): Promise<string> {
  return withLocalTransaction(db, (tx) => startDeliveryOrderInTransaction(tx, input));
}

export async function startDeliveryOrderInTransaction(
  tx: LocalTransaction,
  input: DeliveryOrderInput,
): Promise<string> {
  // Both texts are checked before anything is inserted, so a refused delivery creates no order.
  const customerName = requiredText(input.customerName, "Captura el cliente de entrega.");
  const address = requiredText(input.address, "Captura la dirección de entrega.");
  const { newOrderId, organizationId, branchId, customerId, openedByUserId } = input;

  const orderId = await insertOrder(tx, {
    newOrderId,
    organizationId,
    branchId,
    serviceType: "delivery",
    customerId,
    openedByUserId,
  });
  // Comes after the order, whose id links the two rows.
  await insertRow(tx, "order_delivery_details", {
    order_id: orderId,
    organization_id: organizationId,
    branch_id: branchId,
    customer_id: customerId || null,
    customer_name: customerName,
    phone: trimmed(input.phone),
    address,
    delivery_status: "preparing",
    notes: trimmed(input.notes),
    promised_at: input.promisedAt,
    sync_status: "pending",
  });
  return orderId;
}

/**
 * One step of preparing, ready, out for delivery, delivered. Gives the status that the step leaves. For another
 * device's delivery no details are made up: once pushed, they would replace the real ones. With `shownStatus`, what
 * the list says of it, only the step that its button names is taken: the kitchen may have got a dish back since, or
 * served it.
 */
export function advanceDeliveryOrder(
  db: LocalDatabase,
  orderId: string,
  { driverUserId, shownStatus }: { driverUserId?: string | null; shownStatus?: DeliveryStatus } = {},
): Promise<DeliveryStatus> {
  return withLocalTransaction(db, async (tx) => {
    // Read in the same transaction as the step, so that the decision and the write see the same
    // state.
    const { status, takenElsewhere } = await requireAdvanceableDelivery(tx, orderId);
    // An error rather than a quiet return: whoever pressed believes the food is complete and is
    // about to send it off.
    if (shownStatus === "ready" && status === "preparing") {
      throw new Error("La cocina aún tiene algo de esta entrega.");
    }
    // In the other mismatches the list is merely behind. Pressing "preparing" twice shows why this
    // matters: the first press makes it "ready", and the second returns "ready" instead of
    // starting the trip.
    if (shownStatus && shownStatus !== status) return status;
    switch (status) {
      case "preparing":
        // Done before the status changes, because a draft line makes it throw and the delivery
        // must then stay where it is.
        await takeFromKitchen(tx, orderId);
        return moveDelivery(tx, orderId, "ready");
      case "ready":
        // The one step that passes the driver on; a driver given at another step is ignored.
        return moveDelivery(tx, orderId, "out_for_delivery", { driverUserId });
      case "out_for_delivery":
        // Without details in this database the "preparing" step was not taken here, so dishes may
        // still be on the kitchen displays.
        if (takenElsewhere) await takeFromKitchen(tx, orderId);
        // This is what lets the order be charged, and it works even when there is no details row
        // to update.
        await updateOrder(tx, orderId, { status: "ready_for_payment" });
        return moveDelivery(tx, orderId, "delivered", { deliveredAt: nowIso() });
      case "delivered":
        return "delivered";
    }
  });
}

async function requireAdvanceableDelivery(tx: LocalTransaction, orderId: string) {
  const order = await loadOrderRow(tx, orderId);
  if (order.service_type !== "delivery") throw new Error("La orden no es de delivery.");
  // The left join keeps the order's row when it has no details, so the kitchen is still checked
  // and the stored status is simply null.
  const trip = await tx.getFirstAsync<{ stored: DeliveryStatus | null; isInKitchen: number }>(
    `SELECT delivery.delivery_status AS stored, ${HAS_DISH_IN_KITCHEN} AS isInKitchen
     FROM orders o LEFT JOIN order_delivery_details delivery ON delivery.order_id = o.id WHERE o.id = ?`,
    orderId,
  );
  const stored = trip?.stored ?? null;
  // The stored status alone is not enough: a delivery stored as "ready" is "preparing" again when
  // a correction has given the kitchen another dish.
  const status = resolveDeliveryStatus(order.status, stored, trip?.isInKitchen === 1);
  if (order.status === "paid" || order.status === "cancelled" || status === "cancelled") {
    throw new Error("La entrega ya esta cerrada.");
  }
  // An open order passes if some of its lines were sent, since its status may lag behind them.
  if (order.status === "open" && !(await hasSentLines(tx, orderId))) {
    throw new Error("Envia la orden a cocina antes de avanzar la entrega.");
  }
  return { status, takenElsewhere: stored === null };
}

/** Clears the order from every kitchen display. Its stock is deducted later, when it is paid. */
async function takeFromKitchen(tx: LocalTransaction, orderId: string): Promise<void> {
  // Clearing the kitchen with a draft line left would let the delivery go on without a product
  // that was never cooked.
  const draftLine = await tx.getFirstAsync(
    "SELECT 1 FROM order_lines WHERE order_id = ? AND status = 'draft' LIMIT 1",
    orderId,
  );
  if (draftLine) throw new Error("Envia todos los productos pendientes antes de avanzar la entrega.");
  await clearFromKitchen(tx, orderId);
}

async function moveDelivery(
  tx: LocalTransaction,
  orderId: string,
  status: DeliveryStatus,
  stamps: { driverUserId?: string | null; deliveredAt?: string } = {},
): Promise<DeliveryStatus> {
  // COALESCE keeps the stored driver and time when a step brings none, so "delivered" does not
  // erase the driver saved at the start of the trip. An empty driver id counts as none. If the
  // order has no details row, nothing is updated and none is created.
  await tx.runAsync(
    `UPDATE order_delivery_details SET delivery_status = ?, driver_user_id = COALESCE(?, driver_user_id),
       delivered_at = COALESCE(?, delivered_at), sync_status = 'pending'
     WHERE order_id = ?`,
    [status, stamps.driverUserId || null, stamps.deliveredAt ?? null, orderId],
  );
  return status;
}
