/*
 * Follows a delivery from its opening to the moment it can be charged, checking what each step
 * writes to the order, its lines, its kitchen tickets and its delivery details. Most tests start
 * from a delivery whose tacos are already in the kitchen, and some then alter rows by SQL to
 * imitate what another device may have left behind. Repeated or late presses must change nothing.
 */
import { expect, it } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import {
  createOrderingRestaurant,
  expectNoChange,
  expectRefusal,
  rowsOf,
  sendOrder,
  stockOf,
  takeOrder,
} from "#dev/testing/testOrders.ts";
import { TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import { correctOrderLine } from "#src/orders/data/lines/lineCorrection.ts";
import { loadOpenDeliveryOrderSummaries } from "#src/orders/data/lists/openOrderLists.ts";
import { advanceDeliveryOrder, startDeliveryOrder } from "./deliveryOrders.ts";

const DELIVERY = { ...TEST_SCOPE, customerName: " Ana ", address: " Mesones 21 " };

/**
 * A delivery at its first step, with one dish sent to the kitchen. The line id is for the test
 * that corrects that dish.
 */
async function sentDelivery() {
  const db = await createOrderingRestaurant();
  const orderId = await startDeliveryOrder(db, DELIVERY);
  const { lineId } = await sendOrder(db, { orderId }, "item_tacos");
  return { db, orderId, lineId };
}

it("opens a delivery under the next folio, given a customer and an address", async () => {
  const db = await createOrderingRestaurant();
  const start = (fields: object) => () => startDeliveryOrder(db, { ...DELIVERY, ...fields });
  // Both fields are blank here; the customer is asked for first.
  await expectRefusal(db, start({ customerName: " ", address: "" }), "Captura el cliente de entrega.");
  await expectRefusal(db, start({ address: " " }), "Captura la dirección de entrega.");

  // This order takes folio 1, so the delivery must get 2: deliveries share the numbering of the
  // other orders.
  await takeOrder(db, {}, "item_water");
  await expectAllOrNothing(db, start({}));
  expect((await rowsOf(db, "orders"))[1]).toMatchObject({
    folio: 2,
    service_type: "delivery",
    status: "open",
  });
  expect(await rowsOf(db, "order_delivery_details")).toMatchObject([
    { customer_name: "Ana", address: "Mesones 21", phone: "", delivery_status: "preparing" },
  ]);
});

it("takes a ready delivery off every kitchen display, and leaves its stock for the payment", async () => {
  const { db, orderId } = await sentDelivery();
  for (const table of ["orders", "kitchen_tickets", "order_delivery_details"]) {
    // Marked as synced first, so that a "pending" found below can only come from the step itself.
    await db.runAsync(`UPDATE ${table} SET sync_status = 'synced'`);
  }

  expect(await expectAllOrNothing(db, () => advanceDeliveryOrder(db, orderId))).toBe("ready");
  const served = { status: "served", served_at: expect.any(String) };
  expect(await rowsOf(db, "order_lines")).toMatchObject([served]);
  expect(await rowsOf(db, "kitchen_tickets")).toMatchObject([{ ...served, sync_status: "pending" }]);
  // The dish is served, but the order stays "sent" until the delivery is handed over.
  expect(await rowsOf(db, "orders")).toMatchObject([{ status: "sent", sync_status: "pending" }]);
  expect(await rowsOf(db, "order_delivery_details")).toMatchObject([{ sync_status: "pending" }]);
  expect(await stockOf(db, "ing_meat")).toBe(10);
});

it("records the driver only when the trip starts, and ends ready to be charged", async () => {
  const { db, orderId } = await sentDelivery();
  const advance = (driverUserId: string) => advanceDeliveryOrder(db, orderId, { driverUserId });
  // A different driver is passed at each step. Only the second, given when the trip starts, may be
  // stored: the first comes too early and the third must not replace him.
  const steps = [await advance("user_kitchen"), await advance("user_server"), await advance("user_cashier")];

  expect(steps).toEqual(["ready", "out_for_delivery", "delivered"]);
  expect(await rowsOf(db, "order_delivery_details")).toMatchObject([
    { driver_user_id: "user_server", delivered_at: expect.any(String) },
  ]);
  expect(await rowsOf(db, "orders")).toMatchObject([{ status: "ready_for_payment" }]);
  // A press after the last step gives the same status and writes nothing, so the fourth driver is
  // not recorded either.
  expect(await expectNoChange(db, () => advance("user_owner"))).toBe("delivered");
});

it("sends no driver off without the dish that a correction has given back to the kitchen", async () => {
  const { db, orderId, lineId } = await sentDelivery();
  await advanceDeliveryOrder(db, orderId);
  const oneMore = { lineId, quantity: 2, reason: "Quiere dos", authorizedByUserId: "user_manager" };
  // The stored status is still "ready", but the second portion puts work back in the kitchen, and
  // that brings the delivery back to "preparing".
  await correctOrderLine(db, oneMore);

  expect(await loadOpenDeliveryOrderSummaries(db, TEST_SCOPE.branchId)).toMatchObject([
    { deliveryStatus: "preparing" },
  ]);
  const press = (shownStatus: "preparing" | "ready") => advanceDeliveryOrder(db, orderId, { shownStatus });
  // The button of an outdated list would send the driver off, so this press is refused rather than
  // ignored.
  await expectRefusal(db, () => press("ready"), "La cocina aún tiene algo de esta entrega.");
  expect(await press("preparing")).toBe("ready");
  // The list may still show it in the kitchen.
  expect(await expectNoChange(db, () => press("preparing"))).toBe("ready");
  // Once list and delivery agree again, the same press takes its step.
  expect(await press("ready")).toBe("out_for_delivery");
});

it("hands over another device's delivery in one step, and makes up no details for it", async () => {
  const { db, orderId } = await sentDelivery();
  // Leaves the order as a device sees it that knows the order but has no delivery details.
  await db.runAsync("DELETE FROM order_delivery_details");

  // With no details the delivery counts as already on its way, so one press ends it. The kitchen
  // still has to be cleared, as no earlier step did so here.
  expect(await advanceDeliveryOrder(db, orderId)).toBe("delivered");
  expect(await rowsOf(db, "orders")).toMatchObject([{ status: "ready_for_payment" }]);
  expect(await rowsOf(db, "kitchen_tickets")).toMatchObject([{ status: "served" }]);
  expect(await rowsOf(db, "order_delivery_details")).toEqual([]);
});

it.each(["sent", "open"])("delivers again what a device that was behind put back to %s", async (status) => {
  const { db, orderId } = await sentDelivery();
  // The details say "delivered" while the order says otherwise. Trusting the details alone would
  // end without a change, and the order could never be charged.
  await db.runAsync("UPDATE order_delivery_details SET delivery_status = 'delivered'");
  await db.runAsync("UPDATE orders SET status = ?", status);
  await advanceDeliveryOrder(db, orderId);
  expect(await rowsOf(db, "orders")).toMatchObject([{ status: "ready_for_payment" }]);
});

it.each([
  ["DELETE FROM orders", "La orden no existe."],
  ["UPDATE orders SET service_type = 'takeout'", "La orden no es de delivery."],
  ["UPDATE orders SET status = 'paid'", "La entrega ya esta cerrada."],
  ["UPDATE order_delivery_details SET delivery_status = 'cancelled'", "La entrega ya esta cerrada."],
  [
    "UPDATE orders SET status = 'open'; UPDATE order_lines SET status = 'draft'",
    "Envia la orden a cocina antes de avanzar la entrega.",
  ],
  [
    "UPDATE order_lines SET status = 'draft'",
    "Envia todos los productos pendientes antes de avanzar la entrega.",
  ],
])("refuses to advance after %s", async (change, message) => {
  // Each case starts from a valid delivery and breaks one thing. The last two differ in the order:
  // while it is open with nothing sent, the whole order is asked for; once it counts as sent, a
  // leftover draft line is what stops the step.
  const { db, orderId } = await sentDelivery();
  await db.execAsync(change);
  await expectRefusal(db, () => advanceDeliveryOrder(db, orderId), message);
});
