/*
 * Puts together the reports of today, of the previous day's sales and of the manager by joining
 * database reads with the builders that do the arithmetic. Each loader first settles which branch
 * is meant, then passes period and branch on as one scope. loadDay makes the report of a single
 * day, which is the whole of today's report and the base of the manager's. The manager's version
 * adds the week, the adjustments, the stock and the comparison of branches.
 */
import { loadCashShiftsOfPeriod, loadOpenCashShiftsWithSummary } from "#src/checkout/data/cash/shiftReads.ts";
import { type Instant, startOfLocalDay } from "#src/lib/dates.ts";
import { loadInventoryState } from "#src/stock/data/inventoryState.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { readTogether } from "#src/store/database/queue.ts";
import { buildAdjustmentsReport } from "../rules/builders/adjustmentsReport.ts";
import { buildManagerMultiBranchReport } from "../rules/builders/multiBranchReport.ts";
import { buildSalesByPeriodReport } from "../rules/builders/salesReports.ts";
import { buildTodayReport } from "../rules/builders/todayReport.ts";
import type { ManagerReport, TodayReport } from "../rules/reportRecords.ts";
import { loadBranchComparisons } from "./branchComparisons.ts";
import { loadBranchStatuses } from "./branchStatus.ts";
import {
  countOccupiedTables,
  countOpenOrders,
  loadAdjustments,
  loadCountedPayments,
  loadKitchenTickets,
  loadPaidOrders,
  loadPrintJobs,
  sumCountedPayments,
} from "./dayReads.ts";
import {
  calendarDay,
  type ReportOptions,
  type ReportScope,
  resolveReportBranchId,
  weekEndingOn,
} from "./reportScope.ts";
import { loadConfigurations, loadTopItems } from "./soldItemReads.ts";

export async function loadTodayReport(
  db: SqlHandle,
  now: Instant = new Date(),
  options: ReportOptions = {},
): Promise<TodayReport> {
  return loadDay(db, { period: calendarDay(now), branchId: await resolveReportBranchId(db, options) });
}

export async function loadPreviousDayGrossSales(
  db: SqlHandle,
  now: Instant = new Date(),
  options: ReportOptions = {},
): Promise<number> {
  // From the eleventh at 09:00 this gives the whole of the tenth, not the last 24 hours.
  const period = calendarDay(startOfLocalDay(now, -1));
  return sumCountedPayments(db, { period, branchId: await resolveReportBranchId(db, options) });
}

export async function loadManagerReport(
  db: SqlHandle,
  now: Instant = new Date(),
  options: ReportOptions = {},
): Promise<ManagerReport> {
  // Resolved once, so that the day, the week and the adjustments speak of the same branch.
  const branchId = await resolveReportBranchId(db, options);
  const day = calendarDay(now);
  const week = weekEndingOn(now);

  const today = await loadDay(db, { period: day, branchId });
  const payments = await loadCountedPayments(db, { period: week, branchId });
  const adjustments = await loadAdjustments(db, { period: day, branchId });
  const { summary } = await loadInventoryState(db);
  const branchRows = await loadBranchStatuses(db, day, week);
  // Has to follow the branch rows, because the comparison of periods is made from them.
  const comparisonRows = await loadBranchComparisons(db, day, branchRows);
  return {
    ...today,
    salesByPeriod: buildSalesByPeriodReport({ now, payments }),
    adjustments: buildAdjustmentsReport(adjustments),
    inventory: { summary },
    managerMultiBranch: buildManagerMultiBranchReport({ branchRows, comparisonRows }),
  };
}

function loadDay(db: SqlHandle, scope: ReportScope): Promise<TodayReport> {
  // The inner `db` hides the outer one on purpose of scope: reads in here have to use the handle
  // that readTogether provides.
  return readTogether(db, async (db) => {
    // Names and calls are matched by position, so a new read goes to the same place in both lists.
    // The open shifts come without regard to period or branch and are narrowed below.
    const [
      payments,
      paidOrders,
      openOrderCount,
      occupiedTableCount,
      kitchenTickets,
      printJobs,
      cashShifts,
      openShifts,
    ] = await Promise.all([
      loadCountedPayments(db, scope),
      loadPaidOrders(db, scope),
      countOpenOrders(db, scope.branchId),
      countOccupiedTables(db, scope.branchId),
      loadKitchenTickets(db, scope),
      loadPrintJobs(db, scope),
      loadCashShiftsOfPeriod(db, scope),
      loadOpenCashShiftsWithSummary(db),
    ]);
    // Dishes and choices come from the day's paid bills; without any, both queries are skipped.
    const [topItems, configurations] =
      paidOrders.length > 0
        ? await Promise.all([loadTopItems(db, scope), loadConfigurations(db, scope)])
        : [[], []];
    // Keeps open shifts from before the period, such as one that nobody closed the night before.
    // Those opened later are left out here so that a shift of the day is not listed twice. A null
    // branch lets all branches through.
    const stillOpen = openShifts.filter(
      ({ openedAt, branchId }) =>
        openedAt < scope.period[0] && (scope.branchId === null || branchId === scope.branchId),
    );
    const report = buildTodayReport({
      payments,
      paidOrders,
      openOrderCount,
      occupiedTableCount,
      kitchenTickets,
      printJobs,
      cashShifts,
      topItems,
      configurations,
    });
    // The older open shifts join only after the report is built, so they are listed without
    // entering its cash summary.
    return { ...report, cashShifts: [...cashShifts, ...stillOpen] };
  });
}
