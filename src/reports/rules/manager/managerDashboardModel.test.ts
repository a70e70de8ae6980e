/*
 * Checks the owner panel's view from plain figures, without a database. Each test overrides part
 * of an otherwise empty report, has the real report builders make the nested reports, and reads
 * one part of the finished view. So the thresholds, rankings and fallbacks of those builders are
 * tested here along with the view itself. The branch tests share one set of rows and differ in the
 * shortages and the scope that they pass.
 */
import { describe, expect, test } from "vitest";
import type { SummarizedCashShift } from "#src/checkout/rules/cash/cashRecords.ts";
import { calculateCashShiftSummary } from "#src/checkout/rules/cash/cashSummary.ts";
import { buildInventoryReport } from "#src/stock/rules/inventoryReport.ts";
import { buildAdjustmentsReport } from "../builders/adjustmentsReport.ts";
import { buildCashSummaryReport } from "../builders/cashSummaryReport.ts";
import { type BranchStatusRow, buildManagerMultiBranchReport } from "../builders/multiBranchReport.ts";
import { buildOperationalDailyReport } from "../builders/salesReports.ts";
import type { ManagerReport } from "../reportRecords.ts";
import { buildManagerDashboardView } from "./managerDashboardModel.ts";

/**
 * Taken from the builder's own input, so that a test can pass null as well as a list.
 */
type Shortages = Parameters<typeof buildManagerDashboardView>[0]["shortages"];

/**
 * Shortages default to an empty list, which means that the server has answered and nothing is
 * short. A test of the time before the answer must pass null.
 */
function viewOf(figures: Partial<ManagerReport>, { global = true, shortages = [] as Shortages } = {}) {
  // The three figures that the report and its operational part both need. An override in `figures`
  // replaces only the top level: a test that sets `grossSales` leaves the operational report at 0.
  const totals = { grossSales: 0, openOrderCount: 0, occupiedTableCount: 0 };
  const report: ManagerReport = {
    ...totals,
    orderCount: 0,
    avgTicket: 0,
    hourlySales: [],
    paymentBreakdown: [],
    topItems: [],
    configurationBreakdown: { summary: { selectionCount: 0, revenue: 0 }, rows: [] },
    operationalDaily: buildOperationalDailyReport({
      ...totals,
      payments: [],
      paidOrders: [],
      kitchenTickets: [],
      printJobs: [],
    }),
    cashSummary: buildCashSummaryReport([]),
    cashShifts: [],
    salesByPeriod: [],
    adjustments: buildAdjustmentsReport([]),
    inventory: buildInventoryReport({ ingredients: [], movements: [] }),
    managerMultiBranch: buildManagerMultiBranchReport({ branchRows: [], comparisonRows: [] }),
    ...figures,
  };
  // The active branch must have the id of a branch row for its stock and terminals to raise
  // alerts, so the branch tests name one of their rows "Centro".
  const scope = {
    global,
    canSwitch: false,
    activeBranchId: "Centro",
    activeBranchName: "Centro",
    branches: [],
  };
  return buildManagerDashboardView({ report, scope, shortages });
}

/** The alerts but for what stock has to say, which is always there. */
function warningsOf(figures: Partial<ManagerReport>) {
  return viewOf(figures).alerts.filter(({ id }) => id !== "low-stock");
}

