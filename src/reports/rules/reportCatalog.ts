/*
 * Holds the fixed list of reports, with the texts and icon for each, and decides which of them can
 * be opened. The tuple of ids sets the order, the type and the runtime check, and the catalog is
 * put together from it once, when the module loads. Lookups and navigation both go through the
 * same availability test, so a listed report that is not available cannot be reached by its id
 * either.
 */
import { isOneOf } from "#src/lib/isOneOf.ts";

/** In the order in which they are listed. */
const REPORT_IDS = ["operational-daily", "top-products", "cash-summary", "payment-methods"] as const;
export type ReportId = (typeof REPORT_IDS)[number];
/**
 * Narrows a plain string, such as one from a route, to a known id.
 */
export const isReportId = isOneOf(REPORT_IDS);

export interface ReportCatalogItem {
  id: ReportId;
  title: string;
  subtitle: string;
  category: string;
  /** Any status but "available" lists the report without letting it be opened. */
  status: string;
  icon: "reports" | "star" | "cash" | "card";
}

/**
 * The record type demands an entry for each id, so an id added above does not compile until it is
 * described here.
 */
const REPORTS: Record<ReportId, Omit<ReportCatalogItem, "id">> = {
  "operational-daily": {
    title: "Reporte operativo diario",
    subtitle: "Resumen gerencial por sucursal con cocina e impresión.",
    category: "operación",
    status: "available",
    icon: "reports",
  },
  "top-products": {
    title: "Top productos",
    subtitle: "Productos con mayor venta del día.",
    category: "ventas",
    status: "available",
    icon: "star",
  },
  "cash-summary": {
    title: "Caja y cortes",
    subtitle: "Efectivo esperado, contado y diferencias por caja.",
    category: "pagos",
    status: "available",
    icon: "cash",
  },
  "payment-methods": {
    title: "Métodos de pago",
    subtitle: "Efectivo, terminales y transferencias.",
    category: "pagos",
    status: "available",
    icon: "card",
  },
};
/**
 * Mapped over the ids, not over the record, so the tuple alone decides the order.
 */
const REPORT_CATALOG: readonly ReportCatalogItem[] = REPORT_IDS.map((id) => ({ id, ...REPORTS[id] }));

function isAvailable(item: ReportCatalogItem): boolean {
  return item.status === "available";
}

/**
 * Includes the reports that cannot be opened. The list is shared by all callers, hence read-only.
 */
export function getReportCatalogItems(): readonly ReportCatalogItem[] {
  return REPORT_CATALOG;
}

/** @public */
export function getAvailableReportIds(): string[] {
  return REPORT_CATALOG.filter(isAvailable).map((item) => item.id);
}

/**
 * A missing id, an unknown one and a report that is not available all give undefined.
 */
export function findAvailableReport(reportId: string | undefined): ReportCatalogItem | undefined {
  return REPORT_CATALOG.find((item) => item.id === reportId && isAvailable(item));
}

/**
 * Null means that the item is listed but leads nowhere.
 */
export function getReportDetailTarget(item: ReportCatalogItem) {
  return isAvailable(item) ? { pathname: "/report-detail", params: { reportId: item.id } } : null;
}
