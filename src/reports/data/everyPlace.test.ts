/*
 * Plays a random service in the demo restaurant and checks that a figure is the same wherever it
 * is shown: manager's report, dashboard, shift summary, cash day and its CSV export. For each
 * figure, figuresOf collects the answers of those places in a list, and expectOneAnswer demands
 * one distinct value per list. This happens twice, in the middle of the service and after the
 * bills are settled and the shift is closed. The shift must be opened first, since figuresOf
 * throws without one.
 */
import * as fc from "fast-check";
import { expect, test } from "vitest";
import { DEMO, DEMO_STAFF } from "#dev/demo/demoRestaurant.ts";
import { settleWhatIsListed } from "#dev/testing/closingUp.ts";
import { COUNTER_ACTIONS, ignoreRefusal, STAFF_ACTIONS } from "#dev/testing/randomService.ts";
import { pairDevice, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { orderDetails, rowsOf } from "#dev/testing/testOrders.ts";
import { loadCashDayReport } from "#src/checkout/data/cash/cashDay.ts";
import { closeCashShift, openCashShift } from "#src/checkout/data/cash/cashShifts.ts";
import { loadCashShiftDayBreakdown, loadCashShiftsWithSummary } from "#src/checkout/data/cash/shiftReads.ts";
import { buildCashDayReportCsv } from "#src/checkout/rules/cash/cashDayReport.ts";
import { localDateKey } from "#src/lib/dates.ts";
import { sumBy } from "#src/lib/numbers.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { buildManagerDashboardView } from "../rules/manager/managerDashboardModel.ts";
import { loadManagerReport } from "./reportLoaders.ts";

/**
 * Steps of one service on one database, not separate cases: each builds on what the earlier ones
 * left.
 */
const STEPS = 250;
const BY_MANAGER = { authorizedByUserId: DEMO_STAFF.manager.id };
const SCOPE = {
  global: true,
  canSwitch: true,
  activeBranchId: DEMO.branchId,
  activeBranchName: "Centro",
  branches: [],
};

/**
 * Without noBias, fast-check would favour small and extreme rolls over an even spread from 0 to
 * 10,000.
 */
const randomStep = fc.noBias(
  fc.record({
    action: fc.constantFrom(...Object.values(STAFF_ACTIONS), ...Object.values(COUNTER_ACTIONS)),
    roll: fc.nat(10_000),
  }),
);

/** Each figure as every place shows it. The lists must hold one value each. */
async function figuresOf(db: SqlHandle, shiftId: string) {
  const report = await loadManagerReport(db);
  const panel = buildManagerDashboardView({ report, scope: SCOPE, shortages: [] });
  const branch = panel.multiBranch.rows.find(({ branchId }) => branchId === DEMO.branchId);
  const day = await loadCashDayReport(db, {
    branchId: DEMO.branchId,
    businessDate: localDateKey(new Date()),
  });
  // The summary is taken from the register's first shift and the breakdown below from `shiftId`;
  // the comparison holds only while both are the same shift.
  const [shift] = await loadCashShiftsWithSummary(db, { cashRegisterId: DEMO.cashRegisterId });
  if (!shift || !branch) throw new Error("The restaurant has no shift.");
  const { summary } = shift;
  // The first line holds the headers and the second the totals. Splitting at commas works as long
  // as no cell in them contains one.
  const [headers = [], totals = []] = buildCashDayReportCsv(day)
    .split("\n")
    .map((row) => row.split(","));
  // An unknown column gives NaN, which differs from the other answers and so fails the test
  // instead of passing unnoticed.
  const exported = (column: string) => Number(totals[headers.indexOf(column)]);
  const paidBy = (method: string) =>
    sumBy(report.paymentBreakdown, (row) => (row.method === method ? row.amount : 0));
  // Discounts are added up again from every single bill, as a second source beside the dashboard's
  // sum.
  const bills = await Promise.all((await rowsOf(db, "orders")).map(({ id }) => orderDetails(db, String(id))));
  const days = await loadCashShiftDayBreakdown(db, shiftId);

  // `sales` counts payments and `paidSales` counts closed bills, so they are separate lists: a
  // part payment of 300 on an open bill adds 300 to the first and nothing to the second. The last
  // entry of salesByPeriod is today.
  return {
    sales: [
      report.grossSales,
      sumBy(report.hourlySales, Number),
      sumBy(report.paymentBreakdown, ({ amount }) => amount),
      report.salesByPeriod.at(-1)?.grossSales,
      summary.grossSales,
      day.totals.grossSales,
      exported("venta_bruta"),
      exported("efectivo") +
        exported("terminal_externa") +
        exported("transferencia") +
        exported("terminal_integrada") +
        paidBy("gift_card"),
    ],
    cash: [paidBy("cash"), summary.cashSales, exported("efectivo")],
    transfers: [paidBy("transfer"), summary.transferTotal, exported("transferencia")],
    tips: [panel.payments.tipAmount, report.salesByPeriod.at(-1)?.tipAmount],
    discounts: [panel.adjustments.discountAmount, sumBy(bills, ({ totals }) => totals.discount)],
    openBills: [panel.hero.openOrderCount, branch.openOrderCount, day.openOrderCount],
    paidSales: [
      branch.todaySales,
      sumBy(report.operationalDaily.serviceBreakdown, ({ grossSales }) => grossSales),
      sumBy(report.operationalDaily.waiterPerformance, ({ grossSales }) => grossSales),
    ],
    paidBills: [panel.hero.orderCount, branch.todayOrderCount],
    expectedCash: [
      panel.cash.expectedCash,
      summary.expectedCash,
      day.totals.expectedCash,
      exported("efectivo_esperado"),
      summary.openingAmount + sumBy(days, ({ subtotal }) => subtotal),
    ],
    difference: [panel.cash.difference, summary.cashDifference],
  };
}

/**
 * Keeps the figures that disagree, with all their answers, so that a failure prints them. A Set
 * tells "5" from 5, hence the conversion of CSV cells to numbers.
 */
function expectOneAnswer(figures: Record<string, unknown[]>): void {
  const differing = Object.entries(figures).filter(([, answers]) => new Set(answers).size > 1);
  expect(Object.fromEntries(differing)).toEqual({});
}

test.for([1, 2, 3])(
  "every place shows the same figures, whatever was corrected (service %i)",
  async (seed) => {
    const { db } = await pairDevice(await startDemoServer(), "device_a");
    const shiftId = await openCashShift(db, {
      cashRegisterId: DEMO.cashRegisterId,
      openingAmount: "1000",
      ...BY_MANAGER,
    });
    // The seed fixes the steps, so a failing service can be played again.
    for (const { action, roll } of await fc.sample(randomStep, { seed, numRuns: STEPS })) {
      // Awaited one by one, because an action works on the state left by the previous one. A
      // random step may ask for something that is not allowed at that moment.
      await action(db, roll).catch(ignoreRefusal);
    }
    const during = await figuresOf(db, shiftId);
    // If nothing had been sold, zeros would agree everywhere and prove nothing.
    expect(during.sales[0]).toBeGreaterThan(0);
    expectOneAnswer(during);

    await settleWhatIsListed(db);
    await closeCashShift(db, { shiftId, countedCash: "1000", ...BY_MANAGER });
    const atClose = await figuresOf(db, shiftId);
    // With the listed bills settled, payments and closed bills must come to the same amount, so
    // both lists are now compared as one.
    expectOneAnswer({ ...atClose, sales: [...atClose.sales, ...atClose.paidSales] });
  },
);
