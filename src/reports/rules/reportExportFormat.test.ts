/*
 * Compares the exported files with their exact text: the CSV of each report, the HTML page and the
 * file name. Most tests use one hand-made report, while the test of an uncounted drawer loads its
 * report from a seeded database. The fixed evening instant shows whether dates follow the local
 * calendar or UTC.
 */
import { expect, test } from "vitest";
import { createCashRestaurant, march, seedMovement, seedShift } from "#dev/testing/testCash.ts";
import { loadTodayReport } from "../data/reportLoaders.ts";
import { buildCashSummaryReport } from "./builders/cashSummaryReport.ts";
import { EMPTY_TODAY_REPORT } from "./builders/todayReport.ts";
import { buildReportCsv, buildReportHtml, getReportExportFilename } from "./reportExportFormat.ts";
import type { TodayReport } from "./reportRecords.ts";

/** Already the 11th in UTC. */
const EVENING = march("10 23:30");

/**
 * The product's name holds a comma, quotes, a tag and an ampersand, so the same row tests the
 * quoting of the CSV and the escaping of the page.
 */
const REPORT: TodayReport = {
  ...EMPTY_TODAY_REPORT,
  paymentBreakdown: [{ method: "external_card", amount: 990, pct: 67 }],
  topItems: [{ name: 'Tacos, "<b>" & más', count: 2, revenue: 17000 }],
  configurationBreakdown: {
    summary: { selectionCount: 1, revenue: 0 },
    rows: [{ type: "combo", name: "Bebida: Agua", count: 1, revenue: 0 }],
  },
  operationalDaily: { ...EMPTY_TODAY_REPORT.operationalDaily, tipAmount: 455, tipPct: 15.2 },
  cashSummary: buildCashSummaryReport([
    {
      shiftId: "shift",
      registerName: "Caja 1",
      status: "closed",
      openingAmount: 1000,
      expectedCash: 3000,
      countedCash: 2500,
      difference: -500,
      openedAt: EVENING,
      closedAt: null,
    },
  ]),
};

// Amounts stay whole cents, so 17000 is written without a decimal point. A cell with a comma or
// quotes is wrapped in quotes and its own quotes are doubled. A null leaves an empty cell, hence
// the comma at the end of "Ordenes abiertas,0,". An unknown id gives a one-column file with a
// message instead of an error.
test.each([
  ["payment-methods", "Método,Importe,Participacion\nTerminal externa,990,67%"],
  [
    "top-products",
    'Tipo,Nombre,Cantidad,Venta\nProducto,"Tacos, ""<b>"" & más",2,17000\nCombo,Bebida: Agua,1,0',
  ],
  [
    "operational-daily",
    "Indicador,Valor,Detalle\nPropinas,455,15.2%\nOrdenes abiertas,0,\nMesas ocupadas,0,\nImpresión pendiente,0,",
  ],
  [
    "cash-summary",
    "Caja,Estado,Apertura,Esperado,Contado,Diferencia,Abierta\nCaja 1,closed,1000,3000,2500,-500,2026-03-10",
  ],
  ["unknown", "Reporte\nReporte no disponible."],
])("the CSV of %s", (reportId, csv) => {
  expect(buildReportCsv(reportId, REPORT)).toBe(csv);
});

test("a drawer that nobody has counted is exported without a count, also after midnight", async () => {
  const db = await createCashRestaurant();
  await seedShift(db, "shift", march("10 18:00"));
  await seedMovement(db, "shift", 5000);
  // The shift opened on the 10th and is still open half an hour past midnight, so the report of
  // the 11th must list it too, with its opening date.
  for (const now of [EVENING, march("11 00:30")]) {
    const csv = buildReportCsv("cash-summary", await loadTodayReport(db, now));
    // Expected cash is 100000 plus the movement of 5000. Only the header is cut off, so the single
    // line also proves that the drawer is not listed twice.
    expect(csv.split("\n").slice(1)).toEqual(["Caja principal,open,100000,105000,,,2026-03-10"]);
  }
});

test("the page escapes its title and its cells, and an empty table says so across all columns", () => {
  const page = buildReportHtml({ reportId: "top-products", title: "Pan & 'vino'", report: REPORT });
  expect(page).toContain("<title>Pan &amp; &#39;vino&#39;</title>");
  expect(page).toContain("<h1>Pan &amp; &#39;vino&#39;</h1>");
  expect(page).toContain("<td>Tacos, &quot;&lt;b&gt;&quot; &amp; más</td>");
  // The cash table has seven headers, and the message must span them all.
  expect(buildReportHtml({ reportId: "cash-summary", title: "", report: EMPTY_TODAY_REPORT })).toContain(
    '<tbody><tr><td colspan="7">Sin cortes de caja.</td></tr></tbody>',
  );
});

test("an export made late in the evening carries that day's date", () => {
  // A date taken in UTC would read 2026-03-11 in both the name and the page.
  const dated = { reportId: "cash-summary", generatedAt: EVENING };
  expect(getReportExportFilename({ ...dated, format: "pdf" })).toBe("tolmar-cash-summary-2026-03-10.pdf");
  expect(buildReportHtml({ ...dated, title: "", report: REPORT })).toContain(
    "Generado por Tolmar el 2026-03-10",
  );
});
