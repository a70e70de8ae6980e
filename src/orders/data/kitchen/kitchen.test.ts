/*
 * Takes orders through the kitchen against a test database: drafts are sent, tickets are cooked,
 * made ready, served and recalled, and lines are served from the waiter's side. Each test builds
 * an order with the helpers, calls the functions under test and reads orders, lines, tickets,
 * print jobs or stock back from the tables. Ticket and lines must agree, so a step on a ticket is
 * checked on its lines, and a step on a line on its ticket. The clock is moved by hand, because
 * the text of the send time ties a round of lines to its tickets.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import {
  COMBO_WITH_BEER,
  createOrderingRestaurant,
  expectNoChange,
  expectRefusal,
  orderDetails,
  printJobs,
  rowsOf,
  sendOrder,
  stockOf,
  TACOS_WITH_CHEESE,
  takeOrder,
} from "#dev/testing/testOrders.ts";
import { updateById } from "#src/store/database/sql.ts";
import { cancelOrderLineWithReason } from "../lines/lineCancellation.ts";
import { correctOrderLine } from "../lines/lineCorrection.ts";
import { mergeOrderIntoTable } from "../tables/mergeOrders.ts";
import { loadKdsTickets } from "./kdsQueries.ts";
import {
  markKitchenTicketLineReady,
  markPlatformOrderDelivered,
  recallKitchenTicket,
  updateKitchenTicketStatus,
} from "./kitchenTickets.ts";
import { sendOrderToKitchen } from "./sendToKitchen.ts";
import { markOrderLineServed, markOrderServed, markTakeoutOrderServed, wereCorrected } from "./serving.ts";

/**
 * Written the way `toISOString` writes an instant, since the tables hold times as text and the
 * assertions compare them as text.
 */
const NOON = "2026-03-10T18:00:00.000Z";
const LATER = "2026-03-10T18:30:00.000Z";

let db: TestDatabase;

// The clock is set before the restaurant is made, so that whatever a test stamps bears NOON until
// it moves the clock itself.
beforeEach(async () => {
  vi.setSystemTime(NOON);
  db = await createOrderingRestaurant();
});

afterEach(() => vi.useRealTimers());

/**
 * Reads the order afresh on each call, so two calls around a step show what that step stored.
 */
async function statuses(orderId: string) {
  const { order, lines } = await orderDetails(db, orderId);
  return { order: order.status, lines: lines.map((line) => line.status) };
}

describe("sending", () => {
  // Five lines give three groups: tacos, combo and water share the kitchen's main course, the beer
  // goes to the bar, and the flan is a course of its own.
  it("makes one ticket and one print job per area and course, or nothing at all", async () => {
    const products = ["item_tacos", "item_beer", COMBO_WITH_BEER, "item_flan", "item_water"];
    const { orderId } = await takeOrder(db, { tableId: "table_1" }, ...products);

    await expectAllOrNothing(db, () => sendOrderToKitchen(db, orderId));

    // Each ticket is due its own group's minutes after the send: 15 for the main course makes
    // 18:15, 5 for the bar makes 18:05.
    expect(await rowsOf(db, "kitchen_tickets")).toMatchObject([
      { preparation_area_id: "area_kitchen", course: "main", expected_ready_at: "2026-03-10T18:15:00.000Z" },
      { station: "bar", course: "beverage", expected_ready_at: "2026-03-10T18:05:00.000Z" },
      { course: "dessert", status: "new", created_at: NOON, sync_status: "pending" },
    ]);
    // The bar has no printer, yet its job is stored with a null `printer_id`, so the ticket is not
    // lost from the queue.
    expect(await printJobs(db)).toMatchObject([
      { printer_id: "printer_kitchen", payload: { orderId, course: "main", expectedPrepMinutes: 15 } },
      { printer_id: null, payload: { station: "bar", preparationAreaName: "Barra" } },
      { type: "kitchen_ticket", status: "pending", created_at: NOON },
    ]);
    const { order, lines } = await orderDetails(db, orderId);
    expect(order).toMatchObject({ status: "sent", sent_at: NOON });
    expect(lines).toMatchObject(products.map(() => ({ status: "sent", sentAt: NOON, firedAt: NOON })));
    // No draft is left, so a repeated send returns before it writes: no second ticket, no second
    // job.
    await expectNoChange(db, () => sendOrderToKitchen(db, orderId));
  });
});

