/*
 * Exercises the day report and the day close on a fresh restaurant database for each test. Shifts,
 * movements, orders and payments are seeded as rows, then the tests check which shifts and bills
 * belong to a date, how the totals add up and what refuses a close. `march` turns a day and time
 * into an instant, so dates at the edges of a day can be written as local time.
 */
import { beforeEach, expect, test } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import {
  BY_CASHIER,
  BY_MANAGER,
  createCashRestaurant,
  march,
  seedMovement,
  seedShift,
} from "#dev/testing/testCash.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import { auditTrail, expectRefusal, rowsOf } from "#dev/testing/testOrders.ts";
import { closeCashDay, loadCashDayReport } from "./cashDay.ts";

const DAY = { branchId: "branch_centro", businessDate: "2026-03-10" };

let db: TestDatabase;
beforeEach(async () => {
  db = await createCashRestaurant();
});

/**
 * Closes 10 March at the centre branch as the manager, unless a test overrides part of that.
 */
const closeDay = (changes = {}) => closeCashDay(db, { ...DAY, ...BY_MANAGER, ...changes });

test("a day holds the branch's shifts opened on its local date, and may be closed again", async () => {
  const counted = { status: "closed", expected_cash: 116500, counted_cash: 116000, difference: -500 };
  // Opened ten minutes before the date starts, so it is left out, and although still open it does
  // not block the close.
  await seedShift(db, "eve_still_open", march("09 23:50"));
  await seedShift(db, "early", march("10 00:30"), counted);
  // The last millisecond of the date still belongs to it.
  await seedShift(db, "late", march("10 23:59:59.999"), { status: "closed" });
  await seedShift(db, "elsewhere", march("10 12:00"), {
    branch_id: "branch_norte",
    cash_register_id: "register_norte",
  });
  await seedMovement(db, "early", 16500);
  // Made on the 11th, yet its 3000 counts for the 10th: takings follow the shift, not their own
  // time.
  await seedMovement(db, "late", 3000, { method: "transfer", created_at: march("11 01:00") });

  // The latest shift comes first, and neither the one of the eve nor the other branch's is there.
  expect((await closeDay()).shifts.map(({ id }) => id)).toEqual(["late", "early"]);
  await closeDay();

  const [first] = await auditTrail(db);
  // Sales are 16500 in cash plus 3000 by transfer, 19500. Of the expected 216500, "early" brings
  // 116500 and "late" the other 100000. "late" was never counted, so it adds nothing to the
  // counted cash and the difference stays at -500.
  expect(first?.metadata).toEqual({
    businessDate: "2026-03-10",
    shiftCount: 2,
    grossSales: 19500,
    cashSales: 16500,
    externalCardTotal: 0,
    transferTotal: 3000,
    integratedCardTotal: 0,
    expectedCash: 216500,
    countedCash: 116000,
    difference: -500,
  });
  const event = { action: "cash.day.closed", entity_id: "cash_day_branch_centro_2026-03-10" };
  // Closing twice leaves two events with the same entity id.
  expect(await rowsOf(db, "audit_events")).toMatchObject([event, event]);
});

test("a refund comes off the day's sales, whichever shift gave it", async () => {
  await seedShift(db, "morning", march("10 09:00"), { status: "closed", closed_at: march("10 16:00") });
  await seedShift(db, "evening", march("10 17:00"));
  await seedMovement(db, "morning", 40000, { method: "external_card" });
  await seedMovement(db, "evening", 5000, { method: "external_card" });
  await seedMovement(db, "evening", 24750, { method: "external_card", type: "refund" });

  // 40000 + 5000 - 24750 = 20250, even though the evening shift alone took less than it refunded.
  expect((await loadCashDayReport(db, DAY)).totals).toMatchObject({
    externalCardTotal: 20250,
    grossSales: 20250,
  });
});

