/*
 * Checks the order lists against a seeded test database, mostly through the table overview that
 * the floor screen reads, and the closed list directly. Each test takes or sends orders with the
 * helpers, then writes statuses, times or payments straight into the rows to reach the state it
 * needs. One test inspects query plans instead of results, to keep these reads from growing with
 * the sales history. In these fixtures a plate of tacos costs 10000 and a beer 5000.
 */
import { beforeEach, expect, it } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import {
  createOrderingRestaurant,
  rowsOf,
  seedLinePayment,
  sendOrder,
  takeOrder,
} from "#dev/testing/testOrders.ts";
import { buildWorkspace } from "#dev/testing/testRestaurant.ts";
import { loadCashDayReport } from "#src/checkout/data/cash/cashDay.ts";
import { updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { replaceWorkspace } from "#src/store/workspace/storeWorkspace.ts";
import { markPlatformOrderDelivered } from "../kitchen/kitchenTickets.ts";
import { loadPosTableOverview } from "../tables/tableOverview.ts";
import { loadClosedTableOrderSummaries } from "./closedOrders.ts";
import { loadPublicOrderIdForOrder } from "./openOrderLists.ts";

let db: TestDatabase;

// A fresh restaurant for each test, so folios start at 001 and no order carries over.
beforeEach(async () => {
  db = await createOrderingRestaurant();
});

it("shows each table with its open order", async () => {
  const opened_at = "2026-03-10T18:00:00.000Z";
  // Three orders that differ only in status: under way, waiting for payment, and paid, which no
  // longer occupies its table.
  for (const [tableId, status] of Object.entries({
    table_1: "sent",
    table_2: "ready_for_payment",
    table_3: "paid",
  })) {
    const { orderId } = await takeOrder(db, { tableId }, "item_tacos");
    await updateById(db, "orders", orderId, { status, opened_at });
  }
  // Marks all the tables reserved, to show that an open order outranks the stored status: tables 1
  // and 2 still read as occupied and as having a bill.
  await db.runAsync("UPDATE dining_tables SET status = 'reserved'");

  // From 18:00:00 to 18:25:59 is 25 whole minutes; the 59 seconds are dropped and not rounded up.
  expect(await loadPosTableOverview(db, "2026-03-10T18:25:59.000Z")).toMatchObject({
    rooms: [{ name: "Salón", count: 4 }],
    tables: [
      { status: "occupied", total: 10000, elapsedMinutes: 25, occupiedSinceIso: opened_at },
      { status: "bill" },
      { status: "reserved", occupiedSinceIso: null },
      { status: "reserved" },
    ],
    takeoutOrders: [],
  });
});

it("keeps the bills of a removed zone or table on the floor until they are closed", async () => {
  const { rooms, tables } = buildWorkspace();
  const floor = async () => {
    const overview = await loadPosTableOverview(db);
    const roomOf = (roomId: string) => overview?.rooms.find(({ id }) => id === roomId)?.name;
    return overview?.tables.map((table) => [roomOf(table.roomId), table.number, table.status]);
  };
  for (const tableId of ["table_1", "table_2"]) await takeOrder(db, { tableId }, "item_tacos");

  // Keeps a single table in the workspace. Both tables with an open order stay on the floor, while
  // those that are removed and empty go.
  await replaceWorkspace(db, buildWorkspace({ rooms, tables: tables.slice(1, 2) }));
  expect(await floor()).toEqual([
    ["Salón", "1", "occupied"],
    ["Salón", "2", "occupied"],
  ]);

  // Now the rooms go, and one table's row as well. Its order still points to it, so the bill must
  // show with a placeholder for the number as well as for the zone.
  await replaceWorkspace(db, buildWorkspace({ rooms: [], tables }));
  await withLocalTransaction(db, (tx) => tx.runAsync("DELETE FROM dining_tables WHERE id = 'table_2'"));
  expect(await floor()).toEqual([
    ["Sin zona", "1", "occupied"],
    ["Sin zona", "s/n", "occupied"],
  ]);

  // Once no order is open, nothing holds the removed places on the floor.
  await db.runAsync("UPDATE orders SET status = 'paid'");
  expect(await loadPosTableOverview(db)).toMatchObject({ rooms: [], tables: [] });
});

it("lists another device's delivery with its customer's record, once it has a product", async () => {
  await seedRows(db, "customers", { id: "customer_eva", name: "Eva", address: "Regina 40", active: 1 });
  // No delivery details are written for this order, which is how one taken on another device looks
  // here. Name and address can then come only from the customer's record.
  await sendOrder(db, { serviceType: "delivery", customerId: "customer_eva" }, "item_beer");
  // Open, but with no line, payment or delivery details, so it meets neither condition of the
  // delivery list.
  await seedRows(db, "orders", { id: "hung_up", service_type: "delivery", status: "open" });

  expect((await loadPosTableOverview(db))?.deliveryOrders).toMatchObject([
    { customerName: "Eva", address: "Regina 40", takenElsewhere: true, deliveryStatus: "out_for_delivery" },
  ]);
});

it("lists takeout and delivery orders with their online origin, even with no floor", async () => {
  await db.runAsync("DELETE FROM dining_tables");
  // The note carries both the online id and the name, and no customer record is linked.
  const online = { orderNote: "Pedido publico: pub_1 · Ana" };
  const takeout = await takeOrder(db, online, "item_beer", { menuItemId: "item_tacos", quantity: 3 });
  // Cancels the beer, the first line, so the item count is the 3 tacos and not 4.
  await updateById(db, "order_lines", takeout.lineId, { status: "cancelled" });
  await seedRows(db, "customers", { id: "customer_luis", name: "Luis", active: 1 });
  await takeOrder(db, { customerId: "customer_luis" }, "item_beer");
  const delivery = await takeOrder(db, { serviceType: "delivery" }, "item_beer");
  // With details on this device, the name, the driver and the online id come from here, not from
  // the order's note.
  await seedRows(db, "order_delivery_details", {
    order_id: delivery.orderId,
    customer_name: "Eva",
    delivery_status: "preparing",
    driver_user_id: "user_server",
    notes: "Referencia: azul - Pedido publico: pub_2",
  });

  // The newest comes first, so folio 002 stands before 001.
  expect(await loadPosTableOverview(db)).toMatchObject({
    takeoutOrders: [
      { folio: "002", customerName: "Luis", publicOrderId: null },
      { folio: "001", customerName: "Ana", publicOrderId: "pub_1", itemCount: 3 },
    ],
    deliveryOrders: [{ customerName: "Eva", driverName: "server", publicOrderId: "pub_2", total: 5000 }],
  });
  expect(await loadPublicOrderIdForOrder(db, takeout.orderId)).toBe("pub_1");
  expect(await loadPublicOrderIdForOrder(db, delivery.orderId)).toBe("pub_2");
});

it("lists an order to go as unsent while one of its dishes is", async () => {
  for (const serviceType of ["takeout", "delivery"] as const) {
    const { lineId } = await sendOrder(db, { serviceType }, "item_beer", "item_tacos");
    // One line goes back to draft after the order was sent. The draft check comes first in the
    // status expression, so it wins over the order's stored status.
    await updateById(db, "order_lines", lineId, { status: "draft" });
  }
  expect(await loadPosTableOverview(db)).toMatchObject({
    takeoutOrders: [{ status: "open" }],
    deliveryOrders: [{ status: "open" }],
  });
});

it("lists a platform's order until it is handed over", async () => {
  const { orderId } = await sendOrder(
    db,
    { serviceType: "delivery", orderNote: "Sofía" },
    "item_tacos",
    "item_beer",
  );
  // The source alone moves the order: it leaves the restaurant's own deliveries and joins the
  // platform list.
  await updateById(db, "orders", orderId, { source: "rappi" });
  // A platform need not say when its lines were sent, and then no ticket claims them.
  await db.runAsync("UPDATE order_lines SET sent_at = NULL");
  const listed = async () => (await loadPosTableOverview(db))?.platformOrders;

  expect(await listed()).toMatchObject([{ source: "rappi", customerName: "Sofía", itemCount: 2 }]);
  expect((await loadPosTableOverview(db))?.deliveryOrders).toEqual([]);
  // Handing it over must also serve the lines that no ticket claims, as the last check shows.
  await markPlatformOrderDelivered(db, orderId);
  expect(await listed()).toEqual([]);
  expect(await rowsOf(db, "order_lines")).toMatchObject([{ status: "served" }, { status: "served" }]);
});

it("reads the floor and the day's blockers without walking past sales or platform orders", async () => {
  // Drops what the setup ran, so that only the two reads below are examined.
  db.statements.length = 0;
  await loadPosTableOverview(db);
  await loadCashDayReport(db, { branchId: "branch_centro", businessDate: "2026-03-10" });

  const indexes = new Set<string>();
  // `splice(0)` empties the record as it takes the statements, so the EXPLAIN queries run in the
  // loop are not examined themselves.
  for (const sql of db.statements.splice(0).filter((sql) => sql.includes("FROM orders"))) {
    // A plan can be had without real values, but each placeholder needs something bound.
    const unbound = [...sql.matchAll(/\?/g)].map(() => null);
    for (const { detail } of await db.getAllAsync<{ detail: string }>(`EXPLAIN QUERY PLAN ${sql}`, unbound)) {
      const readsHistory = /^(SCAN|SEARCH) (o|order_lines|payments|kitchen_tickets)\b/.test(detail);
      // A search by `id` or `order_id` touches one order's rows and is let through. Any other
      // access is noted by its index, or by the whole plan line when it has none, so a full scan
      // shows up in the failed comparison.
      if (readsHistory && !/\((order_)?id=\?/.test(detail))
        indexes.add(detail.match(/INDEX (\w+)/)?.[1] ?? detail);
    }
  }
  // The complete set of indexes allowed as a way in. A query that starts from another one fails
  // here, even if its results are right.
  expect([...indexes].sort()).toEqual([
    "idx_kitchen_tickets_unserved",
    "idx_orders_open_at_table",
    "idx_orders_own_open",
  ]);
});

it("lists paid tables, the last closed first, with every counted payment", async () => {
  const last = await takeOrder(db, { tableId: "table_1" }, "item_tacos");
  const earlier = await takeOrder(db, { tableId: "table_2" }, "item_tacos");
  // The approved 4000 and the external 6000 add up to the 10000 due, in two payments. The
  // cancelled 9000 counts in neither figure; if it did, the bill would be overpaid.
  await seedLinePayment(db, last, 4000, "approved");
  await seedLinePayment(db, last, 6000, "registered_external");
  await seedLinePayment(db, last, 9000, "cancelled");
  // The order taken first is closed last, so the expected order can come only from the closing
  // time.
  await updateById(db, "orders", last.orderId, { status: "paid", closed_at: "2026-03-10T20:00:00.000Z" });
  await updateById(db, "orders", earlier.orderId, { status: "paid", closed_at: "2026-03-10T19:00:00.000Z" });

  expect(await loadClosedTableOrderSummaries(db)).toMatchObject([
    { tableNumber: "1", roomName: "Salón", customerName: "", paidAmount: 10000, paymentCount: 2 },
    { tableNumber: "2", paidAmount: 0, paymentCount: 0 },
  ]);
  // A limit of 0 still gives one row, not none and not the default 40.
  expect(await loadClosedTableOrderSummaries(db, { limit: 0 })).toHaveLength(1);
  // Skips the table closed last. Neither bill is to be settled, so the offset alone decides what
  // is left.
  expect(await loadClosedTableOrderSummaries(db, { offset: 1 })).toMatchObject([{ tableNumber: "2" }]);
});

it("names whom an order to go is for, among the bills to settle", async () => {
  const online = { serviceType: "takeout", orderNote: "Pedido publico: pub_1 · Ana" } as const;
  // Receives 12000 for a bill of 10000. A takeout order can't be among the paid tables, so it is
  // listed only because of the 2000 too much.
  await seedLinePayment(db, await takeOrder(db, online, "item_tacos"), 12000);

  expect(await loadClosedTableOrderSummaries(db)).toMatchObject([{ customerName: "Ana" }]);
});
