/*
 * Seeds small restaurants row by row and compares what the report loaders return with figures
 * worked out by hand. The clock is a fixed evening, handed to the loaders, so that the edges of
 * the day and of the week can be tested to the minute. Small helpers fill the usual columns of a
 * row, and a test overrides those that matter to it. The last test looks at no figures: it takes
 * the statements that the loaders ran and checks SQLite's plan for each.
 */
import { expect, test } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import { march } from "#dev/testing/testCash.ts";
import { createTestDatabase } from "#dev/testing/testDatabase.ts";
import { createTestRestaurant, TEST_SCOPE, testBranch } from "#dev/testing/testRestaurant.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { SqlRow } from "#src/store/database/sql.ts";
import { EMPTY_TODAY_REPORT } from "../rules/builders/todayReport.ts";
import { loadManagerReport, loadPreviousDayGrossSales, loadTodayReport } from "./reportLoaders.ts";

/**
 * Makes the tenth the day of the report, and the fourth to the tenth its week.
 */
const NOW = march("10 20:00");
const CENTRO = TEST_SCOPE.branchId;
const ROMA = "branch_roma";

function createTwoBranches() {
  return createTestRestaurant({ branches: [testBranch(CENTRO), testBranch(ROMA)] });
}

/**
 * `columns` is spread last, here and in the helpers below, so a test can replace any usual value.
 */
function paidOrder(id: string, closedAt: string, columns: SqlRow = {}): SqlRow {
  return { id, status: "paid", service_type: "table", closed_at: march(closedAt), ...columns };
}

/**
 * The id is made of order, time and amount, so two payments of one order at the same minute need
 * different amounts.
 */
function payment(orderId: string, at: string, amount: number, columns: SqlRow = {}): SqlRow {
  const usual = { method: "cash", status: "approved", created_at: march(at) };
  return { id: `${orderId} ${at} ${amount}`, order_id: orderId, amount, ...usual, ...columns };
}

function line(id: string, orderId: string, name: string, columns: SqlRow = {}): SqlRow {
  const usual = { menu_item_id: "item_tacos", status: "served", quantity: 1, unit_price: 1000 };
  return { id, order_id: orderId, name, ...usual, ...columns };
}

/**
 * The payment equals the order's total, so figures taken from payments and from orders agree. One
 * branch can have one such sale per minute, because the id is made of both.
 */
async function seedSale(db: SqlHandle, at: string, total: number, branchId: string = CENTRO) {
  const id = `${branchId} ${at}`;
  await seedRows(db, "orders", paidOrder(id, at, { total, branch_id: branchId }));
  await seedRows(db, "payments", payment(id, at, total, { branch_id: branchId }));
}

// Without a restaurant there is no branch to resolve, and the loaders must still answer with zeros
// instead of failing.
test("a device without a restaurant has the empty report", async () => {
  const db = await createTestDatabase();
  expect(await loadManagerReport(db, NOW)).toMatchObject(EMPTY_TODAY_REPORT);
  expect(await loadPreviousDayGrossSales(db, NOW)).toBe(0);
  expect(EMPTY_TODAY_REPORT).toMatchObject({ avgTicket: 0, hourlySales: Array(24).fill(0) });
});

