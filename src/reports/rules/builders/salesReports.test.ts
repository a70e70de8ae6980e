/*
 * Checks the sales builders with fixed payments and orders: how days are cut, how orders are
 * counted, and how a day is broken down. The expected rows also pin the order of the lists and the
 * rounding of averages.
 */
import { afterEach, expect, test, vi } from "vitest";
import { buildOperationalDailyReport, buildSalesByPeriodReport } from "./salesReports.ts";

// Puts TZ back after the clock-change test, so that its zone does not leak into the tests that
// follow.
afterEach(() => vi.unstubAllEnvs());

/**
 * The offset is fixed at -06:00, so the day limits below hold when the local zone has that offset
 * on those dates.
 */
function payment(orderId: string, amount: number, tipAmount = 0, when = "10T12:00") {
  return { orderId, amount, tipAmount, createdAt: `2026-03-${when}-06:00` };
}

test("sales fall on the local day of their payment, and an order counts once a day", () => {
  // The payments sit one minute outside the window or right on its edges. On the 10th, order "a"
  // pays twice but counts once, and the -100 of "b" counts as a payment and an order but adds 0:
  // 600 + 401 = 1001, over 2 orders 500.5, rounded to 501.
  const rows = buildSalesByPeriodReport({
    now: "2026-03-10T23:30-06:00",
    days: 3,
    payments: [
      payment("too early", 999, 0, "07T23:59"),
      payment("a", 400, 0, "08T00:00"),
      payment("a", 600, 50, "10T23:59"),
      payment("a", 401, 25),
      payment("b", -100),
      payment("too late", 999, 0, "11T00:00"),
    ],
  });
  expect(rows).toEqual([
    { date: "2026-03-08", grossSales: 400, tipAmount: 0, paymentCount: 1, orderCount: 1, avgTicket: 400 },
    { date: "2026-03-09", grossSales: 0, tipAmount: 0, paymentCount: 0, orderCount: 0, avgTicket: 0 },
    { date: "2026-03-10", grossSales: 1001, tipAmount: 75, paymentCount: 3, orderCount: 2, avgTicket: 501 },
  ]);
});

test("a week with a change of clocks neither skips nor repeats a day", () => {
  vi.stubEnv("TZ", "America/Tijuana");
  // Clocks go forward on 8 March. Stepping back 48 hours from 00:30 on the 10th would land at
  // 23:30 on the 7th and skip the 8th, so the days must be counted by calendar.
  const week = buildSalesByPeriodReport({ now: "2026-03-10T00:30-07:00", payments: [] });
  expect(week.map((row) => Number(row.date.slice(-2)))).toEqual([4, 5, 6, 7, 8, 9, 10]);
});

test("the day is broken down by service, waiter and kitchen status", () => {
  // The tip of "still open" belongs to no paid order: it is in the day's 455 but in no waiter's
  // tips. Orders "a" and "d" both show "Sin usuario" yet stay two rows, because they are grouped
  // by user id and not by name.
  const day = {
    grossSales: 3000,
    openOrderCount: 2,
    occupiedTableCount: 1,
    payments: [payment("b", 500, 100), payment("b", 500, 55), payment("still open", 500, 300)],
    paidOrders: [
      { id: "a", serviceType: "takeout", total: 500, openedByUserId: null, openedByDisplayName: null },
      { id: "b", serviceType: "table", total: 1000, openedByUserId: "ana", openedByDisplayName: " Ana " },
      { id: "c", serviceType: "table", total: 1, openedByUserId: "ana", openedByDisplayName: "Ana" },
      { id: "d", serviceType: "table", total: 500, openedByUserId: "luis", openedByDisplayName: " " },
    ],
    kitchenTickets: [{ status: "served" }, { status: "new" }, { status: "served" }],
    printJobs: [{ status: "printed" }, { status: "expired" }, { status: "pending" }],
  } as const;

  expect(buildOperationalDailyReport(day)).toEqual({
    tipAmount: 455,
    tipPct: 15.2,
    openOrderCount: 2,
    occupiedTableCount: 1,
    serviceBreakdown: [
      { serviceType: "table", orderCount: 3, grossSales: 1501 },
      { serviceType: "takeout", orderCount: 1, grossSales: 500 },
    ],
    waiterPerformance: [
      { userId: "ana", displayName: "Ana", orderCount: 2, grossSales: 1001, tipAmount: 155, avgTicket: 501 },
      {
        userId: null,
        displayName: "Sin usuario",
        orderCount: 1,
        grossSales: 500,
        tipAmount: 0,
        avgTicket: 500,
      },
      {
        userId: "luis",
        displayName: "Sin usuario",
        orderCount: 1,
        grossSales: 500,
        tipAmount: 0,
        avgTicket: 500,
      },
    ],
    kitchenTicketBreakdown: [
      { status: "served", count: 2 },
      { status: "new", count: 1 },
    ],
    pendingPrintJobCount: 2,
  });
  // Without sales the percentage is 0 rather than the result of a division by zero.
  expect(buildOperationalDailyReport({ ...day, grossSales: 0 }).tipPct).toBe(0);
});
