import { expect, onTestFinished, test, vi } from "vitest";
import { BY_MANAGER, CARNITAS, PASTOR, shareBillOn } from "#dev/testing/sharedBill.ts";
import { settle } from "#dev/testing/syncedDevices.ts";
import { orderDetails, takeOrder } from "#dev/testing/testOrders.ts";
import { pay } from "#dev/testing/testPayments.ts";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { markOrderServed } from "#src/orders/data/kitchen/serving.ts";
import { applyOrderDiscount } from "#src/orders/data/lines/discounts.ts";
import { updateOrderGuestCount } from "#src/orders/data/orderEdits.ts";

const ANSWERS = {
  refused: () => Response.json({ message: "No se admite." }, { status: 422 }),
  "without a receipt": () => Response.json({ events: [] }),
};

/** A bill that two devices share, and whose pushes the server turns down until `accept` is called. */
async function shareRefusedBill(plain: boolean, answer: keyof typeof ANSWERS = "refused") {
  const { one: waiter, other: till, orderId } = await shareBillOn(plain);
  vi.useFakeTimers({ toFake: ["Date"] });
  let refuses = true;
  const passOn = fetch;
  vi.stubGlobal("fetch", async (url: string, request: RequestInit) =>
    refuses && String(request.body).includes(`"aggregateId":"${orderId}"`)
      ? ANSWERS[answer]()
      : passOn(url, request),
  );
  onTestFinished(() => {
    vi.unstubAllGlobals();
    vi.useRealTimers();
  });
  const accept = () => {
    refuses = false;
  };
  return { waiter, till, orderId, accept };
}

const letPass = () => vi.setSystemTime(Date.now() + 5 * MINUTE_MS);

test.each([
  ["refused", false],
  ["refused", true],
  ["without a receipt", true],
] as const)(
  "a bill that was once %s costs nobody a dish or discount (plain server: %s)",
  async (answer, plain) => {
    const { waiter, till, orderId, accept } = await shareRefusedBill(plain, answer);
    await takeOrder(waiter.db, { orderId }, PASTOR);
    await applyOrderDiscount(waiter.db, { orderId, amount: 300, ...BY_MANAGER });
    await waiter.sync();
    letPass();
    await waiter.sync();
    accept();
    await takeOrder(till.db, { orderId }, CARNITAS);
    await till.sync();

    letPass();
    await settle(waiter, till);
    for (const { db } of [waiter, till]) {
      const { lines, totals } = await orderDetails(db, orderId);
      const drafts = lines.filter(({ status }) => status === "draft").map(({ menuItemId }) => menuItemId);
      expect(drafts.sort()).toEqual([PASTOR, CARNITAS].sort());
      expect(totals.discount).toBe(300);
    }
  },
);

test("an edit that was once refused opens no bill that a colleague has charged since", async () => {
  const { waiter, till, orderId, accept } = await shareRefusedBill(true);
  await updateOrderGuestCount(waiter.db, orderId, 3);
  await waiter.sync().catch(() => {});
  accept();
  await markOrderServed(till.db, orderId);
  await applyOrderDiscount(till.db, { orderId, amount: 300, ...BY_MANAGER });
  await pay(till.db, orderId, BY_MANAGER);
  await till.sync();

  letPass();
  await settle(waiter, till);
  for (const { db } of [waiter, till]) {
    const { order, totals } = await orderDetails(db, orderId);
    expect([order.status, totals.discount, totals.balanceDue]).toEqual(["paid", 300, 0]);
  }
});
