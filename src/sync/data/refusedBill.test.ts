/*
 * Checks that a shared bill loses nothing when the server turns down one device's push for a while
 * and a colleague changes the bill meanwhile. Each test edits on the waiter's device while the
 * bill is refused, lifts the refusal, and lets the devices sync until they agree. The expectations
 * then look at both databases, since a late copy of the whole bill could undo the other side's
 * work on either.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { BY_MANAGER, BY_WAITER, CARNITAS, IN_BRANCH, PASTOR, shareBillOn } from "#dev/testing/sharedBill.ts";
import { type SyncedDevice, settle } from "#dev/testing/syncedDevices.ts";
import { orderDetails, takeOrder } from "#dev/testing/testOrders.ts";
import { pay } from "#dev/testing/testPayments.ts";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { markOrderServed } from "#src/orders/data/kitchen/serving.ts";
import { applyOrderDiscount } from "#src/orders/data/lines/discounts.ts";
import { updateOrderGuestCount, updateOrderLineQuantity } from "#src/orders/data/orderEdits.ts";

const ANSWERS = {
  // The first answer turns the request down for its content; the second is a success whose empty
  // list says nothing about the events sent.
  refused: () => Response.json({ message: "No se admite." }, { status: 422 }),
  "without a receipt": () => Response.json({ events: [] }),
};

/** A bill that two devices share, and whose pushes the server turns down for as long as `refused` holds its id. */
async function shareRefusedBill(plain: boolean, answer: keyof typeof ANSWERS = "refused") {
  const { one: waiter, other: till, orderId } = await shareBillOn(plain);
  // Only the date is faked: real timers go on working, while the clock moves by the jumps that
  // `run` makes.
  vi.useFakeTimers({ toFake: ["Date"] });
  const refused = new Set([orderId]);
  const passOn = fetch;
  // One refused bill is enough to turn down the whole request, with whatever else it carries. The
  // check reads the set anew at each call, so tests can add and remove ids midway.
  vi.stubGlobal("fetch", async (url: string, request: RequestInit) =>
    [...refused].some((id) => String(request.body).includes(`"aggregateId":"${id}"`))
      ? ANSWERS[answer]()
      : passOn(url, request),
  );
  onTestFinished(() => {
    vi.unstubAllGlobals();
    vi.useRealTimers();
  });
  return { waiter, till, orderId, refused };
}

/** A run that may fail, and the minutes until the next. */
async function run({ sync }: SyncedDevice) {
  // A push of which nothing is taken makes the sync reject, which is expected here and must not
  // end the test.
  await sync().catch(() => {});
  vi.setSystemTime(Date.now() + 5 * MINUTE_MS);
}

test.each([
  ["refused", false],
  ["refused", true],
  ["without a receipt", true],
] as const)(
  "a bill that was once %s costs nobody a dish or discount (plain server: %s)",
  async (answer, plain) => {
    const { waiter, till, orderId, refused } = await shareRefusedBill(plain, answer);
    await takeOrder(waiter.db, { orderId }, PASTOR);
    await applyOrderDiscount(waiter.db, { orderId, amount: 300, ...BY_MANAGER });
    await run(waiter);
    await run(waiter);
    refused.clear();
    // The colleague adds a dish and syncs first, before the waiter's device can offer its refused
    // edit again. Sent as it stood, that edit would know nothing of the new dish.
    await takeOrder(till.db, { orderId }, CARNITAS);
    await run(till);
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
  const { waiter, till, orderId, refused } = await shareRefusedBill(true);
  // This edit is based on the open bill. The till serves, discounts and pays it before the
  // waiter's device syncs again, so the stale copy must not win over the paid state.
  await updateOrderGuestCount(waiter.db, orderId, 3);
  await run(waiter);
  refused.clear();
  await markOrderServed(till.db, orderId);
  await applyOrderDiscount(till.db, { orderId, amount: 300, ...BY_MANAGER });
  await pay(till.db, orderId, BY_MANAGER);
  await run(till);
  await settle(waiter, till);
  for (const { db } of [waiter, till]) {
    const { order, totals } = await orderDetails(db, orderId);
    expect([order.status, totals.discount, totals.balanceDue]).toEqual(["paid", 300, 0]);
  }
});

test("a bill refused in two states leaves in the newer one, whatever else is refused", async () => {
  const { waiter, till, orderId, refused } = await shareRefusedBill(true);
  const { lineIds } = await takeOrder(waiter.db, { orderId }, PASTOR);
  await run(waiter);
  const other = await takeOrder(waiter.db, { ...IN_BRANCH, ...BY_WAITER }, PASTOR);
  refused.add(other.orderId);
  await run(waiter);
  // The bill has now been refused both with the extra dish and without it.
  await updateOrderLineQuantity(waiter.db, lineIds.at(-1) ?? "", 0);
  await run(waiter);
  refused.delete(orderId);
  // The other order is still refused, and a refusal ends the retries of a run, so the bill may
  // need several runs to get its turn.
  for (let runs = 0; runs < 4; runs += 1) await run(waiter);

  refused.clear();
  await settle(waiter, till);
  // Two lines mean that the newer state won; the older one would bring the removed dish back.
  for (const { db } of [waiter, till]) expect((await orderDetails(db, orderId)).lines).toHaveLength(2);
});
