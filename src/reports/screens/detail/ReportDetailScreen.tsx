/*
 * Shows one report in full, with a button for each export format. The route's reportId is first
 * looked up in the catalog; the item found then supplies the header, the body and the exports, and
 * without one the page keeps its header over an empty panel. Loading and exporting are separate
 * hooks, each with its own notice, so a failed export does not replace a loading error.
 */
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { EmptyPanel } from "#src/ui/display/StatePanel.tsx";
import { ModuleHeader } from "#src/ui/headers/Headers.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { goBackOr, router } from "#src/ui/navigation/router.ts";
import { useRouteParams } from "#src/ui/navigation/screenHooks.ts";
import { findAvailableReport } from "../../rules/reportCatalog.ts";
import { REPORT_EXPORT_FORMATS } from "../../rules/reportExportFormat.ts";
import { getReportCardPadding } from "../../rules/reportLayout.ts";
import { useTodayReport } from "../useTodayReport.ts";
import { ReportContent } from "./ReportContent.tsx";
import { useReportExport } from "./useReportExport.ts";

export function ReportDetailScreen() {
  // The lookup may find nothing, but the hooks below still have to run, because React needs the
  // same hook calls on every render. The check on item therefore waits until the markup.
  const item = findAvailableReport(useRouteParams().reportId);
  // Loading is enabled only with a local session. The export buttons wait for the "ready" status,
  // which keeps figures that have not loaded out of a file.
  const { report, status, error } = useTodayReport({
    fallbackError: "No se pudo cargar el reporte.",
    enabled: getCurrentLocalSession() !== null,
  });
  // busyFormat names the export under way. While it is "pdf", that button shows as busy and all of
  // them are disabled, until it returns to null.
  const exporting = useReportExport();

  const header = (
    <ModuleHeader
      title={item?.title ?? "Reporte"}
      subtitle={item?.subtitle ?? "No se encontro el reporte solicitado."}
      backLabel="Reportes"
      onBack={() => goBackOr(router, "/(tabs)/reports")}
    />
  );
  return (
    <Screen maxWidth={720} header={header}>
      {item && (
        <Row equal>
          {REPORT_EXPORT_FORMATS.map((format) => (
            <Button
              key={format}
              label={format.toUpperCase()}
              icon="download"
              variant="secondary"
              busy={exporting.busyFormat === format}
              disabled={status !== "ready" || exporting.busyFormat !== null}
              onPress={() => exporting.run({ reportId: item.id, title: item.title, report }, format)}
            />
          ))}
        </Row>
      )}
      <Notice tone="neutral">{exporting.message}</Notice>
      <Notice tone="danger">{error}</Notice>
      {item ? (
        <Card accessibilityLabel={item.title} padded={getReportCardPadding(item.id)}>
          <ReportContent reportId={item.id} report={report} />
        </Card>
      ) : (
        <Card>
          <EmptyPanel
            compact
            icon="reports"
            title="Reporte no disponible"
            message="Este reporte aun no esta listo o no existe en el catalogo."
          />
        </Card>
      )}
    </Screen>
  );
}
