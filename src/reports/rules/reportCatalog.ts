export interface ReportCatalogItem {
  id: string;
  title: string;
  subtitle: string;
  category: string;
  /** Any status but "available" lists the report without letting it be opened. */
  status: string;
  icon: "reports" | "star" | "cash" | "card";
}

const REPORT_CATALOG: readonly ReportCatalogItem[] = [
  {
    id: "operational-daily",
    title: "Reporte operativo diario",
    subtitle: "Resumen gerencial por sucursal con cocina e impresión.",
    category: "operación",
    status: "available",
    icon: "reports",
  },
  {
    id: "top-products",
    title: "Top productos",
    subtitle: "Productos con mayor venta del día.",
    category: "ventas",
    status: "available",
    icon: "star",
  },
  {
    id: "cash-summary",
    title: "Caja y cortes",
    subtitle: "Efectivo esperado, contado y diferencias por caja.",
    category: "pagos",
    status: "available",
    icon: "cash",
  },
  {
    id: "payment-methods",
    title: "Métodos de pago",
    subtitle: "Efectivo, terminales y transferencias.",
    category: "pagos",
    status: "available",
    icon: "card",
  },
];

function isAvailable(item: ReportCatalogItem): boolean {
  return item.status === "available";
}

export function getReportCatalogItems(): readonly ReportCatalogItem[] {
  return REPORT_CATALOG;
}

/** @public */
export function getAvailableReportIds(): string[] {
  return REPORT_CATALOG.filter(isAvailable).map((item) => item.id);
}

export function findAvailableReport(reportId: string | undefined): ReportCatalogItem | undefined {
  return REPORT_CATALOG.find((item) => item.id === reportId && isAvailable(item));
}

export function getReportDetailTarget(item: ReportCatalogItem) {
  return isAvailable(item) ? { pathname: "/report-detail", params: { reportId: item.id } } : null;
}
