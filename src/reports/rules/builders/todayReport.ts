/*
 * Assembles the report of the current day from rows that are already loaded. Gross sales are the
 * sum of the payments and are computed once, then passed on to the average, the shares by method
 * and the operational report, so that these rest on the same figure. Cash and operational sections
 * are left to their own builders, while top items pass through as they come.
 */
import type { SummarizedCashShift } from "#src/checkout/rules/cash/cashRecords.ts";
import { roundedAverage, sumBy } from "#src/lib/numbers.ts";
import type { PaymentMethod } from "#src/store/rules/orderVocabulary.ts";
import type {
  ConfigurationBreakdown,
  ConfigurationRow,
  PaymentBreakdownRow,
  SoldItemRow,
  TodayReport,
} from "../reportRecords.ts";
import { buildCashSummaryReport, type CashShiftReportRow } from "./cashSummaryReport.ts";
import { buildOperationalDailyReport, type OperationalDay, type ReportPaymentRow } from "./salesReports.ts";

/**
 * This constant and the next must stay above EMPTY_TODAY_REPORT: that value is built while the
 * module loads, and it reads both.
 */
const HOURS_IN_DAY = 24;
const CONFIGURATION_ROW_COUNT = 12;

/** Its amount includes its tip, and so do the gross sales. */
export type CountedPayment = ReportPaymentRow & { method: PaymentMethod };

interface DayRows extends Omit<OperationalDay, "grossSales"> {
  payments: readonly CountedPayment[];
  cashShifts: SummarizedCashShift[];
  topItems: SoldItemRow[];
  configurations: readonly ConfigurationRow[];
}

export function buildTodayReport(day: DayRows): TodayReport {
  // Sales come from payments but the order count from paid orders, so a payment on an order not
  // yet among them raises the average ticket.
  const grossSales = sumAmounts(day.payments);
  return {
    grossSales,
    orderCount: day.paidOrders.length,
    avgTicket: roundedAverage(grossSales, day.paidOrders.length),
    openOrderCount: day.openOrderCount,
    occupiedTableCount: day.occupiedTableCount,
    hourlySales: salesByHour(day.payments),
    paymentBreakdown: salesByMethod(day.payments, grossSales),
    topItems: day.topItems,
    configurationBreakdown: rankConfigurations(day.configurations),
    operationalDaily: buildOperationalDailyReport({ ...day, grossSales }),
    cashSummary: buildCashSummaryReport(day.cashShifts.map(toReportRow)),
    cashShifts: day.cashShifts,
  };
}

/** What the screens draw while their report loads, and after a load has failed. */
export const EMPTY_TODAY_REPORT: TodayReport = buildTodayReport({
  payments: [],
  paidOrders: [],
  openOrderCount: 0,
  occupiedTableCount: 0,
  kitchenTickets: [],
  printJobs: [],
  cashShifts: [],
  topItems: [],
  configurations: [],
});

function toReportRow(shift: SummarizedCashShift): CashShiftReportRow {
  const { id, cashRegisterName, status, openingAmount, openedAt, closedAt } = shift;
  // Figures that a shift lacks become 0 here so that they can be summed. The report's cashShifts
  // still carries the shifts as given.
  return {
    shiftId: id,
    registerName: cashRegisterName,
    status,
    openingAmount,
    expectedCash: shift.expectedCash ?? 0,
    countedCash: shift.countedCash ?? 0,
    difference: shift.difference ?? 0,
    openedAt,
    closedAt,
  };
}

function sumAmounts(payments: readonly CountedPayment[]): number {
  return sumBy(payments, (payment) => payment.amount);
}

function salesByHour(payments: readonly CountedPayment[]): number[] {
  // Uses the device's local hour: a payment at 13:45 lands at index 13. Hours without payments are
  // filled with 0, so the list has 24 entries.
  const byHour = Map.groupBy(payments, (payment) => new Date(payment.createdAt).getHours());
  return Array.from({ length: HOURS_IN_DAY }, (_, hour) => sumAmounts(byHour.get(hour) ?? []));
}

function salesByMethod(payments: readonly CountedPayment[], grossSales: number): PaymentBreakdownRow[] {
  return [...Map.groupBy(payments, (payment) => payment.method)].map(([method, ofMethod]) => {
    const amount = sumAmounts(ofMethod);
    // Shares are rounded one by one and may miss 100: three methods with 100 each out of 300 show
    // 33, 33 and 33. With no sales to divide by, the share is 0.
    return { method, amount, pct: roundedAverage(amount * 100, grossSales) };
  });
}

function rankConfigurations(rows: readonly ConfigurationRow[]): ConfigurationBreakdown {
  // Equal revenue is common among free choices, so the count decides next, and the name last to
  // keep the order steady.
  const ranked = rows.toSorted(
    (a, b) => b.revenue - a.revenue || b.count - a.count || a.name.localeCompare(b.name, "es"),
  );
  // The summary covers all rows, not just those listed: with 15 rows, 12 are shown and 15 are
  // summed.
  return {
    summary: { selectionCount: sumBy(rows, (row) => row.count), revenue: sumBy(rows, (row) => row.revenue) },
    rows: ranked.slice(0, CONFIGURATION_ROW_COUNT),
  };
}
