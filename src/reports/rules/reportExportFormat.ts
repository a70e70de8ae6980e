/*
 * Writes a report as CSV text or as a complete HTML page and names the exported file. Both writers
 * take their rows from the same export table, so they show the same cells and differ only in
 * quoting and markup. The name and the page are dated by the device's local day, at the given
 * instant or else now.
 */
import { buildCsv } from "#src/lib/csv.ts";
import { type Instant, localDateKey } from "#src/lib/dates.ts";
import { buildReportExportTable, type ReportExportTable } from "./reportExportTable.ts";
import type { TodayReport } from "./reportRecords.ts";

/**
 * The values double as the file extensions.
 */
export const REPORT_EXPORT_FORMATS = ["csv", "html", "pdf"] as const;
export type ReportExportFormat = (typeof REPORT_EXPORT_FORMATS)[number];

export interface TitledReport {
  reportId: string;
  title: string;
  report: TodayReport;
}

const STYLE_SHEET = `
body { font-family: system-ui, sans-serif; color: #1f2937; margin: 28px; }
h1 { font-size: 24px; margin: 0 0 6px; }
.meta { color: #6b7280; font-size: 12px; margin: 0 0 20px; }
table { width: 100%; border-collapse: collapse; font-size: 12px; }
th { text-align: left; background: #f3f4f6; }
th, td { padding: 9px; border-bottom: 1px solid #e5e7eb; }
`;

/**
 * Callers that name a file and build its page should pass the same `generatedAt`: two separate
 * readings of the clock can fall on either side of midnight.
 */
export function getReportExportFilename(file: {
  reportId: string;
  format: ReportExportFormat;
  generatedAt?: Instant;
}): string {
  return `tolmar-${file.reportId}-${localDateKey(file.generatedAt ?? new Date())}.${file.format}`;
}

export function buildReportCsv(reportId: string, report: TodayReport): string {
  const { headers, rows, emptyMessage } = buildReportExportTable(reportId, report);
  // An empty report still gets its headers, with the message in the first cell of the only row.
  return buildCsv([headers, ...(rows.length > 0 ? rows : [[emptyMessage]])]);
}

export function buildReportHtml(page: TitledReport & { generatedAt?: Instant }): string {
  const table = buildReportExportTable(page.reportId, page.report);
  // Escaped once here, since it goes into both the title tag and the heading. The cells are
  // escaped in `htmlRow`.
  const title = escapeHtml(page.title);
  return `<!doctype html>
<html lang="es">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<style>${STYLE_SHEET}</style>
</head>
<body>
<h1>${title}</h1>
<p class="meta">Generado por Tolmar el ${localDateKey(page.generatedAt ?? new Date())}</p>
<table>
<thead>${htmlRow("th", table.headers)}</thead>
<tbody>${htmlBodyRows(table)}</tbody>
</table>
</body>
</html>`;
}

function htmlBodyRows({ headers, rows, emptyMessage }: ReportExportTable): string {
  // One cell spans all the columns, so the message is not squeezed into the first.
  if (rows.length === 0) return `<tr><td colspan="${headers.length}">${escapeHtml(emptyMessage)}</td></tr>`;
  return rows.map((row) => htmlRow("td", row)).join("");
}

/**
 * A null becomes an empty cell, where `String` alone would print "null". A 0 is kept as "0".
 */
function htmlRow(tag: "th" | "td", cells: ReportExportTable["rows"][number]): string {
  return `<tr>${cells.map((cell) => `<${tag}>${escapeHtml(String(cell ?? ""))}</${tag}>`).join("")}</tr>`;
}

/**
 * The ampersand must go first. Replaced last, it would turn the "&lt;" made from "<" into
 * "&amp;lt;".
 */
function escapeHtml(text: string): string {
  return text
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;")
    .replaceAll('"', "&quot;")
    .replaceAll("'", "&#39;");
}