describe("today's sales", () => {
  // Days are dated from the 10th in the order given, with today last, and then handed over
  // backwards: the view must sort them by date to tell yesterday from today. The day's index is a
  // single digit of the date, so there is room for ten days at most.
  function heroAfter(earlierDays: number[], today: number) {
    const rest = { tipAmount: 0, paymentCount: 0, orderCount: 0, avgTicket: 0 };
    const days = [...earlierDays, today].map((grossSales, day) => ({
      ...rest,
      grossSales,
      date: `2026-03-1${day}`,
    }));
    return viewOf({ grossSales: today, salesByPeriod: days.reverse() }).hero;
  }

  // The change is rounded before its direction is read: 995 against 1000 is -0.5%, which becomes 0
  // and flat, and 975 is -2.5%, which becomes -2. A yesterday without sales leaves nothing to
  // compare with, even when the day before it sold 1000.
  test.each([
    [[1000], 1010, true, 1, "up"],
    [[1000], 995, true, 0, "flat"],
    [[1000], 975, true, -2, "down"],
    [[1000, 0], 500, false, 0, "flat"],
    [[], 500, false, 0, "flat"],
  ])("after days of %j, %i against yesterday", (earlierDays, today, available, pct, direction) => {
    expect(heroAfter(earlierDays, today).deltaVsYesterday).toEqual({
      available,
      pct,
      direction,
      baseLabel: "vs ayer",
    });
  });

  test("are compared with the average of the earlier days that sold", () => {
    // Only two of the six earlier days sold, so the average is 4000 / 2 = 2000, and 5000 is 150%
    // above it. Dividing by all six days would give 667 and a far larger rise.
    expect(heroAfter([0, 0, 1000, 0, 3000, 0], 5000).deltaVsWeekAvg.pct).toBe(150);
  });
});

describe("cash", () => {
  // A closed drawer that should hold 50,000 and is off by `difference`, or an open one that nobody
  // has counted when that is null. The cast is needed because only the fields that the view reads
  // are filled in.
  const drawer = (cashRegisterId: string, difference: number | null) => {
    const countedCash = difference === null ? null : 50_000 + difference;
    const summary = calculateCashShiftSummary({ openingAmount: 50_000, movements: [], countedCash });
    return {
      cashRegisterId,
      status: countedCash === null ? "open" : "closed",
      summary,
    } as SummarizedCashShift;
  };

  test("a register's shifts count once, and their differences offset each other", () => {
    // The uncounted shift adds its 50,000 to the expected cash but nothing to the count or the
    // difference. That is why the difference is 500 - 800 = -300, and not 99,700 less 150,000.
    const cashShifts = [drawer("barra", null), drawer("barra", 500), drawer("principal", -800)];
    expect(viewOf({ cashShifts }).cash).toEqual({
      registerCount: 2,
      hasOpenShift: true,
      expectedCash: 150_000,
      countedCash: 99_700,
      difference: -300,
      severity: "info",
    });
  });

  // The sign picks the title and the size picks the severity: nothing up to 1999, a warning from
  // 2000, and danger at 10,000. An empty list matches only when no alert is left.
  test.each([
    [-1999, []],
    [-2000, [{ title: "Faltante en caja", severity: "warning", route: "/admin-cash" }]],
    [10_000, [{ title: "Sobrante en caja", severity: "danger" }]],
  ])("a difference of %i raises %j", (difference, alerts) => {
    expect(warningsOf({ cashShifts: [drawer("barra", difference)] })).toMatchObject(alerts);
  });
});

// Two cancellations are tolerated, three give a warning and six are a danger. The nine discounts
// and nine corrections would push every case over the limit if they were counted too.
test.each([
  [2, []],
  [3, [{ severity: "warning", detail: "3 cancelaciones hoy." }]],
  [6, [{ severity: "danger" }]],
])("%i cancellations, whatever the other adjustments, raise %j", (count, alerts) => {
  const adjustments = buildAdjustmentsReport([
    { type: "cancel", reason: " ", count, amount: 300 },
    { type: "discount", reason: " Cortesía ", count: 9, amount: 700 },
    { type: "correction", reason: "Error", count: 9, amount: 900 },
  ]);
  // Reasons are trimmed and a blank one becomes "Sin motivo". The correction appears neither in
  // the rows nor in the count of 9 plus the cancellations.
  expect(adjustments.rows.map((row) => row.reason)).toEqual(["Cortesía", "Sin motivo"]);
  expect(adjustments.summary).toEqual({
    adjustmentCount: 9 + count,
    discountAmount: 700,
    cancellationAmount: 300,
  });
  expect(warningsOf({ adjustments })).toMatchObject(alerts);
});

