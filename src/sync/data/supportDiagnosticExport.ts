/*
 * Builds a diagnostic report from the device's own database and hands it over as a JSON file. The
 * loader joins the local workspace, the sync health and a summary of the cloud status its caller
 * already holds. The resulting report is then passed to shareSupportDiagnosticReport, which reads
 * nothing more from the database.
 */
import { nowIso } from "#src/lib/dates.ts";
import { buildSetting } from "#src/store/buildSettings.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { type FileHandover, type ShareSheet, saveOrShareFile } from "#src/store/desktop/saveOrShareFile.ts";
import { LOCAL_SCHEMA_VERSION } from "#src/store/schema/localSchema.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { type CloudStatus, summarizeCloud } from "../rules/status/cloudStatus.ts";
import {
  buildSupportDiagnosticFilename,
  buildSupportDiagnosticReport,
  buildSupportDiagnosticText,
  describeWorkspace,
  type SupportDiagnosticReport,
} from "../rules/status/supportDiagnostic.ts";
import { loadLocalSyncHealth } from "./syncHealth.ts";

/** The device's state is read afresh; the server is not asked again. */
export async function loadSupportDiagnosticReport(
  db: LocalDatabase,
  cloud: CloudStatus,
): Promise<SupportDiagnosticReport> {
  const workspace = await loadLocalWorkspace(db);
  // A report can't do without a workspace: its organization id goes into the file name. The throw
  // comes before the health queries run.
  if (!workspace) throw new Error("No hay restaurante local para diagnosticar.");
  const version = buildSetting("VITE_APP_VERSION");
  return buildSupportDiagnosticReport({
    ...(await loadLocalSyncHealth(db)),
    generatedAt: nowIso(),
    app: {
      name: "Tolmar",
      version: version || "unknown",
      runtimeVersion: null,
      platform: "web",
      appOwnership: null,
    },
    workspace: describeWorkspace(workspace),
    schemaVersion: LOCAL_SCHEMA_VERSION,
    backend: summarizeCloud(cloud),
  });
}

/**
 * The file name takes its time from the report's generatedAt, not from the moment of sharing, so
 * sharing one report twice gives the same name. Without `sharing` the choice of how to hand over
 * the file is left to saveOrShareFile.
 */
export function shareSupportDiagnosticReport({
  report,
  sharing,
}: {
  report: SupportDiagnosticReport;
  sharing?: ShareSheet;
}): Promise<FileHandover> {
  return saveOrShareFile({
    name: buildSupportDiagnosticFilename(report.workspace.organizationId, report.generatedAt),
    mimeType: "application/json",
    content: { text: buildSupportDiagnosticText(report) },
    shareTitle: "Diagnostico Tolmar",
    unavailableMessage: "El dispositivo no permite compartir diagnosticos desde Tolmar.",
    sharing,
  });
}
