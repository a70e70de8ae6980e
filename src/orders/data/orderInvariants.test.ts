/*
 * Runs random sequences of order operations on a test database and checks the same rules after
 * every step, whether the operation succeeded or was refused. A step holds only an operation name
 * and numbers; pickTarget turns the numbers into ids of rows that exist at that moment, and
 * OPERATIONS passes them to the real function. The rules are that stored totals equal the
 * calculated ones, that an order not marked pending has not changed, and that no foreign key
 * dangles.
 */
import * as fc from "fast-check";
import { expect, it } from "vitest";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import {
  COMBO_WITH_BEER,
  createOrderingRestaurant,
  orderDetails,
  rowsOf,
  sendOrder,
  TACOS_WITH_CHEESE,
} from "#dev/testing/testOrders.ts";
import type { OrderDetails } from "../rules/orderRecords.ts";
import {
  markKitchenTicketLineReady,
  recallKitchenTicket,
  updateKitchenTicketStatus,
} from "./kitchen/kitchenTickets.ts";
import { sendOrderToKitchen } from "./kitchen/sendToKitchen.ts";
import { markOrderLineServed, markOrderServed } from "./kitchen/serving.ts";
import { addMenuItemToOrder } from "./lines/addMenuItem.ts";
import { applyOrderDiscount, applyOrderLineDiscount } from "./lines/discounts.ts";
import { cancelOrderLineWithReason } from "./lines/lineCancellation.ts";
import { correctOrderLine } from "./lines/lineCorrection.ts";
import { updateOrderGuestCount, updateOrderLineQuantity } from "./orderEdits.ts";
import { mergeOrderIntoTable } from "./tables/mergeOrders.ts";
import { moveOrderToTable } from "./tables/moveOrder.ts";
import { transferOrderToWaiter } from "./tables/transferOrder.ts";

type Target = { orderId: string; lineId: string; ticketId: string; tableId: string; n: number };

const by = { reason: "Prueba", authorizedByUserId: "user_manager" };

const OPERATIONS = {
  addPlain: (db, { orderId }) => addMenuItemToOrder(db, { orderId, menuItemId: "item_beer" }),
  addModified: (db, { tableId }) => addMenuItemToOrder(db, { tableId, ...TACOS_WITH_CHEESE }),
  addCombo: (db, { tableId }) => addMenuItemToOrder(db, { tableId, ...COMBO_WITH_BEER }),
  // With n from 0 to 3, a 0 deletes the line through the same path as remove.
  quantity: (db, { lineId, n }) => updateOrderLineQuantity(db, lineId, n),
  remove: (db, { lineId }) => updateOrderLineQuantity(db, lineId, 0),
  guests: (db, { orderId, n }) => updateOrderGuestCount(db, orderId, n),
  send: (db, { orderId }) => sendOrderToKitchen(db, orderId),
  cook: (db, { ticketId }) => updateKitchenTicketStatus(db, ticketId, "cooking"),
  lineReady: (db, { ticketId, lineId }) => markKitchenTicketLineReady(db, ticketId, lineId),
  serveTicket: (db, { ticketId }) => updateKitchenTicketStatus(db, ticketId, "served"),
  recall: (db, { ticketId }) => recallKitchenTicket(db, ticketId),
  serveLine: (db, { lineId }) => markOrderLineServed(db, lineId),
  serveOrder: (db, { orderId }) => markOrderServed(db, orderId),
  // The amounts are 0, 7001, 14002 or 21003, so a discount of zero is tried as well.
  discount: (db, { orderId, n }) => applyOrderDiscount(db, { ...by, orderId, amount: n * 7001 }),
  lineDiscount: (db, { lineId, n }) => applyOrderLineDiscount(db, { ...by, lineId, amount: n * 3001 }),
  // An n of 0 or 1 cancels the line as unprepared, 2 or 3 as prepared.
  cancel: (db, { lineId, n }) => cancelOrderLineWithReason(db, { ...by, lineId, wasPrepared: n > 1 }),
  correct: (db, { lineId, n }) => correctOrderLine(db, { ...by, lineId, quantity: n, modifierIds: [] }),
  move: (db, { orderId, tableId }) => moveOrderToTable(db, { ...by, orderId, targetTableId: tableId }),
  merge: (db, { orderId, tableId }) =>
    mergeOrderIntoTable(db, { ...by, sourceOrderId: orderId, targetTableId: tableId }),
  transfer: (db, { orderId }) => transferOrderToWaiter(db, { ...by, orderId, targetUserId: "user_owner" }),
} satisfies Record<string, (db: TestDatabase, target: Target) => Promise<unknown>>;

