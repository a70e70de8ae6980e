/*
 * Turns a branch's CSV or a table's PNG into a named file with a title and passes it to
 * `saveOrShareFile`, whose result tells callers how it was handed over.
 */
import { type FileHandover, type ShareSheet, saveOrShareFile } from "#src/store/desktop/saveOrShareFile.ts";
import { formatQrCsvFilename, formatQrImageFilename } from "../../../rules/adminTableRules.ts";

interface BranchExport {
  branchName: string;
  /**
   * The QR sheets leave this out; the test passes its own.
   */
  sharing?: ShareSheet;
}

export function shareAdminTableQrCsv({
  branchName,
  csv,
  sharing,
}: BranchExport & { csv: string }): Promise<FileHandover> {
  return saveOrShareFile({
    name: formatQrCsvFilename(branchName),
    mimeType: "text/csv",
    content: { text: csv, bom: true },
    shareTitle: `QR de mesas - ${branchName}`,
    sharing,
  });
}

export function shareAdminTableQrImage(
  image: BranchExport & { tableNumber: string; base64: string },
): Promise<FileHandover> {
  // `base64` must come without a data URL prefix, as `drawQrPng` returns it.
  return saveOrShareFile({
    name: formatQrImageFilename(image.branchName, image.tableNumber),
    mimeType: "image/png",
    content: { base64: image.base64 },
    shareTitle: `QR mesa ${image.tableNumber}`,
    sharing: image.sharing,
  });
}
