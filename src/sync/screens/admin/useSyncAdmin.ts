/*
 * Backs the sync administration screen: it loads the local health with the server's overview, and
 * runs three actions on them, namely retry, export and conflict resolution. Each action goes
 * through perform, which clears the old notice, runs the work, publishes its outcome and then
 * calls a follow-up. For retry and resolution the follow-up is a reload, so the screen shows the
 * new state; for export it is an alert on failure.
 */
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { useVisitNotice } from "#src/ui/navigation/screenHooks.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { loadBackendSyncOverview, resolveBackendSyncConflict } from "../../api/syncApi.ts";
import { pushWorkspaceSnapshot } from "../../data/snapshotPush.ts";
import {
  loadSupportDiagnosticReport,
  shareSupportDiagnosticReport,
} from "../../data/supportDiagnosticExport.ts";
import { loadLocalSyncHealth } from "../../data/syncHealth.ts";
import { runFullSync } from "../../data/syncRun.ts";
import { loadSyncSession } from "../../data/syncSession.ts";
import type { CloudStatus } from "../../rules/status/cloudStatus.ts";
import type { SyncConflictResolution } from "../../rules/wire.ts";

/**
 * Keyed by what shareSupportDiagnosticReport answers; a new answer there needs an entry here.
 */
const EXPORT_NOTICES = {
  saved: "Archivo guardado.",
  shared: "Diagnóstico exportado para soporte.",
  cancelled: "",
};
const RESOLUTION_NOTICES = {
  resolved: "Conflicto remoto marcado como resuelto.",
  ignored: "Conflicto remoto ignorado.",
};

/**
 * The flag is set only on the failure path, so its absence means success.
 */
type Outcome = { text: string; failed?: boolean };

export function useSyncAdmin() {
  const load = useLoad(loadSyncState, [], { fallbackError: "No se pudo cargar la sincronización." });
  const { run, busy } = useAction();
  const [notice, setNotice] = useVisitNotice<Outcome | null>(null);

  /** One action at a time; `work` answers with its notice. */
  const perform = (work: () => Promise<string>, fallbackError: string, then: (outcome: Outcome) => unknown) =>
    run(async () => {
      // Cleared first, so the result of an earlier action does not stand beside one still running.
      setNotice(null);
      // Both handlers go to one then call, which turns a rejection into an ordinary outcome. The
      // notice and the follow-up therefore run after failures too, and an error without a message
      // gets the fallback text.
      const outcome = await work().then(
        (text) => ({ text }),
        (error: unknown) => ({ text: errorMessage(error, "") || fallbackError, failed: true }),
      );
      setNotice(outcome);
      // Awaited inside run, so a reload belongs to the action rather than trailing after it.
      await then(outcome);
    });

  const retry = () => perform(retrySync, "No se pudo reintentar la sincronización.", load.reload);

  const exportDiagnostic = (cloud: CloudStatus) =>
    perform(() => exportReport(cloud), "No se pudo exportar diagnóstico.", alertExportFailure);

  const resolveConflict = (id: string, resolution: SyncConflictResolution) =>
    perform(
      () => resolveBackendSyncConflict(id, resolution).then(() => RESOLUTION_NOTICES[resolution]),
      "No se pudo actualizar el conflicto remoto.",
      load.reload,
    );

  return { state: load.state, busy, notice, retry, exportDiagnostic, resolveConflict };
}

/** Null without a restaurant. A server that fails never hides the device's own state. */
async function loadSyncState() {
  // The local reads have no catch: if one fails, the whole load fails. Only the server call below
  // is turned into an error status, which keeps the device's health on screen while offline.
  const db = await getLocalDatabase();
  if (!(await loadLocalWorkspace(db))) return null;
  const health = await loadLocalSyncHealth(db);
  const cloud = await loadBackendSyncOverview().catch(
    (error: unknown): CloudStatus => ({
      status: "error",
      error: errorMessage(error, "") || "No se pudo conectar con el servidor.",
    }),
  );
  return { health, cloud };
}

async function retrySync(): Promise<string> {
  // Checked before any sync work starts; the throw reaches perform and becomes a failed notice.
  if (!(await loadSyncSession())) throw new Error("No hay una sesión activa.");
  const db = await getLocalDatabase();
  await runFullSync(db, { forceWorkspaceSnapshot: true, fullPull: true });
  // No run waits for it, but what is shown next tells of it.
  await pushWorkspaceSnapshot(db, { retryNow: true });
  return "Sincronización reintentada.";
}

async function exportReport(cloud: CloudStatus): Promise<string> {
  const report = await loadSupportDiagnosticReport(await getLocalDatabase(), cloud);
  return EXPORT_NOTICES[await shareSupportDiagnosticReport({ report })];
}

/**
 * Success is told by the notice alone. The alert is not awaited, so an open dialog does not hold
 * the action.
 */
function alertExportFailure({ text, failed }: Outcome): void {
  if (failed) void showAlert("Diagnóstico", text);
}