describe("branches", () => {
  // The name doubles as the id, so shortages and the active branch can refer to a row by its name.
  function branch(branchName: string, figures: Partial<BranchStatusRow> = {}): BranchStatusRow {
    const sales = { todaySales: 0, weekSales: 0, todayOrderCount: 0, openOrderCount: 0, cashDifference: 0 };
    const operations = { lowStockCount: 0, terminalCount: 0, terminalIssueCount: 0, activeDeliveryCount: 0 };
    return { branchId: branchName, branchName, ...sales, ...operations, staffClockedInCount: 0, ...figures };
  }

  // The first row has a blank name and negative sales, which the report turns into "Sucursal" and
  // 0: the total stays at 1000 instead of 995.
  const branchRows = [
    branch(" ", { todaySales: -5 }),
    branch("Centro", { todaySales: 1000, todayOrderCount: 3 }),
    branch("Norte", { cashDifference: -1, terminalIssueCount: 1 }),
  ];
  const managerMultiBranch = buildManagerMultiBranchReport({ branchRows, comparisonRows: [] });

  const shortages = [{ branchId: "Norte" }, { branchId: "Norte" }];

  // Norte's 4 alerts are its two shortages, one terminal issue and one cash difference. It leads
  // although Centro sells more. Centro's average ticket is 1000 / 3, rounded to 333. Centro is the
  // active branch, so Norte's troubles leave its stock alert at "Inventario al día".
  test("rank by alerts and then by sales, and another branch's troubles raise no alert on this one", () => {
    const { multiBranch, alerts } = viewOf({ managerMultiBranch }, { shortages });
    expect(multiBranch.rows.map((row) => [row.branchName, row.alertCount, row.avgTicket])).toEqual([
      ["Norte", 4, 0],
      ["Centro", 0, 333],
      ["Sucursal", 0, 0],
    ]);
    expect(multiBranch.summary).toMatchObject({ branchCount: 3, totalSalesToday: 1000, cashDifference: -1 });
    expect(alerts).toMatchObject([{ severity: "info", title: "Inventario al día" }]);
  });

  test("never pass for well stocked before the server has answered", () => {
    // With null, Norte keeps only the 2 alerts that do not come from stock, and `isStockKnown`
    // says that the figure is incomplete.
    const silent = viewOf({ managerMultiBranch }, { shortages: null });
    expect(silent.alerts).toMatchObject([{ severity: "info", title: "Inventario sin revisar" }]);
    expect(silent.multiBranch).toMatchObject({ isStockKnown: false, summary: { alertCount: 2 } });
    // What is made ahead for every branch names none.
    const short = [{ branchId: "Centro" }, { branchId: "" }];
    // Centro's own shortage and the one without a branch make 2.
    expect(viewOf({ managerMultiBranch }, { shortages: short }).alerts).toMatchObject([
      { severity: "warning", detail: "2 ingrediente(s) con bajo stock." },
    ]);
  });

  test("are shown only to those who see them all, and only when there are several", () => {
    const single = buildManagerMultiBranchReport({ branchRows: [branch("Centro")], comparisonRows: [] });
    // In turn: a global role with three branches, a role that is not global, and a global role
    // with a single branch.
    const views = [
      viewOf({ managerMultiBranch }),
      viewOf({ managerMultiBranch }, { global: false }),
      viewOf({ managerMultiBranch: single }),
    ];
    expect(views.map((view) => view.multiBranch.show)).toEqual([true, false, false]);
  });

  test("are not compared on what has neither a value nor a count", () => {
    const row = {
      type: "staff",
      period: "today",
      branchId: "centro",
      branchName: "Centro",
      label: "",
      value: 0,
    } as const;
    // The two rows differ only in their count. The one with 0 is dropped, and the other stays
    // because of its 3, with its empty label filled in.
    const comparisonRows = [0, 3].map((count) => ({ ...row, count }));
    expect(buildManagerMultiBranchReport({ branchRows, comparisonRows }).comparisonRows).toEqual([
      { ...row, label: "Sin detalle", count: 3 },
    ]);
  });
});