test("a bill blocks the day on which it was opened and later ones, not the day before", async () => {
  await seedShift(db, "bar", march("10 19:00"), { status: "closed", closed_at: march("11 03:00") });
  // The shift runs from 19:00 on the 10th to 03:00 on the 11th. The bill of 00:40 falls inside it
  // and counts for the 10th; the one of 03:10 comes after its close and does not. The one of the
  // 1st is still unpaid, so it blocks each later date.
  const bills = {
    before: "01 12:00",
    of_the_night: "11 00:40",
    after_the_corte: "11 03:10",
    breakfast: "11 09:00",
  };
  for (const [id, openedAt] of Object.entries(bills)) {
    await seedRows(db, "orders", { id, status: "sent", opened_at: march(openedAt) });
    await seedRows(db, "order_lines", { id, order_id: id, status: "sent", menu_item_id: "item_tacos" });
  }
  const blocking = async (businessDate: string) =>
    (await loadCashDayReport(db, { ...DAY, businessDate })).openOrders.map(({ id }) => id);
  expect(await blocking("2026-03-10")).toEqual(["before", "of_the_night"]);
  // All four bills were opened before the end of the 11th.
  expect(await blocking("2026-03-11")).toHaveLength(4);
});

test("open shifts and open orders block the close; paid but unserved ones are only listed", async () => {
  await seedShift(db, "open", march("10 09:00"));
  // "table" and "delivery" are unpaid and block. "unserved" is paid with food still due, so it is
  // only listed. "served" is finished, and "elsewhere" belongs to another branch.
  await seedRows(
    db,
    "orders",
    { id: "table", status: "sent", table_id: "table_2", opened_at: march("01 12:00") },
    { id: "delivery", status: "ready_for_payment", service_type: "delivery" },
    { id: "unserved", status: "paid", service_type: "takeout", total: 900 },
    { id: "served", status: "paid" },
    { id: "elsewhere", status: "open", branch_id: "branch_norte" },
  );
  const lines = [
    ["unserved", "sent"],
    ["unserved", "ready"],
    ["served", "served"],
    ["served", "cancelled"],
    ["table", "sent"],
    ["delivery", "served"],
    ["elsewhere", "sent"],
  ];
  for (const [order_id, status] of lines) {
    await seedRows(db, "order_lines", {
      id: `${order_id}_${status}`,
      order_id,
      status,
      menu_item_id: "item_tacos",
    });
  }

  // "unserved" has two pending lines but appears once. A delivery has no label of its own and
  // shows as "Mesa".
  expect(await loadCashDayReport(db, DAY)).toMatchObject({
    openOrders: [{ label: "Mesa 2" }, { label: "Mesa" }],
    unservedOrders: [{ id: "unserved", label: "Para llevar", total: 900 }],
  });
  // Both reasons arrive in one message, a line for each.
  await expectRefusal(db, closeDay, "Hay 1 caja abierta.\nHay 2 cuentas abiertas o pendientes de cobro.");
});

test("an order blocks the close only while something of it is left to settle", async () => {
  const open = { status: "sent", service_type: "delivery" };
  // "empty" has no lines or payments, and the only payment of "annulled" is cancelled, so neither
  // blocks. "holds_money" has an approved payment and does. Of the two rappi orders, the served
  // one is done and the one still in the kitchen blocks.
  await seedRows(
    db,
    "orders",
    ...["empty", "annulled", "holds_money"].map((id) => ({ ...open, id })),
    ...["handed_over", "in_kitchen"].map((id) => ({ ...open, id, source: "rappi" })),
  );
  await seedRows(
    db,
    "payments",
    { id: "payment_1", order_id: "annulled", status: "cancelled" },
    { id: "payment_2", order_id: "holds_money", status: "approved" },
  );
  for (const [id, status] of Object.entries({ handed_over: "served", in_kitchen: "ready" })) {
    await seedRows(db, "order_lines", { id, order_id: id, status, menu_item_id: "item_tacos" });
    await seedRows(db, "kitchen_tickets", { id, order_id: id, status });
  }

  const { openOrders } = await loadCashDayReport(db, DAY);
  expect(openOrders.map(({ id }) => id).sort()).toEqual(["holds_money", "in_kitchen"]);
});

test("a day close needs a real date, a known branch and a manager", async () => {
  // The first two are well formed but not in the calendar; the others lack padding, parts or all
  // of the date.
  for (const businessDate of ["2026-02-30", "2026-13-01", "2026-3-1", "2026", ""]) {
    await expectRefusal(db, () => closeDay({ businessDate }), "Fecha de cierre invalida.");
  }
  await expectRefusal(db, () => closeDay({ branchId: "gone" }), "La sucursal no existe.");
  await expectRefusal(db, () => closeDay(BY_CASHIER), expect.stringContaining("requiere autorización"));
});
