import { textToBase64 } from "#src/lib/base64.ts";
import { getTolmarDesktop, saveDesktopFile } from "#src/store/desktop/bridge.ts";
import { type FileHandover, openShareSheet } from "#src/store/desktop/saveOrShareFile.ts";
import { buildCashDayReportCsv, type CashDayReport } from "../../rules/cash/cashDayReport.ts";

/** A file through Save-as on the desktop; elsewhere a message for the share sheet. */
export function exportDayCsv(report: CashDayReport): Promise<FileHandover> {
  const title = `Cierre ${report.branchName} ${report.businessDate}`;
  const text = buildCashDayReportCsv(report);
  const desktop = getTolmarDesktop();
  if (!desktop) return openShareSheet({ title, text });
  return saveDesktopFile(desktop, {
    // The host would take what precedes a slash for a folder, and drop it.
    suggestedName: `${title.replace(/[/\\]/g, "-")}.csv`,
    mimeType: "text/csv",
    base64: textToBase64(text, { bom: true }),
  });
}
