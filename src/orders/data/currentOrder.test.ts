/*
 * Drives the order follower through what can befall an order while a screen still holds its id:
 * simultaneous taps, payment, cancellation, a merge. Each test builds its own restaurant, and the
 * later ones change the order behind the follower's back before looking at which order it settles
 * on. Where load and add stand matters, because a load can change the id and table that the next
 * add uses.
 */
import { expect, test } from "vitest";
import { createOrderingRestaurant, rowsOf, takeOrder } from "#dev/testing/testOrders.ts";
import { updateById } from "#src/store/database/sql.ts";
import { createCurrentOrder } from "./currentOrder.ts";
import { updateOrderLineQuantity } from "./orderEdits.ts";
import { mergeOrderIntoTable } from "./tables/mergeOrders.ts";

test("quick taps on a new takeout capture share one order, even when one of them is refused", async () => {
  const db = await createOrderingRestaurant();
  const current = createCurrentOrder({});

  // None of the three calls is awaited here, so all are pending at once and only the follower's
  // lock puts them in order.
  const taps = ["item_beer", "item_gone", "item_water"].map((menuItemId) =>
    current.addUnlessConfigurable(db, { menuItemId }),
  );
  // Asked for before any tap has settled, this load waits its turn behind all three and so sees
  // both accepted products.
  const loading = current.load(db);

  // The refusal must reach its own caller without blocking the lock, or the water queued behind it
  // would never be added.
  expect((await Promise.allSettled(taps)).map(({ status }) => status)).toEqual([
    "fulfilled",
    "rejected",
    "fulfilled",
  ]);
  expect(await rowsOf(db, "orders")).toHaveLength(1);
  expect((await loading)?.lines.map((line) => line.menuItemId)).toEqual(["item_beer", "item_water"]);
});

test("a product with choices is handed back instead of added", async () => {
  const db = await createOrderingRestaurant();
  const profile = await createCurrentOrder({}).addUnlessConfigurable(db, { menuItemId: "item_tacos" });
  expect(profile?.item.id).toBe("item_tacos");
  expect(await rowsOf(db, "orders")).toEqual([]);
});

test.each(["paid", "cancelled"])(
  "a %s order is still shown, but the next party gets its own",
  async (status) => {
    const db = await createOrderingRestaurant();
    const { orderId } = await takeOrder(db, { tableId: "table_1" }, "item_beer");
    await updateById(db, "orders", orderId, { status });
    const current = createCurrentOrder({ orderId, tableId: "table_1" });

    // This load makes the follower drop the order's id while it keeps table_1, which the next add
    // then uses.
    expect((await current.load(db))?.order.id).toBe(orderId);
    await current.add(db, { menuItemId: "item_water" });

    // The old order is passed as the fallback, which counts only when no order is followed. The
    // add has just set a new id, so that one wins.
    const next = await current.load(db, orderId);
    expect(next?.order.id).not.toBe(orderId);
    expect(next).toMatchObject({ order: { table_id: "table_1" }, lines: [{ menuItemId: "item_water" }] });
  },
);

test.each(["takeout", "delivery"] as const)(
  "a %s outlives the deletion of its first product",
  async (serviceType) => {
    const db = await createOrderingRestaurant();
    const { orderId, lineId } = await takeOrder(db, { serviceType }, "item_beer");
    const current = createCurrentOrder({ orderId });
    // Quantity 0 removes the only line, which leaves the order cancelled.
    await updateOrderLineQuantity(db, lineId, 0);
    expect((await current.load(db))?.order.status).toBe("cancelled");

    await current.add(db, { menuItemId: "item_water", serviceType });

    // A single row with the old id shows that the order was reopened, not replaced by a second
    // one.
    expect(await rowsOf(db, "orders")).toMatchObject([{ id: orderId, status: "open", closed_at: null }]);
  },
);

test.each([true, false])(
  "a bill that a colleague merges keeps its next product (merge seen first: %s)",
  async (isSeen) => {
    const db = await createOrderingRestaurant();
    const receiver = await takeOrder(db, { tableId: "table_1" }, "item_beer");
    const { orderId } = await takeOrder(db, { tableId: "table_2" }, "item_beer");
    const current = createCurrentOrder({ orderId, tableId: "table_2" });
    const merge = { sourceOrderId: orderId, targetTableId: "table_1", authorizedByUserId: "user_admin" };
    await mergeOrderIntoTable(db, merge);

    // When seen, the load has already switched to the receiving order. Otherwise the add still
    // passes the merged order's id, and the product must reach the receiver all the same.
    if (isSeen) expect((await current.load(db))?.order.id).toBe(receiver.orderId);
    await current.add(db, { menuItemId: "item_water" });
    // Three lines: the beer of each table and the new water.
    expect(await current.load(db)).toMatchObject({ order: { id: receiver.orderId }, lines: { length: 3 } });

    // Once the receiver is paid its id is forgotten too, and what remains is the table learnt from
    // it: table_1, not the table_2 that the capture began with.
    await updateById(db, "orders", receiver.orderId, { status: "paid" });
    await current.load(db);
    await current.add(db, { menuItemId: "item_water" });
    expect((await current.load(db))?.order.table_id).toBe("table_1");
  },
);
