/*
 * Turns one branch's business day into totals, reasons it can't be closed yet and a CSV export.
 * summarizeCashDayReport takes shifts and orders the caller has already gathered, adds up the
 * shift summaries and words the blockers and warnings. Its result keeps the whole input, so
 * buildCashDayReportCsv needs nothing else. Nothing is stored or fetched here; both are plain
 * functions of their argument.
 */
import { buildCsv, type CsvCell } from "#src/lib/csv.ts";
import { localMinuteKey } from "#src/lib/dates.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { type CashShiftSummary, shownSales } from "./cashSummary.ts";

export interface CashDayShift {
  id: string;
  cashRegisterName: string;
  status: "open" | "closed";
  openedAt: string;
  closedAt: string | null;
  summary: CashShiftSummary;
}

export interface CashDayOrder {
  id: string;
  label: string;
  total: number;
}

export interface CashDayReportInput {
  branchId: string;
  branchName: string;
  businessDate: string;
  shifts: CashDayShift[];
  openOrders: CashDayOrder[];
  /** Paid orders with lines that nobody marked served. */
  unservedOrders?: CashDayOrder[];
}

export interface CashDayReport extends CashDayReportInput {
  /** An uncounted shift adds its expected cash, but nothing to the counted cash or the difference. */
  totals: Record<keyof CashShiftSummary, number>;
  shiftCount: number;
  openShiftCount: number;
  openOrderCount: number;
  /** What forbids closing the day. */
  blockers: string[];
  warnings: string[];
  /**
   * True exactly when blockers is empty; warnings have no say in it.
   */
  canClose: boolean;
}

export function summarizeCashDayReport(input: CashDayReportInput): CashDayReport {
  // Status alone decides here; neither closedAt nor a missing count makes a shift open.
  const openShiftCount = input.shifts.filter((shift) => shift.status === "open").length;
  const openOrderCount = input.openOrders.length;
  const blockers = [
    ...thereAre(openShiftCount, "caja abierta", "cajas abiertas"),
    ...thereAre(
      openOrderCount,
      "cuenta abierta o pendiente de cobro",
      "cuentas abiertas o pendientes de cobro",
    ),
  ];
  // The lists are passed on as they are, not copied, so the report shares them with its input.
  return {
    ...input,
    totals: sumSummaries(input.shifts),
    shiftCount: input.shifts.length,
    openShiftCount,
    openOrderCount,
    blockers,
    warnings: unservedWarnings(input.unservedOrders?.length ?? 0),
    canClose: blockers.length === 0,
  };
}

/** One sentence that counts something, or none when there is nothing to count. */
function thereAre(count: number, singular: string, plural: string): string[] {
  // Returning a list lets callers spread it, so a zero count leaves no empty sentence behind.
  return count > 0 ? [`Hay ${count} ${count === 1 ? singular : plural}.`] : [];
}

function unservedWarnings(count: number): string[] {
  const unserved = "con productos que nunca se marcaron servidos";
  const consequence =
    "Su inventario se descuenta al sincronizar, pero el stock de esta tablet estuvo alto durante el servicio.";
  // The consequence is appended through map, so it appears only when there is a finding to
  // explain.
  return thereAre(count, `cuenta cobrada ${unserved}`, `cuentas cobradas ${unserved}`).map(
    (finding) => `${finding} ${consequence}`,
  );
}

function sumSummaries(shifts: readonly CashDayShift[]): CashDayReport["totals"] {
  // A null count or difference adds zero. With an open shift in the day, the total difference is
  // therefore not counted minus expected: 5500 counted against 12000 expected can still show -500.
  const total = (field: keyof CashShiftSummary) => sumBy(shifts, (shift) => shift.summary[field] ?? 0);
  return shownSales({
    openingAmount: total("openingAmount"),
    cashSales: total("cashSales"),
    cashIn: total("cashIn"),
    cashOut: total("cashOut"),
    expectedCash: total("expectedCash"),
    countedCash: total("countedCash"),
    cashDifference: total("cashDifference"),
    externalCardTotal: total("externalCardTotal"),
    transferTotal: total("transferTotal"),
    integratedCardTotal: total("integratedCardTotal"),
    grossSales: total("grossSales"),
  });
}

/**
 * Header names and row cells both come from this object in its insertion order, so reordering or
 * adding an entry moves both together. It also sets the column order of the exported file.
 */
const AMOUNT_COLUMNS: Record<string, keyof CashShiftSummary> = {
  venta_bruta: "grossSales",
  efectivo: "cashSales",
  terminal_externa: "externalCardTotal",
  transferencia: "transferTotal",
  terminal_integrada: "integratedCardTotal",
  efectivo_esperado: "expectedCash",
  efectivo_contado: "countedCash",
  diferencia: "cashDifference",
};

/** The day's totals, then one row per shift. Amounts are in cents. */
export function buildCashDayReportCsv(report: CashDayReport): string {
  // The totals went through shownSales when they were summed, so they go straight to amountCells,
  // while shift rows are converted in shiftCells.
  return buildCsv([
    ["tipo", "sucursal", "fecha", ...Object.keys(AMOUNT_COLUMNS)],
    ["RESUMEN", report.branchName, report.businessDate, ...amountCells(report.totals)],
    ...report.shifts.map(shiftCells),
  ]);
}

/** Status and closing time have no header, so they go last and every amount stays under its own. */
function shiftCells(shift: CashDayShift): CsvCell[] {
  const { id, cashRegisterName, openedAt, summary, status, closedAt } = shift;
  const amounts = amountCells(shownSales(summary));
  // The first three cells sit under "tipo", "sucursal" and "fecha", so there must be exactly three
  // before the amounts. An open shift has no closing time and ends in an empty cell.
  return [id, cashRegisterName, localMinuteKey(openedAt), ...amounts, status, localMinuteKey(closedAt)];
}

function amountCells(summary: CashShiftSummary): CsvCell[] {
  return Object.values(AMOUNT_COLUMNS).map((field) => summary[field]);
}
