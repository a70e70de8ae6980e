/*
 * Turns a finished report, the branch scope and the server's shortages into the figures that the
 * owner panel shows. Adjustments and cash are summed first, because the alerts are built from
 * those sums. The shortages are then written into the branch rows and the branch report is
 * rebuilt, and the active branch's row supplies the stock and terminal counts for the alerts.
 * Nothing is stored, and the report that comes in is left unchanged.
 */
import type { SummarizedCashShift } from "#src/checkout/rules/cash/cashRecords.ts";
import { sumDrawers } from "#src/checkout/rules/cash/cashSummary.ts";
import { roundedAverage, roundHalfUp, sumBy } from "#src/lib/numbers.ts";
import type { PaymentMethod } from "#src/store/rules/orderVocabulary.ts";
import { type AdjustmentsReport, sumAdjustments } from "../builders/adjustmentsReport.ts";
import {
  buildManagerMultiBranchReport,
  type ManagerMultiBranchReport,
  type RankedBranchRow,
} from "../builders/multiBranchReport.ts";
import type { ManagerReport, PaymentBreakdownRow, SoldItemRow } from "../reportRecords.ts";
import {
  buildManagerAlerts,
  cancellationSeverity,
  cashDifferenceSeverity,
  type ManagerAlert,
  type ManagerSeverity,
} from "./managerAlerts.ts";
import type { ManagerBranchScope } from "./managerBranchScope.ts";

/**
 * The list is cut, not sorted, so the report must already hold the best sellers first.
 */
const TOP_ITEM_COUNT = 5;

/**
 * Today's sales against one earlier figure.
 */
export interface SalesDelta {
  /** False when there were no sales to compare with. */
  available: boolean;
  /**
   * A signed whole percentage, and 0 when there is nothing to compare with. Check `available` to
   * tell that from a day that sold the same.
   */
  pct: number;
  /**
   * Follows the rounded `pct`, so a fall of less than half a percent is flat.
   */
  direction: "up" | "down" | "flat";
  baseLabel: string;
}

export interface ManagerDashboardView {
  /**
   * The id is null when the scope has no branch that the user may see. The name is still filled in
   * then.
   */
  branch: { id: string | null; name: string };
  hero: {
    grossSales: number;
    orderCount: number;
    openOrderCount: number;
    avgTicket: number;
    occupiedTableCount: number;
    deltaVsYesterday: SalesDelta;
    deltaVsWeekAvg: SalesDelta;
  };
  /**
   * Each row keeps the figures of the report and gains a label. A method without a label of its
   * own shows its raw value.
   */
  payments: { rows: (PaymentBreakdownRow & { label: string })[]; tipAmount: number; tipPct: number };
  adjustments: {
    discountAmount: number;
    discountCount: number;
    cancellationAmount: number;
    cancellationCount: number;
    severity: ManagerSeverity;
  };
  cash: {
    /**
     * Registers, not shifts: a drawer that was closed and opened again counts once.
     */
    registerCount: number;
    hasOpenShift: boolean;
    expectedCash: number;
    /** Null where nobody has counted, here and below. */
    countedCash: number | null;
    /**
     * Covers the counted drawers only, so it need not equal `countedCash` less `expectedCash`
     * while another drawer is still uncounted.
     */
    difference: number | null;
    severity: ManagerSeverity;
  };
  topItems: SoldItemRow[];
  /**
   * Stock and terminal alerts concern the active branch alone, while those on cash and
   * cancellations come from the report's own shifts and adjustments.
   */
  alerts: ManagerAlert[];
  multiBranch: {
    show: boolean;
    summary: ManagerMultiBranchReport["summary"];
    rows: RankedBranchRow[];
    /** False while the alerts leave out the shortages. */
    isStockKnown: boolean;
  };
}

/** The owner panel's names for the payment methods. */
const PAYMENT_METHOD_LABELS: Record<PaymentMethod, string> = {
  cash: "Efectivo",
  external_card: "Tarjeta (externa)",
  integrated_card: "Tarjeta",
  transfer: "Transferencia",
  gift_card: "Monedero",
};

/** `shortages` is what the server says is running out: devices keep no stock. It is null until the answer is here. */
export function buildManagerDashboardView(input: {
  report: ManagerReport;
  scope: ManagerBranchScope;
  shortages: readonly { branchId: string }[] | null;
}): ManagerDashboardView {
  const { report, scope, shortages } = input;
  const adjustments = adjustmentsView(report.adjustments);
  const cash = cashView(report.cashShifts);
  // While the answer is missing, the rows are counted as if nothing were short. The null itself
  // must still reach the alerts and `isStockKnown` below, or unknown stock would pass for full
  // shelves.
  const { summary, branchRows } = withShortages(report.managerMultiBranch, shortages ?? []);
  // Undefined when no branch is active or the active one has no row. Its counts then fall back to
  // 0.
  const branch = branchRows.find(({ branchId }) => branchId === scope.activeBranchId);
  // In `lowStockCount`, `&&` lets null through as "not known yet", whereas an empty list is truthy
  // and gives a count of 0. `??` in its place would not keep the two apart.
  return {
    branch: { id: scope.activeBranchId, name: scope.activeBranchName },
    hero: heroView(report),
    payments: {
      rows: report.paymentBreakdown.map((row) => ({
        ...row,
        label: PAYMENT_METHOD_LABELS[row.method] ?? row.method,
      })),
      tipAmount: report.operationalDaily.tipAmount,
      tipPct: report.operationalDaily.tipPct,
    },
    adjustments,
    cash,
    topItems: report.topItems.slice(0, TOP_ITEM_COUNT),
    alerts: buildManagerAlerts({
      cashDifference: cash.difference ?? 0,
      cancellationCount: adjustments.cancellationCount,
      lowStockCount: shortages && (branch?.lowStockCount ?? 0),
      terminalIssueCount: branch?.terminalIssueCount ?? 0,
    }),
    multiBranch: {
      show: scope.global && summary.branchCount > 1,
      summary,
      rows: branchRows,
      isStockKnown: shortages !== null,
    },
  };
}