test("the day's sales are the counted payments of the local calendar day, tips included", async () => {
  const db = await createTestRestaurant();
  // The paid order was opened on the ninth and closed on the tenth, and counts for the tenth.
  await seedRows(
    db,
    "orders",
    paidOrder("paid", "10 23:30", {
      opened_at: march("09 22:00"),
      opened_by_user_id: "user_server",
      total: 12000,
    }),
    paidOrder("yesterday", "09 23:59"),
    { id: "open", status: "sent" },
  );
  // Counted are 10000 at the first minute of the day, and 2000 and 3000 in its last hour: 15000.
  // The 3000 belong to a bill that is still open. Cancelled and pending payments, and the one at
  // the next midnight, have small odd amounts that would show in the sum.
  await seedRows(
    db,
    "payments",
    payment("paid", "10 23:30", 2000, { method: "transfer", status: "registered_external" }),
    payment("paid", "10 00:00", 10000, { tip_amount: 1000 }),
    payment("open", "10 23:45", 3000, { method: "transfer", status: "registered_external" }),
    payment("open", "10 12:00", 7, { status: "cancelled" }),
    payment("open", "10 12:00", 8, { status: "pending_integrated" }),
    payment("yesterday", "09 23:59", 400),
    payment("yesterday", "09 23:58", 60, { status: "cancelled" }),
    payment("open", "11 00:00", 9),
  );

  const report = await loadTodayReport(db, NOW);
  // One closed bill makes the average ticket 15000. Cash is 10000 of 15000, or 67%, and the tip is
  // 1000 of 15000, or 6.7%; the tip is part of the amount, not added to it. The waiter's 12000 is
  // the order's total, not what was paid.
  expect(report).toMatchObject({
    grossSales: 15000,
    orderCount: 1,
    avgTicket: 15000,
    hourlySales: [10000, ...Array(22).fill(0), 5000],
    paymentBreakdown: [
      { method: "cash", amount: 10000, pct: 67 },
      { method: "transfer", amount: 5000, pct: 33 },
    ],
    operationalDaily: { tipPct: 6.7, waiterPerformance: [{ displayName: "server", grossSales: 12000 }] },
  });
  // Yesterday's cancelled 60 is left out of the 400.
  expect(await loadPreviousDayGrossSales(db, NOW)).toBe(400);
});

test("best sellers and choices come from the live lines of the day's paid bills", async () => {
  const db = await createTestRestaurant();
  await seedRows(
    db,
    "orders",
    paidOrder("a", "10 12:00"),
    paidOrder("b", "10 13:00"),
    paidOrder("old", "09 13:00"),
  );
  // Eight more dishes join the tacos, one more than the list has room for. They tie at one piece
  // and 1000 each, and their names run backwards so that an alphabetical order would show.
  await seedRows(
    db,
    "order_lines",
    line("tacos_a", "a", "Tacos", { quantity: 2 }),
    line("tacos_b", "b", "Tacos"),
    line("given_away", "b", "Tacos"),
    line("cancelled", "b", "Tacos", { status: "cancelled" }),
    line("tacos_old", "old", "Tacos"),
    ...[..."ZYXWVUTS"].map((name) => line(name, "a", name)),
  );
  // The 5000 exceeds its dish of 1000 and may only bring it down to 0. The 900 is for the whole
  // bill and must not lower the revenue of any dish.
  await seedRows(
    db,
    "order_adjustments",
    { id: "1", order_id: "a", order_line_id: "tacos_a", type: "discount", amount: 300 },
    { id: "2", order_id: "b", order_line_id: "given_away", type: "discount", amount: 5000 },
    { id: "3", order_id: "a", type: "discount", amount: 900 },
  );
  // The menu's options play no part in a report: a line keeps its own copy of their names.
  await db.execAsync("PRAGMA foreign_keys = OFF");
  const cheese = { group_name: "Extras", name: "Queso", price_delta: 150 };
  // Only the first two lines count, with 2 and 1 pieces: 3 times cheese at 150 is 450. The others
  // are cancelled or from the day before.
  const modifiedLines = ["tacos_a", "tacos_b", "cancelled", "tacos_old"];
  await seedRows(
    db,
    "order_line_modifiers",
    ...modifiedLines.map((id) => ({ ...cheese, id, order_line_id: id })),
  );
  // The line has quantity 2, so each drink counts 3 × 2 = 6 pieces, while its extra price is
  // charged per combo: 100 × 2 = 200.
  const drink = { order_line_id: "tacos_a", group_name: "Bebida", quantity: 3, extra_price: 100 };
  await seedRows(
    db,
    "order_line_combo_components",
    ...[..."LKJIHGFEDCBA"].map((id) => ({ ...drink, id, name: id })),
  );

  const { topItems, configurationBreakdown } = await loadTodayReport(db, NOW);
  // Two tacos less 300 give 1700, the next gives 1000 and the one given away 0: 4 pieces for 2700.
  expect(topItems[0]).toEqual({ name: "Tacos", count: 4, revenue: 2700 });
  expect(topItems.map((item) => item.name)).toEqual(["Tacos", ..."ZYXWVUT"]);
  // The summary covers all 13 choices, though the rows stop at 12.
  expect(configurationBreakdown.summary).toEqual({ selectionCount: 3 + 12 * 6, revenue: 450 + 12 * 200 });
  expect(configurationBreakdown.rows).toHaveLength(12);
  // The drinks tie, and A comes first although it was seeded last: equal choices are listed by
  // name.
  expect(configurationBreakdown.rows.slice(0, 2)).toEqual([
    { type: "modifier", name: "Extras: Queso", count: 3, revenue: 450 },
    { type: "combo", name: "Bebida: A", count: 6, revenue: 200 },
  ]);
});

