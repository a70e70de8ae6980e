/*
 * Builds a report file in the requested format and passes it to saveOrShareFile, whose result
 * tells the caller how the file was handed over. CSV and HTML are text from the export rules; a
 * PDF is printed from that same HTML, by the desktop host or by the platform's printer. Errors
 * reject the promise and are left to the caller.
 */
import { getTolmarDesktop } from "#src/store/desktop/bridge.ts";
import {
  CANNOT_SHARE_FILES_MESSAGE,
  type FileHandover,
  type ShareSheet,
  saveOrShareFile,
} from "#src/store/desktop/saveOrShareFile.ts";
import {
  buildReportCsv,
  buildReportHtml,
  getReportExportFilename,
  type ReportExportFormat,
  type TitledReport,
} from "../../rules/reportExportFormat.ts";

const MIME_TYPES = { csv: "text/csv", html: "text/html", pdf: "application/pdf" } as const;

type ReportExport = TitledReport & { format: ReportExportFormat };

/** What stands in for the host where the page runs without one. A plain browser makes no PDF files. */
interface HostlessPlatform {
  sharing?: ShareSheet;
  printToPdf?(html: string): Promise<{ base64: string }>;
}

export async function shareReportExport(
  request: ReportExport,
  platform: HostlessPlatform = {},
): Promise<FileHandover> {
  // One timestamp goes to both the file name and the HTML, so they cannot differ when an export
  // runs across midnight.
  const dated = { ...request, generatedAt: new Date() };
  return saveOrShareFile({
    name: getReportExportFilename(dated),
    mimeType: MIME_TYPES[request.format],
    content: await buildContent(dated, platform),
    shareTitle: request.title,
    sharing: platform.sharing,
  });
}

async function buildContent(request: ReportExport & { generatedAt: Date }, { printToPdf }: HostlessPlatform) {
  // The byte-order mark helps spreadsheet programs recognise UTF-8, so that accents as in "Método"
  // read correctly.
  if (request.format === "csv") return { text: buildReportCsv(request.reportId, request.report), bom: true };
  const html = buildReportHtml(request);
  if (request.format === "html") return { text: html };

  const desktop = getTolmarDesktop();
  // The host comes first even when a printer was passed in. With neither, the export stops here,
  // before saveOrShareFile is called.
  if (desktop) return desktop.files.htmlToPdf({ html, pageSize: "Letter" });
  if (!printToPdf) throw new Error(CANNOT_SHARE_FILES_MESSAGE);
  return printToPdf(html);
}
