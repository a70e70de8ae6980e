const FIRST_CHARTED_HOUR = 8;
const KPI_CARD_WIDTHS = { 4: "23.5%", 2: "48.5%", 1: "100%" } as const;

function getReportKpiColumns(windowWidth: number): 1 | 2 | 4 {
  if (windowWidth >= 720) return 4;
  return windowWidth >= 380 ? 2 : 1;
}

export function getReportKpiCardWidth(windowWidth: number): string {
  return KPI_CARD_WIDTHS[getReportKpiColumns(windowWidth)];
}

/** The rows of the products report run from edge to edge of their card. */
export function getReportCardPadding(reportId: string): boolean {
  return reportId !== "top-products";
}

export interface HourlyBar {
  hour: number;
  amount: number;
  /** From 0 to 1, of the busiest hour that is charted. */
  share: number;
}

/** The hours from 8 to 23. What was sold earlier counts in the day's total but has no bar. */
export function hourlyBars(hourlySales: readonly number[]): HourlyBar[] {
  const amounts = hourlySales.slice(FIRST_CHARTED_HOUR);
  const scale = Math.max(1, ...amounts);
  return amounts.map((amount, index) => ({
    hour: FIRST_CHARTED_HOUR + index,
    amount,
    share: amount / scale,
  }));
}