test("open bills, sent or not, and the day's shifts; a ticket counts once, and not if its order was cancelled", async () => {
  const db = await createTestRestaurant();
  await seedRows(
    db,
    "orders",
    { id: "sent", status: "sent", table_id: "table_2" },
    { id: "drafts", status: "open" },
    { id: "no-show", status: "cancelled", service_type: "takeout", table_id: null },
  );
  await seedRows(
    db,
    "order_lines",
    line("1", "sent", "Tacos"),
    line("2", "drafts", "Tacos", { status: "draft" }),
  );
  // This table is occupied by its status alone and the second one by its open order alone, which
  // makes 2.
  await db.runAsync("UPDATE dining_tables SET status = 'bill' WHERE id = 'table_1'");
  const ticket = { order_id: "sent", status: "new", created_at: march("10 12:00") };
  // The second ticket is the first one restored by a pull, and the third belongs to the cancelled
  // order, so one remains.
  await seedRows(
    db,
    "kitchen_tickets",
    { ...ticket, id: "own" },
    { ...ticket, id: "restore_ticket_own" },
    { ...ticket, id: "cancelled", order_id: "no-show" },
  );
  await seedRows(
    db,
    "print_jobs",
    { id: "today", status: "error" },
    { id: "old", status: "error", created_at: march("09 12:00") },
  );
  const shift = { cash_register_id: "register_main", status: "closed", opened_at: march("09 08:00") };
  // The first shift ended before the day and must not appear. The overnight one reaches into it by
  // an hour, and the forgotten one was never closed.
  await seedRows(
    db,
    "cash_shifts",
    { ...shift, id: "old", closed_at: march("09 15:00"), difference: 1 },
    { ...shift, id: "forgotten", status: "open" },
    { ...shift, id: "overnight", closed_at: march("10 01:00"), difference: -500 },
    { ...shift, id: "current", status: "open", opened_at: march("10 08:00") },
  );

  // A register made on another device arrives only with the next workspace.
  await db.execAsync("PRAGMA foreign_keys = OFF");
  // The shift must stay in the report although its register cannot be found; it then shows the
  // name "Caja".
  await db.runAsync("UPDATE cash_shifts SET cash_register_id = 'register_unknown' WHERE id = 'overnight'");

  const { operationalDaily, cashSummary, cashShifts } = await loadTodayReport(db, NOW);
  expect(operationalDaily).toMatchObject({
    openOrderCount: 2,
    occupiedTableCount: 2,
    kitchenTicketBreakdown: [{ status: "new", count: 1 }],
    pendingPrintJobCount: 1,
  });
  // The forgotten shift is missing from the summary's rows and appears only in the list below,
  // after the shifts of the day.
  expect(cashSummary.rows).toMatchObject([
    { shiftId: "current", countedCash: 0, difference: 0 },
    { shiftId: "overnight", registerName: "Caja", difference: -500 },
  ]);
  expect(cashShifts.map(({ id }) => id)).toEqual(["current", "overnight", "forgotten"]);
});