describe("a ticket", () => {
  it("moves its own lines, and not those of another area, course or round", async () => {
    const products = ["item_tacos", "item_water", "item_beer", "item_flan"];
    const { orderId, ticketId } = await sendOrder(db, { tableId: "table_1" }, ...products);
    // The second round needs another instant. Sent at NOON too, its tacos would match the first
    // ticket by area, course and time, and would move with it.
    vi.setSystemTime(LATER);
    await sendOrder(db, { orderId }, "item_tacos");

    await updateKitchenTicketStatus(db, ticketId, "ready");
    // The water moves along with the tacos because both are on the first ticket; the last entry is
    // the second round's tacos.
    expect((await statuses(orderId)).lines).toEqual(["ready", "ready", "sent", "sent", "sent"]);
    // A ticket may go back: its ready lines return to preparation, and `started_at` is filled now,
    // as the ticket skipped cooking the first time.
    await updateKitchenTicketStatus(db, ticketId, "cooking");
    expect((await statuses(orderId)).lines[0]).toBe("in_preparation");
    await updateKitchenTicketStatus(db, ticketId, "served");

    expect(await statuses(orderId)).toEqual({
      order: "sent",
      lines: ["served", "served", "sent", "sent", "sent"],
    });
    const [ticket] = await rowsOf(db, "kitchen_tickets");
    expect(ticket).toMatchObject({ status: "served", started_at: LATER, ready_at: LATER, served_at: LATER });
    // The second round was sent at LATER, but the order keeps the instant of its first send.
    expect((await orderDetails(db, orderId)).order.sent_at).toBe(NOON);
    // Serving by the ticket deducts no stock, so the 10 units of meat are untouched; serving from
    // the waiter's side does deduct.
    expect(await stockOf(db, "ing_meat")).toBe(10);
  });

  it("is ready once its last line is, whatever foreign ids are passed", async () => {
    const products = ["item_tacos", TACOS_WITH_CHEESE, COMBO_WITH_BEER, "item_beer"];
    const { orderId, ticketId, lineIds } = await sendOrder(db, {}, ...products);
    const [first, second, third = "", beer] = lineIds;
    const markReady = (id: string) => markKitchenTicketLineReady(db, ticketId, id);

    // Split at the plus sign, this holds no id at all, so the call gives null and writes nothing.
    expect(await markReady(" + ")).toBeNull();
    // Stands for several identical lines shown as one. The beer's id is on the bar's ticket and is
    // filtered out, and the third line is still to cook, so the ticket is only cooking.
    expect(await markReady(`${first}+ ${second}+${beer}`)).toEqual({ ticketId, status: "cooking" });
    expect(await markReady(third)).toEqual({ ticketId, status: "ready" });
    expect((await statuses(orderId)).lines).toEqual(["ready", "ready", "ready", "sent"]);
    await updateKitchenTicketStatus(db, ticketId, "served");
    // Once served, the ticket has no line left on the display, and a late tap must not bring it
    // back.
    expect(await markReady(third)).toBeNull();
  });

  it.each(["served", "cancelled"])(
    "is served when its last line is %s, and can be recalled",
    async (fate) => {
      const { orderId, ticketIds, lineIds } = await sendOrder(
        db,
        {},
        "item_beer",
        "item_tacos",
        TACOS_WITH_CHEESE,
      );
      const [beer = "", first = "", last = ""] = lineIds;
      const cancellation = { reason: "Error", wasPrepared: false, authorizedByUserId: "user_manager" };
      await markOrderLineServed(db, beer);
      await markOrderLineServed(db, first);
      // The beer was the bar ticket's only line, so that ticket is finished; the kitchen's still
      // waits for its last line.
      expect(await rowsOf(db, "kitchen_tickets")).toMatchObject([{ status: "served" }, { status: "new" }]);
      // With both tickets marked as synced, a later `pending` shows which of them was written
      // again. The bar's must stay as it was.
      await db.runAsync("UPDATE kitchen_tickets SET sync_status = 'synced'");
      vi.setSystemTime(LATER);

      if (fate === "served") await markOrderLineServed(db, last);
      else await cancelOrderLineWithReason(db, { ...cancellation, lineId: last });

      expect(await rowsOf(db, "kitchen_tickets")).toMatchObject([
        { served_at: NOON, sync_status: "synced" },
        { status: "served", served_at: LATER, sync_status: "pending" },
      ]);
      expect((await statuses(orderId)).order).toBe("sent");
      // The recall touches served lines of this ticket only: the beer stays served on its own
      // ticket, and a cancelled line stays cancelled.
      await recallKitchenTicket(db, ticketIds[1] ?? "");
      const lines = ["served", "ready", fate === "served" ? "ready" : "cancelled"];
      expect(await statuses(orderId)).toEqual({ order: "sent", lines });
    },
  );

  it("makes a takeout order chargeable when served, and takes that back when recalled", async () => {
    const { orderId, ticketIds, ticketId } = await sendOrder(db, {}, "item_tacos", "item_beer");
    // A ticket that was not served has nothing to recall, so the call leaves every row alone.
    await expectNoChange(db, () => recallKitchenTicket(db, ticketId));

    const orderStatuses = [];
    // The status is noted after each ticket: the first leaves a line unserved and the order stays
    // sent, and only the second makes it chargeable.
    for (const id of ticketIds) {
      await updateKitchenTicketStatus(db, id, "served");
      orderStatuses.push((await statuses(orderId)).order);
    }
    await recallKitchenTicket(db, ticketId);

    expect(orderStatuses).toEqual(["sent", "ready_for_payment"]);
    expect(await statuses(orderId)).toEqual({ order: "sent", lines: ["ready", "served"] });
    const [ticket] = await rowsOf(db, "kitchen_tickets");
    expect(ticket).toMatchObject({ status: "ready", served_at: null, recalled_at: NOON });
  });
});

