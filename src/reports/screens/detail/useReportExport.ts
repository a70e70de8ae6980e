/*
 * Runs report exports for a screen and keeps the message about the last one. The format serves as
 * the action's key, which is how busyFormat can say which export is running.
 */
import { useState } from "react";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import type { ReportExportFormat, TitledReport } from "../../rules/reportExportFormat.ts";
import { shareReportExport } from "./reportExportShare.ts";

export function useReportExport() {
  const action = useAction();
  const [message, setMessage] = useState("");

  // A "saved" result gets a message, and a shared file ends silently. Failures are caught here, so
  // they do not reach useAction. The alert is not awaited, so an open dialog does not hold the
  // export as busy.
  async function exportAndTell(report: TitledReport, format: ReportExportFormat) {
    setMessage("");
    try {
      if ((await shareReportExport({ ...report, format })) === "saved") setMessage("Archivo guardado.");
    } catch (failure) {
      const reason = errorMessage(failure, "Intenta de nuevo.");
      setMessage(`No se pudo exportar. ${reason}`);
      void showAlert("No se pudo exportar", reason);
    }
  }

  return {
    message,
    busyFormat: action.busyKey,
    run: (report: TitledReport, format: ReportExportFormat) =>
      action.run(() => exportAndTell(report, format), { key: format }),
  };
}
