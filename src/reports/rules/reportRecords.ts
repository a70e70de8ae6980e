import type { SummarizedCashShift } from "#src/checkout/rules/cash/cashRecords.ts";
import type { InventorySummary } from "#src/stock/rules/inventoryReport.ts";
import type { PaymentMethod } from "#src/store/rules/orderVocabulary.ts";
import type { AdjustmentsReport } from "./builders/adjustmentsReport.ts";
import type { CashSummaryReport } from "./builders/cashSummaryReport.ts";
import type { ManagerMultiBranchReport } from "./builders/multiBranchReport.ts";
import type { OperationalDailyReport, SalesByPeriodRow } from "./builders/salesReports.ts";

export interface PaymentBreakdownRow {
  method: PaymentMethod;
  amount: number;
  /** The method's share of the day's sales, as a whole percentage. */
  pct: number;
}

export interface SoldItemRow {
  name: string;
  count: number;
  revenue: number;
}

export type ConfigurationRow = SoldItemRow & { type: "modifier" | "combo" };

/** The modifiers and combo components sold. The summary covers them all, not only the rows shown. */
export interface ConfigurationBreakdown {
  summary: { selectionCount: number; revenue: number };
  rows: ConfigurationRow[];
}

/** One local calendar day of one branch. */
export interface TodayReport {
  grossSales: number;
  orderCount: number;
  avgTicket: number;
  openOrderCount: number;
  occupiedTableCount: number;
  /** 24 sums, by the local hour of the payment. */
  hourlySales: number[];
  paymentBreakdown: PaymentBreakdownRow[];
  topItems: SoldItemRow[];
  configurationBreakdown: ConfigurationBreakdown;
  operationalDaily: OperationalDailyReport;
  /** For the files: an amount that nobody has counted is 0 there. */
  cashSummary: CashSummaryReport;
  /** For the screens, with the figures that the cash screen shows: the same shifts, and those still open from before. */
  cashShifts: SummarizedCashShift[];
}

/** Adds the branch's week and adjustments, and the inventory and status of every branch. */
export interface ManagerReport extends TodayReport {
  salesByPeriod: SalesByPeriodRow[];
  adjustments: AdjustmentsReport;
  inventory: { summary: InventorySummary };
  managerMultiBranch: ManagerMultiBranchReport;
}
