/*
 * Stages a bill that two paired devices of the demo restaurant hold in common, so that a test can
 * change it on either side and check that both copies and the server's record agree. The first
 * device opens the shift, takes the order and sends the second dish, and settling then carries the
 * bill to the other device. Afterwards the test changes the bill and passes the devices to
 * `billAfter` in the order their changes should reach the server.
 */
import { setTimeout } from "node:timers/promises";
import { expect } from "vitest";
import { openCashShift } from "#src/checkout/data/cash/cashShifts.ts";
import { startDeliveryOrder } from "#src/customers/data/deliveryOrders.ts";
import { DEMO, DEMO_STAFF, demoId } from "../demo/demoRestaurant.ts";
import { pairDevice, type SyncedDevice, settle, startDemoServer } from "./syncedDevices.ts";
import { orderDetails, sendOrder, takeOrder } from "./testOrders.ts";

export const BY_MANAGER = { authorizedByUserId: DEMO_STAFF.manager.id, reason: "Prueba" };
export const BY_WAITER = { openedByUserId: DEMO_STAFF.server.id };
export const IN_BRANCH = { organizationId: DEMO.organizationId, branchId: DEMO.branchId };
export const PASTOR = demoId("item", "Tacos al pastor");
export const CARNITAS = demoId("item", "Tacos de carnitas");
export const table = (number: string) => demoId("table", number);

export type Service = "table" | "takeout" | "delivery";
export type SharedBill = Awaited<ReturnType<typeof shareBillOn>>;

/** Two devices that both hold a bill of two dishes on one ticket. */
export async function shareBillOn(plain: boolean, service: Service = "table") {
  const server = await startDemoServer({ plain });
  const [one, other] = [await pairDevice(server, "device_a"), await pairDevice(server, "device_b")];
  const shift = { cashRegisterId: DEMO.cashRegisterId, openingAmount: "1000", ...BY_MANAGER };
  const shiftId = await openCashShift(one.db, shift);
  const delivery = { ...IN_BRANCH, ...BY_WAITER, customerName: "Ana", address: "Calle 1" };
  // Functions rather than values, so that only the chosen service runs: a delivery order is
  // started for "delivery" alone.
  const placement = {
    table: async () => ({ tableId: table("1") }),
    takeout: async () => IN_BRANCH,
    delivery: async () => ({ orderId: await startDeliveryOrder(one.db, delivery) }),
  }[service];
  const begun = await takeOrder(one.db, { ...(await placement()), ...BY_WAITER }, PASTOR);
  // Lines of one millisecond may change places when one of them is pulled.
  await setTimeout(2);
  const order = await sendOrder(one.db, { orderId: begun.orderId }, CARNITAS);
  await settle(one, other);
  const recordOf = (type: string, id: string) =>
    server.records(DEMO.organizationId, type).find(({ aggregateId }) => aggregateId === id)?.payload;

  /** The devices push in the order given, one event at a time, so that no rule can lean on a batch. */
  async function billAfter(devices: SyncedDevice[], orderId = order.orderId) {
    // The first status other than "synced" moves on to the next device; settling then sends what
    // is left and pulls.
    for (const { push } of devices) while ((await push({ batchSize: 1 })).status === "synced");
    await settle(...devices);
    const [bill, copy] = [await orderDetails(one.db, orderId), await orderDetails(other.db, orderId)];
    expect(copy).toEqual(bill);
    const { status, table_id: tableId, tip, total } = bill.order;
    const lines = bill.lines.map(({ status }) => ({ status }));
    // `toMatchObject` ignores other fields of the record, but a missing, extra or reordered line
    // still fails.
    expect(recordOf("order", orderId)).toMatchObject({ status, tableId, tip, total, lines });
    return { ...bill.order, ...bill.totals, lines: lines.map(({ status }) => status) };
  }
  return { server, one, other, billAfter, recordOf, shiftId, ...order };
}
