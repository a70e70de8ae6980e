/**
 * Turns the day's figures into the alerts a manager sees. Each figure becomes a check with a
 * severity, and checks that stay at "info" are dropped, except the one on stock. Thresholds are
 * inclusive: a cash difference of 1999 is "info", 2000 is a "warning" and 10000 is "danger".
 */
const CASH_DIFF_WARNING_CENTS = 2000;
const CASH_DIFF_DANGER_CENTS = 10_000;
const CANCELLATION_WARNING_COUNT = 3;
const CANCELLATION_DANGER_COUNT = 6;

export type ManagerSeverity = "info" | "warning" | "danger";

export interface ManagerAlert {
  id: "cash-difference" | "cancellations" | "low-stock" | "terminal-issues";
  severity: ManagerSeverity;
  title: string;
  detail: string;
  /**
   * Null when the alert leads to no screen.
   */
  route: "/admin-cash" | "/admin-sync" | null;
}

/** Cash over is as suspicious as cash short. */
export function cashDifferenceSeverity(difference: number): ManagerSeverity {
  return severityOf(Math.abs(difference), CASH_DIFF_WARNING_CENTS, CASH_DIFF_DANGER_CENTS);
}

export function cancellationSeverity(count: number): ManagerSeverity {
  return severityOf(count, CANCELLATION_WARNING_COUNT, CANCELLATION_DANGER_COUNT);
}

function severityOf(value: number, warningFrom: number, dangerFrom: number): ManagerSeverity {
  // The higher limit is tested first, since a value that reaches it also passes the lower one.
  if (value >= dangerFrom) return "danger";
  return value >= warningFrom ? "warning" : "info";
}

/** What stock has to say comes after the rest, so its place is kept even when there is nothing to warn of. */
export function buildManagerAlerts(figures: {
  cashDifference: number;
  cancellationCount: number;
  /** Null while the server has not answered. */
  lowStockCount: number | null;
  terminalIssueCount: number;
}): ManagerAlert[] {
  const { cashDifference, cancellationCount, lowStockCount, terminalIssueCount } = figures;
  // The alerts come out in the order written here. A cash difference of 0 gets the title for a
  // surplus, but its severity is "info", so the filter removes it before anyone sees it. Terminal
  // issues warn from the first one and do not rise to "danger".
  const checks: ManagerAlert[] = [
    {
      id: "cash-difference",
      severity: cashDifferenceSeverity(cashDifference),
      title: cashDifference < 0 ? "Faltante en caja" : "Sobrante en caja",
      detail: "Revisa el corte: la diferencia supera el umbral.",
      route: "/admin-cash",
    },
    {
      id: "cancellations",
      severity: cancellationSeverity(cancellationCount),
      title: "Cancelaciones elevadas",
      detail: `${cancellationCount} cancelaciones hoy.`,
      route: null,
    },
    { id: "low-stock", route: null, ...stockTexts(lowStockCount) },
    {
      id: "terminal-issues",
      severity: terminalIssueCount > 0 ? "warning" : "info",
      title: "Terminales con incidencia",
      detail: `${terminalIssueCount} terminal(es) requieren atención.`,
      route: "/admin-sync",
    },
  ];
  // Stock is exempt by its id, so changing that id here or in the list would make its calm states
  // disappear.
  return checks.filter((check) => check.severity !== "info" || check.id === "low-stock");
}

export const STOCK_UNKNOWN = "Inventario sin revisar";

function stockTexts(lowStockCount: number | null): Pick<ManagerAlert, "severity" | "title" | "detail"> {
  // Null must be told apart from 0: an unanswered server is not the same as full stock, and both
  // are "info".
  if (lowStockCount === null) {
    return { severity: "info", title: STOCK_UNKNOWN, detail: "El servidor aún no responde." };
  }
  if (lowStockCount === 0) {
    return { severity: "info", title: "Inventario al día", detail: "Ningún ingrediente con bajo stock." };
  }
  return {
    severity: "warning",
    title: "Insumos por agotarse",
    detail: `${lowStockCount} ingrediente(s) con bajo stock.`,
  };
}
