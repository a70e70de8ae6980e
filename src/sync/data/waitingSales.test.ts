/*
 * Exercises when a paid bill that two devices share reaches the server, and what may delay it.
 * Most tests start from `chargeSharedBill`, which pays on one device without pushing, then drive
 * `push` or `sync` and read the order's status on the server. The sleeping-device test instead
 * checks the lines that the other device ends up with.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { BY_MANAGER, BY_WAITER, IN_BRANCH, PASTOR, shareBillOn } from "#dev/testing/sharedBill.ts";
import { PULL_CALL, settle } from "#dev/testing/syncedDevices.ts";
import { orderDetails, sendOrder, takeOrder } from "#dev/testing/testOrders.ts";
import { pay } from "#dev/testing/testPayments.ts";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { markOrderServed } from "#src/orders/data/kitchen/serving.ts";
import { updateOrderGuestCount } from "#src/orders/data/orderEdits.ts";

/** The sale of a bill that another device knows, which waits for a pull. */
async function chargeSharedBill() {
  const { server, one: till, orderId, recordOf } = await shareBillOn(true);
  await markOrderServed(till.db, orderId);
  await pay(till.db, orderId, BY_MANAGER);
  // A function, not a value, so that a test can read the status again after each push.
  return { server, till, statusOnServer: () => recordOf("order", orderId)?.status };
}

test("a server that takes pushes but answers no pull gets the sale after some minutes", async () => {
  const { server, till, statusOnServer } = await chargeSharedBill();
  // Only `Date` is faked: real timers keep running, so asynchronous work that waits on them
  // doesn't hang.
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  // The failure has to outlast both pushes; otherwise a successful pull could explain the later
  // "paid".
  server.faults.fail(PULL_CALL, { times: Infinity });
  await till.push();
  expect(statusOnServer()).toBe("sent");
  vi.setSystemTime(Date.now() + 6 * MINUTE_MS);
  await till.push();
  expect(statusOnServer()).toBe("paid");
});

test("a device that slept after a failed pull asks again before it sends a bill", async () => {
  const { server, one, other, orderId } = await shareBillOn(true);
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  await updateOrderGuestCount(one.db, orderId, 3);
  await sendOrder(one.db, { ...IN_BRANCH, ...BY_WAITER }, PASTOR);
  server.faults.fail(PULL_CALL);
  await one.push();
  // Changes the bill while the first device still lacks a successful pull.
  await takeOrder(other.db, { orderId }, PASTOR);
  await settle(other);
  vi.setSystemTime(Date.now() + 6 * MINUTE_MS);
  await settle(one, other);
  expect((await orderDetails(other.db, orderId)).lines).toHaveLength(3);
});

test("a bill that can't be added up holds back no other's sale", async () => {
  const { till, statusOnServer } = await chargeSharedBill();
  const { orderId } = await sendOrder(till.db, { ...IN_BRANCH, ...BY_WAITER }, PASTOR);
  // The update must precede the trigger, which would otherwise abort this setup too. Its `WHEN`
  // limits the failure to this one order.
  await till.db.execAsync(`
    UPDATE orders SET unreconciled = 1 WHERE id = '${orderId}';
    CREATE TRIGGER broken BEFORE UPDATE OF unreconciled ON orders WHEN OLD.id = '${orderId}'
      BEGIN SELECT RAISE(ABORT, 'broken'); END;
  `);
  await till.push();
  expect(statusOnServer()).toBe("paid");
});

test("the sale doesn't wait for the end of a long queue", async () => {
  const { till, statusOnServer } = await chargeSharedBill();
  // Five orders queued after the payment exceed the batch size of 3.
  for (let sale = 0; sale < 5; sale++) await sendOrder(till.db, { ...IN_BRANCH, ...BY_WAITER }, PASTOR);
  await till.push({ batchSize: 3 });
  expect(statusOnServer()).toBe("paid");
});

test("whoever retries by hand sends the sale at once", async () => {
  const { till, statusOnServer } = await chargeSharedBill();
  // The clock isn't moved here, so the sale can't owe its arrival to elapsed minutes.
  await till.sync({ forceWorkspaceSnapshot: true, fullPull: true });
  expect(statusOnServer()).toBe("paid");
});
