import { textToBase64 } from "./base64.ts";
import { getTolmarDesktop, saveDesktopFile } from "./bridge.ts";
import { type FileHandover, openShareSheet } from "./saveOrShareFile.ts";

interface CsvExport {
  title: string;
  csv: string;
  /** By default the title, with ".csv". */
  fileName?: string;
}

/** Hands a CSV to the user: through Save-as on the desktop, through the share sheet in a browser. */
export async function exportCsv(file: CsvExport): Promise<FileHandover> {
  // The host would take what precedes a slash for a folder, and drop it.
  const { title, csv, fileName = `${title.replace(/[/\\]/g, "-")}.csv` } = file;
  const desktop = getTolmarDesktop();
  if (!desktop) return openShareSheet({ title, text: csv });
  const base64 = textToBase64(csv, { bom: true });
  return saveDesktopFile(desktop, { suggestedName: fileName, mimeType: "text/csv", base64 });
}