test("a discount counts for what it takes off, and not at all on a cancelled dish or bill", async () => {
  const db = await createTestRestaurant();
  await seedRows(db, "orders", { id: "open", status: "sent" }, { id: "cancelled", status: "cancelled" });
  await seedRows(
    db,
    "order_lines",
    line("tacos", "open", "Tacos"),
    line("beer", "open", "Cerveza", { status: "cancelled" }),
    line("soup", "cancelled", "Sopa", { status: "cancelled" }),
  );
  const discount = { type: "discount", reason: "Cortesía", amount: 700, created_at: march("10 12:00") };
  // The dish of 1000 loses 700, which leaves 300 for the discount on the bill. The other two have
  // nothing live to reduce, so they add neither to the amount nor to the count.
  await seedRows(
    db,
    "order_adjustments",
    { ...discount, id: "1", order_id: "open", order_line_id: "tacos" },
    { ...discount, id: "2", order_id: "open" },
    { ...discount, id: "3", order_id: "open", order_line_id: "beer" },
    { ...discount, id: "4", order_id: "cancelled" },
  );
  expect((await loadManagerReport(db, NOW)).adjustments.summary).toEqual({
    adjustmentCount: 2,
    discountAmount: 1000,
    cancellationAmount: 0,
  });
});

// An unknown branch gives the same report as no branch at all, that of the restaurant's own
// branch.
test.each([
  [undefined, 1000],
  [ROMA, 300],
  ["branch_unknown", 1000],
])("a report for branch %s shows %i", async (branchId, grossSales) => {
  const db = await createTwoBranches();
  await seedSale(db, "10 12:00", 1000);
  await seedSale(db, "10 12:00", 300, ROMA);
  expect(await loadTodayReport(db, NOW, { branchId })).toMatchObject({ grossSales, orderCount: 1 });
  // Asked on the morning of the eleventh, the same sales are those of the previous day.
  expect(await loadPreviousDayGrossSales(db, march("11 09:00"), { branchId })).toBe(grossSales);
});

test("the manager's report adds the branch's week and compares every live branch", async () => {
  const db = await createTwoBranches();
  // Its sale of 9 falls on the day itself, so only the deletion keeps it out of the comparison.
  await seedRows(db, "branches", { id: "branch_closed", name: "Cerrada", deleted_at: NOW });
  // One minute before the week begins: a week of 2701 instead of 2700 would mean that it slipped
  // in.
  await seedSale(db, "03 23:59", 1);
  await seedSale(db, "04 00:00", 700);
  await seedSale(db, "10 12:00", 9, "branch_closed");
  // The first delivery was opened the evening before and is the day's because it was closed then.
  // The second is unpaid, so its total of 50 must not appear as a value.
  await seedRows(
    db,
    "orders",
    paidOrder("delivered", "10 13:00", {
      service_type: "delivery",
      total: 2000,
      opened_at: march("09 23:00"),
    }),
    { id: "riding", status: "sent", service_type: "delivery", total: 50, branch_id: ROMA },
  );
  await seedRows(
    db,
    "order_delivery_details",
    { order_id: "delivered", delivery_status: "delivered" },
    { order_id: "riding", delivery_status: "ready" },
  );
  await seedRows(db, "order_lines", line("1", "delivered", "Tacos", { quantity: 2 }));
  // Dated the first, before the week: an unconfirmed card payment remains an issue of the terminal
  // however old it is.
  const unconfirmed = { branch_id: ROMA, method: "integrated_card", status: "pending_integrated" };
  await seedRows(
    db,
    "payments",
    payment("delivered", "10 13:00", 2000),
    payment("riding", "01 10:00", 50, unconfirmed),
  );
  const cancellation = { order_id: "delivered", type: "cancel", reason: "Frío", amount: 100 };
  // Two cancellations with the same type and reason become one row, with a count of 2 and an
  // amount of 200.
  await seedRows(db, "order_adjustments", { ...cancellation, id: "1" }, { ...cancellation, id: "2" });
  await seedRows(db, "expenses", { id: "gas", category: "Gas", amount: 400, payment_method: "cash" });
  const ingredient = { unit: "kg", active: 1, track_stock: 1, min_stock_quantity: 5 };
  await seedRows(db, "ingredients", { ...ingredient, id: "low", name: "Piña", stock_quantity: 4 });

  const report = await loadManagerReport(db, NOW);
  // Seven days, the oldest first, and a day without sales keeps its place with 0.
  expect(report.salesByPeriod.map((day) => day.grossSales)).toEqual([700, 0, 0, 0, 0, 0, 2000]);
  expect(report.adjustments.rows).toEqual([{ type: "cancel", reason: "Frío", count: 2, amount: 200 }]);
  expect(report.inventory.summary.lowStockCount).toBe(1);
  const { branchRows, comparisonRows } = report.managerMultiBranch;
  expect(branchRows).toMatchObject([
    { branchId: CENTRO, todaySales: 2000, weekSales: 2700, lowStockCount: 1, activeDeliveryCount: 0 },
    { branchId: ROMA, todaySales: 0, openOrderCount: 1, terminalIssueCount: 1, activeDeliveryCount: 1 },
  ]);
  const compared = comparisonRows.map((row) => [row.type, row.label, row.value, row.count]);
  // Roma sold nothing, and its two period rows do not appear in the built report. The category
  // only has to be something other than "Sin detalle". The order has no opener, hence "Sin
  // usuario".
  expect(compared.slice(0, 6)).toEqual([
    ["period", "Hoy", 2000, 1],
    ["period", "Últimos 7 días", 2700, 2],
    ["product", "Tacos", 2000, 2],
    ["category", expect.not.stringMatching("Sin detalle"), 2000, 2],
    ["expense", "Gas", 400, 1],
    ["staff", "Sin usuario", 2000, 1],
  ]);
  // Both statuses have a count of 1, so their order is not fixed and the rows are sorted before
  // comparing.
  expect(compared.slice(6).toSorted()).toEqual([
    ["delivery", "delivered", 2000, 1],
    ["delivery", "ready", 0, 1],
  ]);
});