const anyStep = fc.record({
  operation: fc.constantFrom(...(Object.keys(OPERATIONS) as (keyof typeof OPERATIONS)[])),
  pick: fc.nat(1000),
  n: fc.nat(3),
});

/** A refusal is a Spanish sentence; anything else that is thrown is a fault. */
const REFUSAL = /^(La|El|Un|Es|Esa|Ese|Esta|No se|Solo|Envia|Elige|Quita) .*\.$/;

/**
 * One pick indexes all three tables: 7 takes index 1 of three orders but index 2 of five lines, so
 * the line or ticket may belong to another order. In an empty table the remainder is NaN, the
 * lookup gives undefined and the fallback id is passed on. The table ids run from table_1 to
 * table_4.
 */
async function pickTarget(db: TestDatabase, pick: number, n: number): Promise<Target> {
  const pickFrom = async (table: string) => {
    const rows = await rowsOf<{ id: string }>(db, table);
    return rows[pick % rows.length]?.id ?? "";
  };
  return {
    orderId: await pickFrom("orders"),
    lineId: await pickFrom("order_lines"),
    ticketId: await pickFrom("kitchen_tickets"),
    tableId: `table_${n + 1}`,
    n,
  };
}

async function allOrders(db: TestDatabase): Promise<OrderDetails[]> {
  const orders = await rowsOf<{ id: string }>(db, "orders");
  return Promise.all(orders.map(({ id }) => orderDetails(db, id)));
}

it("whatever is done, stored totals match the lines, changes are synced and no row is orphaned", async () => {
  // A passing test covers 25 runs of 30 to 40 steps, 750 to 1000 operations in all.
  await fc.assert(
    fc.asyncProperty(fc.array(anyStep, { minLength: 30, maxLength: 40 }), async (steps) => {
      // Each run builds its own database, so a failing sequence can be replayed and shrunk without
      // leftovers from another.
      const db = await createOrderingRestaurant();
      await sendOrder(db, { tableId: "table_1" }, TACOS_WITH_CHEESE, "item_beer");
      await sendOrder(db, {}, "item_tacos");

      for (const { operation, pick, n } of steps) {
        // Clears the marks of earlier steps, so that a pending order below was marked by this
        // step. It comes before the snapshot, which must hold the same sync_status for the
        // comparison to work.
        await db.runAsync("UPDATE orders SET sync_status = 'synced'");
        const before = await allOrders(db);
        // A refusal does not end the run: the checks below still apply, and show whether a refused
        // operation left a change behind.
        await OPERATIONS[operation](db, await pickTarget(db, pick, n)).catch((error: Error) => {
          expect(error.message).toMatch(REFUSAL);
        });

        for (const [index, details] of (await allOrders(db)).entries()) {
          const { subtotal, tip, total } = details.totals;
          expect(details.order).toMatchObject({ subtotal, tip, total });
          // Orders are paired by position in the list. A new order has no earlier entry, so it
          // fails here unless it is pending.
          if (details.order.sync_status !== "pending") expect(details).toEqual(before[index]);
        }
        expect(await db.getAllAsync("PRAGMA foreign_key_check")).toEqual([]);
      }
    }),
    { numRuns: 25 },
  );
});
