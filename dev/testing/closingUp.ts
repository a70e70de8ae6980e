/*
 * Works through open bills the way a manager would, choosing each step from what the lists and the
 * bill itself allow. A round reads the lists and passes each entry to the order screen, the charge
 * screen, or directly to the action for deliveries and platform orders. The step after that is
 * chosen in a later round, from lists loaded anew. Both screens read the bill again before they
 * act, because a list may be older than the last change.
 */
import { expect } from "vitest";
import { cancelOrderPayment } from "#src/checkout/data/payments/cancelPayment.ts";
import { closeCoveredOrder } from "#src/checkout/data/payments/closeCoveredOrder.ts";
import {
  isCoveredButOpen,
  isPendingIntegratedPayment,
  overpaidAmount,
} from "#src/checkout/rules/payments/paymentRules.ts";
import { advanceDeliveryOrder } from "#src/customers/data/deliveryOrders.ts";
import { markPlatformOrderDelivered } from "#src/orders/data/kitchen/kitchenTickets.ts";
import { sendOrderToKitchen } from "#src/orders/data/kitchen/sendToKitchen.ts";
import { markOrderServed } from "#src/orders/data/kitchen/serving.ts";
import { loadClosedTableOrderSummaries } from "#src/orders/data/lists/closedOrders.ts";
import { loadPosTableOverview } from "#src/orders/data/tables/tableOverview.ts";
import { viewRoom } from "#src/orders/rules/floor/floorView.ts";
import { awaitsServing } from "#src/orders/rules/floor/quickAccount.ts";
import {
  activeLinesOf,
  type CaptureParams,
  resolveCapturePermissions,
} from "#src/orders/rules/order/orderCapture.ts";
import { canChargeOrderLines } from "#src/orders/rules/orderStatusRules.ts";
import { getDeliveryOrderListAction } from "#src/orders/rules/pedidos/deliveryOrderRules.ts";
import { getTakeoutOrderListAction } from "#src/orders/rules/pedidos/takeoutOrderRules.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { isActiveLine, isCountedPayment, isOpenOrderStatus } from "#src/store/rules/orderVocabulary.ts";
import { DEMO_STAFF } from "../demo/demoRestaurant.ts";
import { orderDetails } from "./testOrders.ts";
import { pay } from "./testPayments.ts";

const BY_MANAGER = { authorizedByUserId: DEMO_STAFF.manager.id, reason: "Cierre" };

/** A delivery takes the most: it is sent, made ready, taken out, handed over and charged. */
const MOST_STEPS_OF_A_BILL = 5;

/** A manager settles all that the floor, the orders tab and "Cobros cerrados" list, with the buttons that they show. */
export async function settleWhatIsListed(db: LocalDatabase): Promise<void> {
  for (let round = 0; round < MOST_STEPS_OF_A_BILL; round += 1) {
    // Closed bills come first: one that still owes money, or was paid too much, goes back to the
    // charge screen before the open ones are listed.
    for (const { id, pendingAmount, overpaidAmount } of await loadClosedTableOrderSummaries(db)) {
      if (pendingAmount > 0 || overpaidAmount > 0) await onChargeScreen(db, id);
    }
    const lists = await loadPosTableOverview(db);
    if (!lists) throw new Error("The device has no restaurant.");
    // A table can hold several bills, and each is handled by itself. The table's id is passed on
    // because the permissions are worked out for the place that the bill is opened from.
    for (const { id: tableId, bills } of lists.rooms.flatMap(({ id }) => viewRoom(lists, id, "all").tables)) {
      for (const { orderId } of bills) await onOrderScreen(db, orderId, { tableId });
    }
    for (const { id, status } of lists.takeoutOrders) {
      if (getTakeoutOrderListAction(status) === "charge") await onChargeScreen(db, id);
      else await onOrderScreen(db, id, { serviceType: "takeout" });
    }
    for (const delivery of lists.deliveryOrders) {
      const action = getDeliveryOrderListAction(delivery);
      // Unsent lines go first, whatever the list's action says. That action was worked out before
      // the sending, so the delivery waits for the next round rather than follow it.
      if (await sendDrafts(db, delivery.id)) continue;
      if (action === "charge") await onChargeScreen(db, delivery.id);
      else if (action !== "edit" && action !== "view") await advanceDeliveryOrder(db, delivery.id);
    }
    for (const { id } of lists.platformOrders) await markPlatformOrderDelivered(db, id);
  }
}

/**
 * Tells whether anything was sent. Callers stop there when it was, since what they know of the
 * bill is then out of date.
 */
async function sendDrafts(db: LocalDatabase, orderId: string): Promise<boolean> {
  const hasDrafts = (await orderDetails(db, orderId)).lines.some(({ status }) => status === "draft");
  if (hasDrafts) await sendOrderToKitchen(db, orderId);
  return hasDrafts;
}

/**
 * Takes one step at most: sends the drafts, else charges if a manager may, else serves what waits
 * for it. A bill that allows none of these is left for a later round, when the kitchen's or
 * another step may have changed it.
 */
async function onOrderScreen(db: LocalDatabase, orderId: string, params: CaptureParams): Promise<void> {
  if (await sendDrafts(db, orderId)) return;
  const bill = await orderDetails(db, orderId);
  if (resolveCapturePermissions(params, bill, "manager").canCharge) await onChargeScreen(db, orderId);
  else if (activeLinesOf(bill).some(awaitsServing)) await markOrderServed(db, orderId);
}

async function onChargeScreen(db: LocalDatabase, orderId: string): Promise<void> {
  const { lines, payments } = await orderDetails(db, orderId);
  const standing = payments.filter(({ status }) => status !== "cancelled");
  // With active lines left, only the integrated payments still pending are cancelled, and the
  // others keep counting towards the bill. With no active line there is nothing to pay for, so
  // every payment not yet cancelled goes.
  for (const { id } of lines.some(isActiveLine) ? standing.filter(isPendingIntegratedPayment) : standing) {
    await cancelOrderPayment(db, { paymentId: id, ...BY_MANAGER });
  }
  let bill = await orderDetails(db, orderId);
  // Payments are cancelled whole, one per pass, so this can turn an overpaid bill into one that
  // owes again; the charge below then settles it. The bill is loaded after each cancellation
  // because the amount depends on the payments that remain.
  while (overpaidAmount(bill) > 0) {
    // An overpaid bill without a counted payment would be a contradiction. Failing here also keeps
    // the loop from running forever.
    const payment = bill.payments.find(isCountedPayment) ?? expect.unreachable();
    await cancelOrderPayment(db, { paymentId: payment.id, ...BY_MANAGER });
    bill = await orderDetails(db, orderId);
  }
  // A dish that was corrected while its bill was being paid is still to be served, from its table.
  if (!canChargeOrderLines(bill.lines, bill.order.service_type)) return;
  // A bill whose payments already cover it is closed without a new one. One that is neither
  // covered nor open needs nothing more.
  if (isCoveredButOpen(bill)) await closeCoveredOrder(db, { orderId, ...BY_MANAGER });
  else if (isOpenOrderStatus(bill.order.status)) await pay(db, orderId);
}