describe("serving", () => {
  it.each(["sent", "ready_for_payment"])(
    "serves a %s table, deducts its stock and syncs it",
    async (status) => {
      const { orderId } = await sendOrder(db, { tableId: "table_1" }, "item_tacos", "item_beer");
      // Set by hand so that the order's return to `pending` can only come from the serving.
      await updateById(db, "orders", orderId, { status, sync_status: "synced" });

      await markOrderServed(db, orderId);

      expect(await orderDetails(db, orderId)).toMatchObject({
        order: { status, sync_status: "pending" },
        lines: [{ status: "served", servedAt: NOON }, { status: "served" }],
      });
      expect(await rowsOf(db, "kitchen_tickets")).toMatchObject([{ status: "served" }, { served_at: NOON }]);
      // One order of tacos takes 0.25 of the meat: 10 - 0.25 = 9.75.
      expect(await stockOf(db, "ing_meat")).toBe(9.75);
    },
  );

  it("serves what the waiter sees, and no dish or correction that came since", async () => {
    const { orderId, lineId } = await sendOrder(db, { tableId: "table_1" }, "item_tacos", "item_beer");
    await takeOrder(db, { orderId }, "item_flan");
    // What the waiter's screen holds: tacos and beer as sent, one flan still a draft. What follows
    // happens behind that screen.
    const { lines: shown } = await orderDetails(db, orderId);
    vi.setSystemTime(LATER);
    await sendOrder(db, { orderId }, "item_flan");
    await takeOrder(db, { orderId }, "item_water");
    const correction = { reason: "Error", authorizedByUserId: "user_manager" };
    await correctOrderLine(db, { ...correction, lineId, quantity: 3 });

    await markOrderServed(db, orderId, shown);

    // Only the beer is unchanged since the snapshot. The tacos were corrected to 3, the flan was a
    // draft then and has since been sent as 2, and the water was never sent.
    expect((await statuses(orderId)).lines).toEqual(["sent", "served", "sent", "draft"]);
    expect(await loadKdsTickets(db)).toMatchObject([
      { lines: [{ quantity: 3 }] },
      { course: "dessert", lines: [{ quantity: 2 }] },
    ]);
    // The old snapshot differs from the stored tacos, while lines read just now cannot.
    expect(await wereCorrected(db, shown)).toBe(true);
    expect(await wereCorrected(db, (await orderDetails(db, orderId)).lines)).toBe(false);
  });

  it("serves what the waiter sees on a bill that a colleague has joined to another", async () => {
    const { orderId: receiver } = await sendOrder(db, { tableId: "table_2" }, "item_flan");
    const { orderId } = await sendOrder(db, { tableId: "table_1" }, "item_tacos");
    const { lines: shown } = await orderDetails(db, orderId);
    const merge = { sourceOrderId: orderId, targetTableId: "table_2", authorizedByUserId: "user_manager" };
    await mergeOrderIntoTable(db, merge);

    // The id is still that of the joined order, though its line now belongs to table 2's bill; the
    // shown lines lead to it there.
    await markOrderServed(db, orderId, shown);
    expect((await statuses(receiver)).lines).toEqual(["sent", "served"]);
  });

  it.each([markTakeoutOrderServed, markPlatformOrderDelivered])(
    "makes a takeout order chargeable (%o)",
    async (handOver) => {
      const { orderId } = await sendOrder(db, {}, "item_water");
      await handOver(db, orderId);
      expect((await statuses(orderId)).order).toBe("ready_for_payment");
    },
  );

  it("serves a takeout order once", async () => {
    const { orderId } = await sendOrder(db, {}, "item_water");
    await markTakeoutOrderServed(db, orderId);
    // Marked as synced first, so that even a repeated serving that only set the order to `pending`
    // again would count as a change.
    await updateById(db, "orders", orderId, { sync_status: "synced" });
    await expectNoChange(db, () => markTakeoutOrderServed(db, orderId));
  });

  // The line is a draft in all three cases, so the order's status alone decides the message; on a
  // paid order being closed comes first.
  it.each([
    ["open", "Envia la orden a cocina antes de marcarla servida."],
    ["sent", "Envia todos los productos pendientes antes de marcar la orden servida."],
    ["paid", "La orden ya esta cerrada."],
  ])("refuses a %s order with an unsent line", async (status, message) => {
    const { orderId } = await takeOrder(db, { tableId: "table_1" }, "item_tacos");
    await updateById(db, "orders", orderId, { status });
    await expectRefusal(db, () => markOrderServed(db, orderId), message);
  });

  it("serves one sent line of several without touching its ticket or its order's status", async () => {
    const { orderId, lineId } = await takeOrder(db, {}, "item_tacos", TACOS_WITH_CHEESE);
    const serve = () => markOrderLineServed(db, lineId);
    await expectRefusal(db, serve, "Envia el producto a cocina antes de marcarlo servido.");
    await sendOrderToKitchen(db, orderId);

    await serve();

    expect(await statuses(orderId)).toEqual({ order: "sent", lines: ["served", "sent"] });
    // The second tacos are still to cook, so the ticket stays new although stock was already
    // deducted for the served line.
    expect(await rowsOf(db, "kitchen_tickets")).toMatchObject([{ status: "new" }]);
    expect(await stockOf(db, "ing_meat")).toBe(9.75);
    await updateById(db, "order_lines", lineId, { status: "cancelled" });
    await expectRefusal(db, serve, "Un producto cancelado no se puede marcar servido.");
    await expectRefusal(
      db,
      () => markOrderLineServed(db, "line_gone"),
      "El producto no existe en la cuenta.",
    );
  });
});
