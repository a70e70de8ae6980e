import { expect, onTestFinished, test, vi } from "vitest";
import { BY_MANAGER, CARNITAS, PASTOR, shareBillOn } from "#dev/testing/sharedBill.ts";
import { settle } from "#dev/testing/syncedDevices.ts";
import { orderDetails, takeOrder } from "#dev/testing/testOrders.ts";
import { applyOrderDiscount } from "#src/orders/data/lines/discounts.ts";

const ANSWERS = {
  refused: () => Response.json({ message: "No se admite." }, { status: 422 }),
  "without a receipt": () => Response.json({ events: [] }),
};

test.each([
  ["refused", false],
  ["refused", true],
  ["without a receipt", true],
] as const)(
  "a bill that was once %s costs nobody a dish or discount (plain server: %s)",
  async (answer, plain) => {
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

    await takeOrder(waiter.db, { orderId }, PASTOR);
    await applyOrderDiscount(waiter.db, { orderId, amount: 300, ...BY_MANAGER });
    await waiter.sync();
    vi.setSystemTime(Date.now() + 300_000);
    await waiter.sync();
    refuses = false;
    await takeOrder(till.db, { orderId }, CARNITAS);
    await till.sync();

    vi.setSystemTime(Date.now() + 300_000);
    await settle(waiter, till);
    for (const { db } of [waiter, till]) {
      const { lines, totals } = await orderDetails(db, orderId);
      const drafts = lines.filter(({ status }) => status === "draft").map(({ menuItemId }) => menuItemId);
      expect(drafts.sort()).toEqual([PASTOR, CARNITAS].sort());
      expect(totals.discount).toBe(300);
    }
  },
);
