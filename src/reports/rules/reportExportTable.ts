/*
 * Lays each report out as headers, rows and a message for when there are no rows, whatever the
 * file format. The report id picks one of four builders, each of which reads its own part of the
 * day's report. Only the cash table joins two sources, because the summary made for the files
 * writes an uncounted drawer as 0.
 */
import { localDateKey } from "#src/lib/dates.ts";
import { isReportId, type ReportId } from "./reportCatalog.ts";
import { configurationLabel, reportPaymentLabel } from "./reportLabels.ts";
import type { TodayReport } from "./reportRecords.ts";

/** Money cells hold whole cents, which a spreadsheet adds up without rounding. */
export interface ReportExportTable {
  /**
   * One for each cell of a row. The page also uses their number as the width of the empty message.
   */
  headers: string[];
  /**
   * Null stands for a cell left empty, which is not the same as 0.
   */
  rows: (string | number | null)[][];
  emptyMessage: string;
}

/**
 * The record type requires a builder for each report in the catalog.
 */
const TABLES: Record<ReportId, (report: TodayReport) => ReportExportTable> = {
  "operational-daily": operationalTable,
  "top-products": topProductsTable,
  "cash-summary": cashTable,
  "payment-methods": paymentMethodsTable,
};

/**
 * The id may be any string. An unknown one yields no rows, so the writers print the message under
 * a single header.
 */
export function buildReportExportTable(reportId: string, report: TodayReport): ReportExportTable {
  if (isReportId(reportId)) return TABLES[reportId](report);
  return { headers: ["Reporte"], rows: [], emptyMessage: "Reporte no disponible." };
}

function paymentMethodsTable({ paymentBreakdown }: TodayReport): ReportExportTable {
  // The share is text with its sign, such as "67%", while the amount stays a number.
  return {
    headers: ["Método", "Importe", "Participacion"],
    rows: paymentBreakdown.map(({ method, amount, pct }) => [reportPaymentLabel(method), amount, `${pct}%`]),
    emptyMessage: "Sin pagos registrados.",
  };
}

/**
 * Products come first and then the modifiers and combo components, told apart by the "Tipo"
 * column. The empty message needs both lists to be empty.
 */
function topProductsTable({ topItems, configurationBreakdown }: TodayReport): ReportExportTable {
  return {
    headers: ["Tipo", "Nombre", "Cantidad", "Venta"],
    rows: [
      ...topItems.map((item) => ["Producto", item.name, item.count, item.revenue]),
      ...configurationBreakdown.rows.map((row) => [
        configurationLabel(row),
        row.name,
        row.count,
        row.revenue,
      ]),
    ],
    emptyMessage: "Sin productos vendidos.",
  };
}

function operationalTable({ operationalDaily: day }: TodayReport): ReportExportTable {
  // These four rows are present on an idle day too, with zeros in them.
  return {
    headers: ["Indicador", "Valor", "Detalle"],
    rows: [
      ["Propinas", day.tipAmount, `${day.tipPct}%`],
      ["Ordenes abiertas", day.openOrderCount, null],
      ["Mesas ocupadas", day.occupiedTableCount, null],
      ["Impresión pendiente", day.pendingPrintJobCount, null],
    ],
    emptyMessage: "Sin datos operativos.",
  };
}

/** A drawer that nobody has counted has no count to export: a 0 would pass for one that matches. */
function cashTable({ cashSummary, cashShifts }: TodayReport): ReportExportTable {
  // Looked up in `cashShifts`, where a missing count is still null. This also brings in the
  // drawers left open since an earlier day.
  const uncounted = cashShifts.filter(({ summary }) => summary.countedCash === null);
  // Leaves out by id the shifts already taken above, which would otherwise appear a second time
  // with a count of 0.
  const counted = cashSummary.rows.filter(({ shiftId }) => !uncounted.some(({ id }) => id === shiftId));
  // Uncounted drawers go first. One opened with 100000 that took in 5000 shows 105000 as expected
  // and two empty cells after it.
  return {
    headers: ["Caja", "Estado", "Apertura", "Esperado", "Contado", "Diferencia", "Abierta"],
    rows: [
      ...uncounted.map((shift) => [
        shift.cashRegisterName,
        shift.status,
        shift.openingAmount,
        shift.summary.expectedCash,
        null,
        null,
        localDateKey(shift.openedAt),
      ]),
      ...counted.map((shift) => [
        shift.registerName,
        shift.status,
        shift.openingAmount,
        shift.expectedCash,
        shift.countedCash,
        shift.difference,
        localDateKey(shift.openedAt),
      ]),
    ],
    emptyMessage: "Sin cortes de caja.",
  };
}