test("no read walks a history: each starts from a time, from a parent row or from what is still open", async () => {
  const db = await createTestRestaurant();
  await seedSale(db, "10 12:00", 1000);
  // Forgets the statements of the seeding, so that only the loaders' own are checked.
  db.statements.length = 0;
  await loadManagerReport(db, NOW);
  await loadPreviousDayGrossSales(db, NOW);

  // Picks the plan's steps on tables that grow with every day of service, by name or by the alias
  // used in the queries. The pattern ends in a space, which is why one is added to each step
  // below.
  const history = /^(SCAN|SEARCH) ([olsdc]|orders|order_\w+|payments|kitchen_tickets|print_jobs|expenses) /;
  // Accepts a lower bound on a time, an equality on an id or an order's id, or one of the named
  // indexes. The word boundary keeps `branch_id=?` from passing as `id=?`, since a branch's rows
  // are its whole history.
  const narrowed =
    /\(.*(_at>\?|\b(order_|order_line_)?id=\?)|idx_(payments_unconfirmed|orders_own_open|kitchen_tickets_unserved|cash_shifts_open\b)/;
  const openOrders = /\((branch|table)_id=\? AND status=\?\)/;
  const walks: string[] = [];
  // splice hands the loop a list of its own, so statements recorded while it runs are not
  // examined.
  for (const sql of db.statements.splice(0)) {
    // The statement is only planned, not run, so a null for each placeholder will do.
    const unbound = [...sql.matchAll(/\?/g)].map(() => null);
    const plan = await db.getAllAsync<{ detail: string }>(`EXPLAIN QUERY PLAN ${sql}`, unbound);
    const steps = plan.map(({ detail }) => `${detail} `).filter((step) => history.test(step));
    // For an AUTOMATIC index SQLite first reads the table to build it, so such a step is unbounded
    // even if its condition looks narrow.
    const unbounded = steps.filter((step) => !narrowed.test(step) || step.includes("AUTOMATIC"));
    // Finding orders by branch or table and status is fine for open ones, but would be a walk for
    // paid ones. The plan does not show which status is meant, so each mention of the open
    // statuses excuses one such step: with one mention and two steps, the statement is reported.
    const readsOfOpenOrders = sql.match(/status IN \('open'/g)?.length ?? 0;
    const excused = unbounded.filter((step) => openOrders.test(step)).slice(0, readsOfOpenOrders);
    if (unbounded.length > excused.length) walks.push(`${unbounded.join("; ")}: ${sql}`);
  }
  expect(walks).toEqual([]);
});
