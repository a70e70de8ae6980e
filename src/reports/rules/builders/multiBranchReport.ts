/*
 * Compares branches side by side: it cleans the figures of each, derives an average ticket and a
 * number of alerts, ranks the branches and adds up the totals. The steps depend on their order,
 * since both the ranking and the summary read alertCount, which exists only after normalizing.
 * Comparison rows take a separate path and do not touch the totals.
 */
import { roundedAverage, signedWhole, sumBy, wholeAmount } from "#src/lib/numbers.ts";

interface BranchFigures {
  todaySales: number;
  weekSales: number;
  todayOrderCount: number;
  openOrderCount: number;
  cashDifference: number;
  lowStockCount: number;
  terminalCount: number;
  terminalIssueCount: number;
  activeDeliveryCount: number;
  staffClockedInCount: number;
}

export interface BranchStatusRow extends BranchFigures {
  branchId: string;
  branchName: string;
}

export interface RankedBranchRow extends BranchStatusRow {
  avgTicket: number;
  alertCount: number;
}

export interface ComparisonRow {
  type: "period" | "product" | "category" | "expense" | "staff" | "delivery";
  branchId: string;
  branchName: string;
  label: string;
  value: number;
  count: number;
  period: "today" | "week";
}

export interface MetricSource {
  metric: string;
  source: "local" | "backend_online";
  detail: string;
}

export interface ManagerMultiBranchReport {
  /**
   * Taken from the function's return type, so a figure added to summarizeBranches appears here by
   * itself.
   */
  summary: ReturnType<typeof summarizeBranches>;
  branchRows: RankedBranchRow[];
  comparisonRows: ComparisonRow[];
  metricSources: readonly MetricSource[];
}

const DEFAULT_METRIC_SOURCES: readonly MetricSource[] = [
  {
    metric: "Ventas, caja, inventario bajo, gastos, staff y delivery",
    source: "local",
    detail: "Calculado desde SQLite local y disponible offline por sucursal.",
  },
  {
    metric: "Confirmacion del proveedor de terminales y sync entre dispositivos",
    source: "backend_online",
    detail: "Requiere conexion en línea para ver estados finales de otros dispositivos.",
  },
];

export function buildManagerMultiBranchReport(input: {
  branchRows: readonly BranchStatusRow[];
  comparisonRows: readonly ComparisonRow[];
  metricSources?: readonly MetricSource[];
}): ManagerMultiBranchReport {
  const branchRows = rankBranches(input.branchRows.map(normalizeBranchRow));
  // Comparison rows are filtered after they are cleaned, so a row with value -5 and count 0
  // becomes 0 and 0 and is dropped. One positive figure is enough to keep a row.
  return {
    summary: summarizeBranches(branchRows),
    branchRows,
    comparisonRows: input.comparisonRows
      .map(normalizeComparisonRow)
      .filter((row) => row.value > 0 || row.count > 0),
    metricSources: input.metricSources ?? DEFAULT_METRIC_SOURCES,
  };
}

/** The branches that need attention first, then the best sellers. */
function rankBranches(rows: readonly RankedBranchRow[]): RankedBranchRow[] {
  // Sales decide only between equal alert counts: a branch with 2 alerts and no sales stands above
  // one with 1 alert and the highest sales.
  return rows.toSorted((a, b) => b.alertCount - a.alertCount || b.todaySales - a.todaySales);
}

function normalizeBranchRow(row: BranchStatusRow): RankedBranchRow {
  const figures: BranchFigures = {
    todaySales: wholeAmount(row.todaySales),
    weekSales: wholeAmount(row.weekSales),
    todayOrderCount: wholeAmount(row.todayOrderCount),
    openOrderCount: wholeAmount(row.openOrderCount),
    cashDifference: signedWhole(row.cashDifference),
    lowStockCount: wholeAmount(row.lowStockCount),
    terminalCount: wholeAmount(row.terminalCount),
    terminalIssueCount: wholeAmount(row.terminalIssueCount),
    activeDeliveryCount: wholeAmount(row.activeDeliveryCount),
    staffClockedInCount: wholeAmount(row.staffClockedInCount),
  };
  // The cleaned figures are spread after the row so that they replace the raw ones. A cash
  // difference adds one alert whatever its size or sign, while stock and terminals add their full
  // counts: 3 low items, 1 terminal issue and a difference of -50 make 5.
  return {
    ...row,
    ...figures,
    branchName: branchName(row),
    avgTicket: roundedAverage(figures.todaySales, figures.todayOrderCount),
    alertCount: figures.lowStockCount + figures.terminalIssueCount + (figures.cashDifference === 0 ? 0 : 1),
  };
}

function normalizeComparisonRow(row: ComparisonRow): ComparisonRow {
  return {
    ...row,
    branchName: branchName(row),
    label: row.label?.trim() || "Sin detalle",
    value: wholeAmount(row.value),
    count: wholeAmount(row.count),
  };
}

/**
 * Accepts null although the row types promise a string, so a branch without a name still gets a
 * label.
 */
function branchName(row: { branchName: string | null }): string {
  return row.branchName?.trim() || "Sucursal";
}

function summarizeBranches(rows: readonly RankedBranchRow[]) {
  // Differences of +500 and -500 add up to 0 in cashDifference, yet their two branches still
  // contribute two alerts.
  const total = (figure: keyof BranchFigures | "alertCount") => sumBy(rows, (row) => row[figure]);
  return {
    branchCount: rows.length,
    totalSalesToday: total("todaySales"),
    totalSalesWeek: total("weekSales"),
    openOrderCount: total("openOrderCount"),
    lowStockCount: total("lowStockCount"),
    terminalCount: total("terminalCount"),
    terminalIssueCount: total("terminalIssueCount"),
    activeDeliveryCount: total("activeDeliveryCount"),
    cashDifference: total("cashDifference"),
    alertCount: total("alertCount"),
  };
}
