/*
 * Puts the sync administration page together from what useSyncAdmin returns. The hook owns
 * loading, the running action and the notice; the cards get slices of the loaded value and hand
 * presses back to the hook's actions. The notice sits outside LoadView, so the outcome of an
 * action does not depend on what the load currently shows.
 */
import { Notice } from "#src/ui/display/Notice.tsx";
import { LoadView, NoRestaurantPanel } from "#src/ui/display/StatePanel.tsx";
import { ModuleHeader } from "#src/ui/headers/Headers.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { CloudCard } from "./CloudCard.tsx";
import { FailedEvents } from "./FailedEvents.tsx";
import { HealthChecks } from "./HealthChecks.tsx";
import { LocalStateCard } from "./LocalStateCard.tsx";
import { useSyncAdmin } from "./useSyncAdmin.ts";

export function SyncAdminScreen() {
  const { state, busy, notice, retry, exportDiagnostic, resolveConflict } = useSyncAdmin();
  const header = (
    <ModuleHeader
      title="Sincronización"
      subtitle="Operación"
      onBack={() => router.dismissTo("/(tabs)/more")}
    />
  );
  // Loaded data may be null, which means no restaurant and leads to the panel that asks for the
  // initial setup. The export is wrapped to pass on the cloud status already on screen, so the
  // report describes what the user is looking at.
  return (
    <Screen maxWidth="module" header={header}>
      <Notice tone={notice?.failed ? "danger" : "success"}>{notice?.text}</Notice>
      <LoadView
        state={state}
        loadingTitle="Cargando sincronización"
        errorTitle="No se pudo cargar la sincronización"
      >
        {(sync) =>
          sync ? (
            <>
              <LocalStateCard
                {...sync.health}
                busy={busy}
                onRetry={retry}
                onExport={() => exportDiagnostic(sync.cloud)}
              />
              <CloudCard cloud={sync.cloud} busy={busy} onResolve={resolveConflict} />
              <HealthChecks {...sync} />
              <FailedEvents issues={sync.health.issues} />
            </>
          ) : (
            <NoRestaurantPanel message="Completa el alta inicial para activar la sincronización." />
          )
        }
      </LoadView>
    </Screen>
  );
}