/**
 * Puts the server's shortages in place of the stock counts that the rows came with.
 */
function withShortages(
  { branchRows, comparisonRows }: ManagerMultiBranchReport,
  shortages: readonly { branchId: string }[],
): ManagerMultiBranchReport {
  // What is made ahead for every branch names none.
  const lowStockCountOf = (id: string) =>
    shortages.filter(({ branchId }) => !branchId || branchId === id).length;
  // The report is built anew because alert counts, ranking and summary depend on the stock counts.
  // A branch with 2 other alerts and 2 shortages goes to 4 and may move up. A shortage without a
  // branch id counts once on each row.
  return buildManagerMultiBranchReport({
    branchRows: branchRows.map((row) => ({ ...row, lowStockCount: lowStockCountOf(row.branchId) })),
    comparisonRows,
  });
}

/**
 * The report's own `grossSales` stands for today, and the period supplies only the days to compare
 * it with.
 */
function heroView(report: ManagerReport): ManagerDashboardView["hero"] {
  const { grossSales, orderCount, openOrderCount, avgTicket, occupiedTableCount } = report;
  // Sorted by date, the last entry is taken for today and dropped, which leaves yesterday at the
  // end. The period must therefore include today, or yesterday would be dropped instead.
  // `toSorted` works on a copy, so the report keeps its order.
  const earlierDays = report.salesByPeriod.toSorted((a, b) => a.date.localeCompare(b.date)).slice(0, -1);
  // A day on which the restaurant stayed closed would drag the average down.
  const sellingDays = earlierDays.filter((day) => day.grossSales > 0);
  // Sales of 0, 1000, 0 and 3000 make 4000 over two selling days, an average of 2000. The
  // comparison with yesterday uses `earlierDays` instead, so a closed yesterday stays a day
  // without sales and is not replaced by the one before.
  const recentSales = sumBy(sellingDays, (day) => day.grossSales);
  return {
    grossSales,
    orderCount,
    openOrderCount,
    avgTicket,
    occupiedTableCount,
    deltaVsYesterday: salesDelta(grossSales, earlierDays.at(-1)?.grossSales ?? 0, "vs ayer"),
    deltaVsWeekAvg: salesDelta(
      grossSales,
      roundedAverage(recentSales, sellingDays.length),
      "vs prom. 7 días",
    ),
  };
}

function salesDelta(current: number, base: number, baseLabel: string): SalesDelta {
  // A base of 0 cannot be divided by, and a negative one would turn the sign of the change around.
  if (base <= 0) return { available: false, pct: 0, direction: "flat", baseLabel };
  // 975 against 1000 is 100 * -25 / 1000 = -2.5, which rounds up to -2.
  const pct = roundHalfUp((100 * (current - base)) / base);
  return { available: true, pct, direction: directionOf(pct), baseLabel };
}

function directionOf(pct: number): SalesDelta["direction"] {
  if (pct === 0) return "flat";
  return pct > 0 ? "up" : "down";
}

/**
 * The amounts come ready from the summary, but the counts must be added up from the rows by type,
 * since the summary has a single count for all types.
 */
function adjustmentsView({ summary, rows }: AdjustmentsReport): ManagerDashboardView["adjustments"] {
  const cancellationCount = sumAdjustments(rows, "cancel", "count");
  return {
    discountAmount: summary.discountAmount,
    discountCount: sumAdjustments(rows, "discount", "count"),
    cancellationAmount: summary.cancellationAmount,
    cancellationCount,
    severity: cancellationSeverity(cancellationCount),
  };
}

/**
 * A difference of null, when nobody has counted, is graded like 0, so an open drawer alone raises
 * no concern. The view still returns the null, so that it can be told from a drawer that matches.
 */
function cashView(shifts: readonly SummarizedCashShift[]): ManagerDashboardView["cash"] {
  const drawers = sumDrawers(shifts);
  return {
    ...drawers,
    registerCount: new Set(shifts.map((shift) => shift.cashRegisterId)).size,
    hasOpenShift: shifts.some((shift) => shift.status === "open"),
    severity: cashDifferenceSeverity(drawers.difference ?? 0),
  };
}
