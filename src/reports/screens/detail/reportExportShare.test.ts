/*
 * Checks how shareReportExport behaves without a desktop host, using a report with no data. A fake
 * share sheet and PDF printer stand in for the platform in the first test; the second offers no
 * means of sharing.
 */
import { expect, test } from "vitest";
import { EMPTY_TODAY_REPORT } from "../../rules/builders/todayReport.ts";
import { shareReportExport } from "./reportExportShare.ts";

const REPORT = { reportId: "payment-methods", title: "Métodos de pago", report: EMPTY_TODAY_REPORT };

test("without a host the file goes to the share sheet, a CSV without its byte-order mark", async () => {
  // The fake share sheet adds files in the order of the awaited calls, CSV then PDF, and the
  // expected list relies on that order.
  const files: File[] = [];
  const sharing = {
    canShare: () => true,
    share: async (offer?: ShareData) => void files.push(...(offer?.files ?? [])),
  };
  const platform = { sharing, printToPdf: async () => ({ base64: btoa("%PDF") }) };

  expect(await shareReportExport({ ...REPORT, format: "csv" }, platform)).toBe("shared");
  expect(await shareReportExport({ ...REPORT, format: "pdf" }, platform)).toBe("shared");
  // Buffer keeps a byte-order mark when it decodes, whereas File.text() would drop it, so a mark
  // left in the CSV makes the comparison fail.
  const contents = await Promise.all(
    files.map(async (file) => [file.type, Buffer.from(await file.arrayBuffer()).toString()]),
  );
  expect(contents).toEqual([
    ["text/csv", "Método,Importe,Participacion\nSin pagos registrados."],
    ["application/pdf", "%PDF"],
  ]);
});

test.each(["html", "pdf"] as const)("where nothing can be shared, %s fails", async (format) => {
  await expect(shareReportExport({ ...REPORT, format }, { sharing: {} })).rejects.toThrow(
    "El dispositivo no permite compartir archivos desde Tolmar.",
  );
});
