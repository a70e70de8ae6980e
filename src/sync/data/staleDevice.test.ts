import { expect, test } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { pairDevice, type SyncedDevice, settle, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { orderDetails, rowsOf, sendOrder } from "#dev/testing/testOrders.ts";
import { pay } from "#dev/testing/testPayments.ts";
import { openCashShift } from "#src/checkout/data/cash/cashShifts.ts";
import { cancelOrderPayment } from "#src/checkout/data/payments/cancelPayment.ts";
import { approvePendingIntegratedPayment } from "#src/checkout/data/payments/registerPayment.ts";
import { reopenPaidOrder } from "#src/checkout/data/payments/reopenOrder.ts";
import { recallKitchenTicket, updateKitchenTicketStatus } from "#src/orders/data/kitchen/kitchenTickets.ts";
import { markOrderLineServed, markOrderServed } from "#src/orders/data/kitchen/serving.ts";
import { applyOrderDiscount } from "#src/orders/data/lines/discounts.ts";
import { updateOrderGuestCount } from "#src/orders/data/orderEdits.ts";

const BY_MANAGER = { authorizedByUserId: DEMO_STAFF.manager.id, reason: "Prueba" };

/** Two devices that both hold a table's bill of two dishes on one ticket. */
async function shareBill() {
  const server = await startDemoServer();
  const [one, other] = [await pairDevice(server, "device_a"), await pairDevice(server, "device_b")];
  await openCashShift(one.db, { cashRegisterId: DEMO.cashRegisterId, openingAmount: "0", ...BY_MANAGER });
  const dishes = ["Tacos al pastor", "Tacos de carnitas"].map((name) => demoId("item", name));
  const placement = { tableId: demoId("table", "1"), openedByUserId: DEMO_STAFF.server.id };
  const order = await sendOrder(one.db, placement, ...dishes);
  await settle(one, other);

  /** The devices push in the order given, one event at a time, so that no rule can lean on a batch. */
  async function billAfter(...devices: [SyncedDevice, SyncedDevice]) {
    for (const { push } of devices) while ((await push({ batchSize: 1 })).status === "synced");
    await settle(...devices);
    const [bill, copy] = await Promise.all(devices.map(({ db }) => orderDetails(db, order.orderId)));
    expect(copy).toEqual(bill);
    return { ...bill?.order, lines: bill?.lines.map(({ status }) => status) };
  }
  return { one, other, billAfter, ...order };
}

test("a served dish stays served when a kitchen that missed it marks it ready, until it is recalled", async () => {
  const { one: waiter, other: kitchen, billAfter, orderId, ticketId, lineId } = await shareBill();
  await markOrderServed(waiter.db, orderId);
  await updateKitchenTicketStatus(kitchen.db, ticketId, "ready");
  expect((await billAfter(waiter, kitchen)).lines).toEqual(["served", "served"]);

  await updateKitchenTicketStatus(kitchen.db, ticketId, "served");
  await recallKitchenTicket(kitchen.db, ticketId);
  expect((await billAfter(waiter, kitchen)).lines).toEqual(["ready", "ready"]);

  await updateKitchenTicketStatus(kitchen.db, ticketId, "served");
  await settle(kitchen);
  await recallKitchenTicket(kitchen.db, ticketId);
  await settle(waiter);
  await markOrderLineServed(kitchen.db, lineId);
  expect((await billAfter(waiter, kitchen)).lines).toEqual(["served", "ready"]);
});

test("a paid bill stays closed for a device that missed its last payment, until a manager reopens it", async () => {
  const { one: till, other, billAfter, orderId } = await shareBill();
  await markOrderServed(till.db, orderId);
  await pay(till.db, orderId, { amount: 2000, ...BY_MANAGER });
  await settle(till, other);
  await pay(till.db, orderId, BY_MANAGER);
  const { closed_at, total } = (await orderDetails(till.db, orderId)).order;
  await updateOrderGuestCount(other.db, orderId, 3);
  expect(await billAfter(till, other)).toMatchObject({ status: "paid", closed_at });

  await reopenPaidOrder(other.db, { orderId, ...BY_MANAGER });
  expect(await billAfter(till, other)).toMatchObject({ status: "ready_for_payment", closed_at: null, total });
});

test("what is done to a bill right after annulling its payment arrives with the annulment", async () => {
  const { one: till, other, billAfter, orderId } = await shareBill();
  await markOrderServed(till.db, orderId);
  const { paymentId } = await pay(till.db, orderId, BY_MANAGER);
  const { total = 0 } = await billAfter(till, other);

  await cancelOrderPayment(till.db, { paymentId, ...BY_MANAGER });
  await applyOrderDiscount(till.db, { orderId, amount: 500, ...BY_MANAGER });
  expect(await billAfter(till, other)).toMatchObject({ status: "ready_for_payment", total: total - 500 });
});

test.for(["approval", "annulment"])(
  "a card payment that one device approves while another annuls it leaves no money in the shift (%s first)",
  async (first) => {
    const { one, other, billAfter, orderId } = await shareBill();
    const charge = { externalReference: "charge", ...BY_MANAGER };
    await markOrderServed(one.db, orderId);
    const { paymentId } = await pay(one.db, orderId, { method: "integrated_card", ...charge });
    const { total } = await billAfter(one, other);

    await approvePendingIntegratedPayment(one.db, { orderId, ...charge });
    await cancelOrderPayment(other.db, { paymentId, ...BY_MANAGER });
    const bill = await (first === "approval" ? billAfter(one, other) : billAfter(other, one));

    expect(bill.status).toBe("ready_for_payment");
    for (const { db } of [one, other]) {
      const [sale, ...others] = await rowsOf(db, "cash_movements");
      expect(sale).toMatchObject({ type: "sale", amount: total });
      expect(others).toEqual([{ ...sale, id: expect.any(String), type: "refund" }]);
    }
  },
);
