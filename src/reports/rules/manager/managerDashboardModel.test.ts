import { describe, expect, test } from "vitest";
import { buildInventoryReport } from "#src/stock/rules/inventoryReport.ts";
import { buildAdjustmentsReport } from "../builders/adjustmentsReport.ts";
import { buildCashSummaryReport, type CashShiftReportRow } from "../builders/cashSummaryReport.ts";
import { type BranchStatusRow, buildManagerMultiBranchReport } from "../builders/multiBranchReport.ts";
import { buildOperationalDailyReport } from "../builders/salesReports.ts";
import type { ManagerReport } from "../reportRecords.ts";
import { buildManagerDashboardView } from "./managerDashboardModel.ts";

function viewOf(figures: Partial<ManagerReport>, global = true) {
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
    salesByPeriod: [],
    adjustments: buildAdjustmentsReport([]),
    inventory: buildInventoryReport({ ingredients: [], movements: [] }),
    managerMultiBranch: buildManagerMultiBranchReport({ branchRows: [], comparisonRows: [] }),
    ...figures,
  };
  const scope = {
    global,
    canSwitch: false,
    activeBranchId: "centro",
    activeBranchName: "Centro",
    branches: [],
  };
  return buildManagerDashboardView({ report, scope });
}

describe("today's sales", () => {
  function heroAfter(earlierDays: number[], today: number) {
    const rest = { tipAmount: 0, paymentCount: 0, orderCount: 0, avgTicket: 0 };
    const days = [...earlierDays, today].map((grossSales, day) => ({
      ...rest,
      grossSales,
      date: `2026-03-1${day}`,
    }));
    return viewOf({ grossSales: today, salesByPeriod: days.reverse() }).hero;
  }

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
    expect(heroAfter([0, 0, 1000, 0, 3000, 0], 5000).deltaVsWeekAvg.pct).toBe(150);
  });
});

describe("cash", () => {
  function shift(hour: number, difference: number): CashShiftReportRow {
    const amounts = { openingAmount: 0, expectedCash: 50_000, countedCash: 50_000 + difference, difference };
    const openedAt = `2026-03-10T${hour}:00:00Z`;
    return {
      ...amounts,
      shiftId: `at ${hour}`,
      registerName: "Caja",
      status: "closed",
      openedAt,
      closedAt: null,
    };
  }

  test("shifts are listed newest first and their differences offset each other", () => {
    const cashSummary = buildCashSummaryReport([shift(14, 500), { ...shift(20, -800), status: "open" }]);
    expect(cashSummary.rows.map((row) => row.shiftId)).toEqual(["at 20", "at 14"]);
    expect(viewOf({ cashSummary }).cash).toEqual({
      shiftCount: 2,
      expectedCash: 100_000,
      countedCash: 99_700,
      difference: -300,
      severity: "info",
      hasOpenShift: true,
    });
  });

  test.each([
    [-1999, []],
    [-2000, [{ title: "Faltante en caja", severity: "warning", route: "/admin-cash" }]],
    [10_000, [{ title: "Sobrante en caja", severity: "danger" }]],
  ])("a difference of %i raises %j", (difference, alerts) => {
    expect(viewOf({ cashSummary: buildCashSummaryReport([shift(14, difference)]) }).alerts).toMatchObject(
      alerts,
    );
  });
});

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
  expect(adjustments.rows.map((row) => row.reason)).toEqual(["Cortesía", "Sin motivo"]);
  expect(adjustments.summary).toEqual({
    adjustmentCount: 9 + count,
    discountAmount: 700,
    cancellationAmount: 300,
  });
  expect(viewOf({ adjustments }).alerts).toMatchObject(alerts);
});

describe("branches", () => {
  function branch(branchName: string, figures: Partial<BranchStatusRow> = {}): BranchStatusRow {
    const sales = { todaySales: 0, weekSales: 0, todayOrderCount: 0, openOrderCount: 0, cashDifference: 0 };
    const operations = { lowStockCount: 0, terminalCount: 0, terminalIssueCount: 0, activeDeliveryCount: 0 };
    return { branchId: branchName, branchName, ...sales, ...operations, staffClockedInCount: 0, ...figures };
  }

  const branchRows = [
    branch(" ", { todaySales: -5 }),
    branch("Centro", { todaySales: 1000, todayOrderCount: 3 }),
    branch("Norte", { cashDifference: -1, lowStockCount: 2, terminalIssueCount: 1 }),
  ];
  const managerMultiBranch = buildManagerMultiBranchReport({ branchRows, comparisonRows: [] });

  test("rank by alerts and then by sales, and any branch's terminals raise the alert", () => {
    const { multiBranch, alerts } = viewOf({ managerMultiBranch });
    expect(multiBranch.rows.map((row) => [row.branchName, row.alertCount, row.avgTicket])).toEqual([
      ["Norte", 4, 0],
      ["Centro", 0, 333],
      ["Sucursal", 0, 0],
    ]);
    expect(multiBranch.summary).toMatchObject({ branchCount: 3, totalSalesToday: 1000, cashDifference: -1 });
    expect(alerts.map((alert) => alert.detail)).toEqual(["1 terminal(es) requieren atención."]);
  });

  test("are shown only to those who see them all, and only when there are several", () => {
    const single = buildManagerMultiBranchReport({ branchRows: [branch("Centro")], comparisonRows: [] });
    const views = [
      viewOf({ managerMultiBranch }),
      viewOf({ managerMultiBranch }, false),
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
    const comparisonRows = [0, 3].map((count) => ({ ...row, count }));
    expect(buildManagerMultiBranchReport({ branchRows, comparisonRows }).comparisonRows).toEqual([
      { ...row, label: "Sin detalle", count: 3 },
    ]);
  });
});
