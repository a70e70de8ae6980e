/*
 * Checks what the kitchen display reads from the database: open tickets, the recall list, the dish
 * totals and a cook's areas. Orders get there in two ways, sent from this device or restored from
 * server records, and the tests then alter lines, tickets or orders and query again. The clock is
 * set before each test, so times and minutes can be compared exactly.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import { CHANGED_AT, OCCURRED_AT, restore, serverRecord } from "#dev/testing/serverRecords.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import { createOrderingRestaurant, rowsOf, sendOrder, TACOS_WITH_CHEESE } from "#dev/testing/testOrders.ts";
import { buildPublicOrderNote } from "#src/customers/rules/publicOrderNote.ts";
import { type SqlRow, updateById } from "#src/store/database/sql.ts";
import { loadKdsDashboard, loadKdsTickets, loadUserPreparationAreaIds } from "./kdsQueries.ts";
import { updateKitchenTicketStatus } from "./kitchenTickets.ts";
import { markOrderLineServed } from "./serving.ts";

let db: TestDatabase;

beforeEach(async () => {
  // Fake timers are not switched on, so this sets only the date and real timers go on running.
  vi.setSystemTime("2026-03-10T18:00:00.000Z");
  db = await createOrderingRestaurant();
});

afterEach(() => vi.useRealTimers());

it("shows timed tickets with identical lines merged, and counts the dishes", async () => {
  const twoWithCheese = { ...TACOS_WITH_CHEESE, quantity: 2 };
  const withNote = { ...TACOS_WITH_CHEESE, notes: "dorados" };
  const products = [twoWithCheese, "item_tacos", TACOS_WITH_CHEESE, withNote, "item_beer"];
  const { lineIds } = await sendOrder(db, { tableId: "table_2" }, ...products);

  // Read seven minutes after sending. Five minutes left put the tacos' due time at 18:12, and two
  // minutes late put the beer's at 18:05.
  const { tickets, allDay } = await loadKdsDashboard(db, "2026-03-10T18:07:00.000Z");

  // The first and third products share dish, modifier and lack of notes, so they become one line
  // of 2 + 1 = 3 whose id joins both line ids with a plus. A different modifier or a note keeps a
  // line apart.
  expect(tickets).toMatchObject([
    {
      tableNumber: "2",
      openedByDisplayName: "server",
      elapsedMinutes: 7,
      dueInMinutes: 5,
      lines: [
        { id: `${lineIds[0]}+${lineIds[2]}`, quantity: 3, modifiers: [{ name: "Queso" }] },
        { quantity: 1, modifiers: [] },
        { quantity: 1, notes: "dorados" },
      ],
    },
    { station: "bar", timingState: "overdue", lateMinutes: 2 },
  ]);
  // The totals go by dish and ignore modifiers and notes: 3 + 1 + 1 = 5 tacos.
  expect(allDay).toMatchObject([
    { name: "Tacos", quantity: 5 },
    { name: "Cerveza", quantity: 1 },
  ]);
});

it("takes a ticket's status from its unserved lines, and offers it for recall once there are none", async () => {
  const { lineIds } = await sendOrder(db, {}, "item_tacos", TACOS_WITH_CHEESE);
  const [plain = "", withCheese = ""] = lineIds;

  await markOrderLineServed(db, plain);
  // Only the line is written, not its ticket, so the "ready" expected below can come from nowhere
  // but the line.
  await updateById(db, "order_lines", withCheese, { status: "ready" });
  expect(await loadKdsTickets(db)).toMatchObject([{ status: "ready", lines: [{ id: withCheese }] }]);

  await markOrderLineServed(db, withCheese);
  // With no line left in the kitchen the ticket moves to the recall list, which shows its served
  // lines, both of them here.
  expect(await loadKdsDashboard(db)).toMatchObject({
    tickets: [],
    recallTickets: [{ status: "served", lines: [{ id: plain }, { id: withCheese }] }],
    allDay: [],
  });
});

it("hides a restored ticket only while it has a twin", async () => {
  const { ticketId } = await sendOrder(db, {}, "item_tacos");
  const [original] = await rowsOf<SqlRow>(db, "kitchen_tickets");
  // The twin is the same row under another id, so it claims the same order, area and lines as the
  // original.
  await seedRows(db, "kitchen_tickets", { ...original, id: "restore_ticket_1" });

  expect(await loadKdsTickets(db)).toMatchObject([{ id: ticketId }]);
  // With the original gone, the restored copy is the only ticket for these dishes and must no
  // longer be hidden.
  await db.runAsync("DELETE FROM kitchen_tickets WHERE id = ?", ticketId);
  expect(await loadKdsTickets(db)).toMatchObject([{ id: "restore_ticket_1" }]);
});

// The first dish has no sending time and the second has a later one, yet both belong on one ticket
// that carries the order's time.
it("shows all dishes of a delivery company's order, sent at whatever time or none, until it is cancelled", async () => {
  const dish = { menuItemId: "item_tacos", preparationAreaId: "area_kitchen", status: "sent" };
  const lines = [
    { ...dish, id: "first", name: "Tacos" },
    { ...dish, id: "added", name: "Gringa", sentAt: "2026-03-10T18:05:00.000Z" },
  ];
  const order = (status: string, occurredAt = OCCURRED_AT) =>
    serverRecord("order", "rappi_1", { source: "rappi", status, lines }, { occurredAt });
  await restore(db, order("sent"));
  // The same order arriving again must not add a second ticket.
  await restore(db, order("sent", CHANGED_AT));
  const ticket = { createdAt: OCCURRED_AT, lines: [{ id: "first" }, { id: "added" }] };
  expect(await loadKdsTickets(db)).toMatchObject([ticket]);

  // The lines still say "sent" here. Only the order's own status, together with its having a
  // source, takes them out of both lists.
  await restore(db, order("cancelled"));
  expect([...(await loadKdsTickets(db)), ...(await loadKdsDashboard(db)).tickets]).toEqual([]);
});

it("shows what was sent after a dish that is cancelled, in an order that came without its tickets", async () => {
  const dish = { menuItemId: "item_tacos", preparationAreaId: "area_kitchen", name: "Tacos" };
  const first = { ...dish, id: "first", status: "cancelled", sentAt: OCCURRED_AT };
  const second = { ...dish, id: "second", status: "sent", sentAt: CHANGED_AT };
  const order = (...lines: object[]) =>
    serverRecord("order", "order_1", { serviceType: "takeout", status: "sent", lines });
  // The first record has one sent dish. The second cancels it and brings another, sent at a
  // different time, which must still find a ticket to appear on.
  await restore(db, order({ ...first, status: "sent" }));
  await restore(db, order(first, second));
  expect(await loadKdsTickets(db)).toMatchObject([{ lines: [{ id: "second" }] }]);
});

it("names the customer of an order to go, wherever it was taken", async () => {
  await seedRows(db, "customers", { id: "ana", name: "Ana", active: 1 });
  await sendOrder(db, { tableId: "table_1", customerId: "ana" }, "item_tacos");
  await sendOrder(db, { customerId: "ana" }, "item_tacos");
  await sendOrder(db, { orderNote: buildPublicOrderNote("pub_1", "Luis") }, "item_tacos");
  const { orderId } = await sendOrder(db, { serviceType: "delivery", orderNote: "Sofía" }, "item_tacos");
  await updateById(db, "orders", orderId, { source: "rappi" });
  const names = (await loadKdsTickets(db)).map(({ customerName }) => customerName);
  // The order at a table gets no name although it has a customer, since names are looked up only
  // for orders without a table. The others take theirs from the customer's record, the public
  // order note and, for a delivery company, the plain note. All were sent at the same instant, so
  // the row id keeps them in this order.
  expect(names).toEqual(["", "Ana", "Luis", "Sofía"]);
});

it("filters by station and by the cook's areas", async () => {
  await sendOrder(db, {}, "item_tacos", "item_beer");
  await seedRows(db, "user_preparation_area_access", {
    user_id: "user_kitchen",
    preparation_area_id: "area_bar",
  });
  // The blank id is trimmed away before the query and leaves area_bar as the only filter.
  const preparationAreaIds = [" ", ...(await loadUserPreparationAreaIds(db, "user_kitchen"))];

  expect((await loadKdsDashboard(db, { preparationAreaIds })).tickets).toMatchObject([{ station: "bar" }]);
  await seedRows(db, "branches", { id: "branch_other", name: "Otra" });
  await updateById(db, "preparation_areas", "area_bar", { branch_id: "branch_other" });
  // The access row is still there, but the area now belongs to another branch than this device's.
  expect(await loadUserPreparationAreaIds(db, "user_kitchen")).toEqual([]);
  // A list of nothing but blanks counts as no list, so every area is allowed and only the station
  // narrows the result.
  expect(await loadKdsTickets(db, "kitchen", { preparationAreaIds: [""] })).toMatchObject([
    { course: "main" },
  ]);
});

it("offers the twenty tickets served last for recall", async () => {
  const ticketIds: string[] = [];
  // One more than the recall list holds, so that exactly one must drop out.
  while (ticketIds.length < 21) ticketIds.push((await sendOrder(db, {}, "item_tacos")).ticketId);
  // Served in reverse, a second apart, the first ticket sent is the last one served. Sorting by
  // creation instead of serving would then give a different list.
  for (const ticketId of ticketIds.toReversed()) {
    vi.setSystemTime(Date.now() + 1000);
    await updateKitchenTicketStatus(db, ticketId, "served");
  }

  const { recallTickets } = await loadKdsDashboard(db);

  // Latest served first is the sending order again, and the ticket at index 20, served before all
  // others, is the one left out.
  expect(recallTickets.map((ticket) => ticket.id)).toEqual(ticketIds.slice(0, 20));
});
