/*
 * Shows the kitchen's tickets by mode and status, with a header for refreshing, filtering and
 * alerts. The board hook supplies the tickets, the clock and the connection state, and the alerts
 * hook supplies the settings and the notice. Both feed the ticket actions, so they are called in
 * that order. Tickets are narrowed first by mode and then by status, and the result goes to the
 * grid while the sheets change the choices.
 */
import { useState } from "react";
import { Pill } from "#src/ui/display/Pill.tsx";
import { EmptyPanel, LoadView } from "#src/ui/display/StatePanel.tsx";
import { RefreshButton } from "#src/ui/headers/HeaderButtons.tsx";
import { ScreenHeader } from "#src/ui/headers/Headers.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { AskedFor } from "#src/ui/layout/Settling.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { resolveKdsFontScale } from "../../rules/kds/fontScale.ts";
import {
  filterTicketsByStatus,
  KDS_MODES,
  type KdsMode,
  type KdsStatusFilter,
  ticketsOfMode,
} from "../../rules/kds/views.ts";
import { KdsAlertButton, KdsFilterButton, KdsNoticeBanner } from "./KdsHeaderParts.tsx";
import { KdsAlertSettingsSheet } from "./sheets/KdsAlertSettingsSheet.tsx";
import { KdsFilterSheet } from "./sheets/KdsFilterSheet.tsx";
import { startKdsAlertSound } from "./sound/playAlertSound.ts";
import { KdsTicketCard } from "./tickets/KdsTicketCard.tsx";
import { KdsTicketGrid } from "./tickets/KdsTicketGrid.tsx";
import { useKitchenAlerts } from "./useKitchenAlerts.ts";
import { useKitchenBoard } from "./useKitchenBoard.ts";
import { useTicketActions } from "./useTicketActions.ts";

/**
 * For a mode that has no tickets at all, as opposed to one whose tickets are hidden by the status
 * filter.
 */
const NOTHING_PENDING = {
  title: "Sin comandas pendientes",
  message: "Al enviar productos a cocina aparecerán aquí.",
};
const NONE_IN_STATUS = {
  title: "Sin comandas en este estado",
  message: "Hay otras pendientes. Para verlas, elige Todas en Filtros.",
};
/**
 * Takes the place of both texts above in recall mode, whatever the status filter is.
 */
const NOTHING_TO_RECALL = {
  title: "Sin tickets para recall",
  message: "Los tickets servidos aparecerán aquí para reactivarlos si cocina los necesita.",
};

/** The branch's open tickets, for the cooks and the expediter. */
export function KitchenDisplayScreen() {
  const [mode, setMode] = useState<KdsMode>("expo");
  const [status, setStatus] = useState<KdsStatusFilter>("all");
  // One value for both sheets, so opening one can't leave the other open behind it.
  const [sheet, setSheet] = useState<"filters" | "alerts" | null>(null);
  const alerts = useKitchenAlerts();
  const board = useKitchenBoard(alerts);
  // Lets a ticket action bring the screen back to "expo". It sets the mode directly, so the status
  // filter stays as it is.
  const actionsOf = useTicketActions(board, alerts, () => setMode("expo"));

  // The filter sheet is rendered outside LoadView and needs a list even while loading or after an
  // error, hence the empty one.
  const ofMode = board.state.status === "ready" ? ticketsOfMode(board.state.data, mode) : [];
  // Kept apart from ofMode because the filter sheet gets the tickets before the status filter.
  const shown = filterTicketsByStatus(ofMode, status);
  // Looks at the list before the status filter. With 5 tickets in the mode and 0 left by the
  // status, the cook is told that others are pending; with 0 in the mode, that nothing is.
  const nothingActive = ofMode.length > 0 ? NONE_IN_STATUS : NOTHING_PENDING;
  const fontScale = resolveKdsFontScale(alerts.settings.fontScale);

  function chooseMode(chosen: KdsMode): void {
    setMode(chosen);
    // A status chosen for open tickets could hide the served ones, so recall starts unfiltered.
    // Changing to another mode keeps the status.
    if (chosen === "recall") setStatus("all");
  }

  // The filter dot follows the status alone; the mode is already named in the header's subtitle.
  const controls = (
    <>
      {!board.online && (
        <Pill tone="warning" size="md" dot>
          Sin conexión
        </Pill>
      )}
      <RefreshButton
        refreshing={board.refreshing}
        screenStatus={board.state.status}
        onPress={board.refresh}
      />
      <KdsFilterButton filtering={status !== "all"} onPress={() => setSheet("filters")} />
      <KdsAlertButton settings={alerts.settings} onPress={() => setSheet("alerts")} />
    </>
  );
  // Handed to Screen and not to LoadView, so refresh, notices and settings stay within reach while
  // the tickets load or fail to.
  const header = (
    <Row gap={16} align="start">
      <ScreenHeader title="Cocina" subtitle={KDS_MODES.find(({ id }) => id === mode)?.label} />
      <KdsNoticeBanner notice={alerts.notice} onDismiss={() => alerts.setNotice(null)} />
      <Row>{controls}</Row>
    </Row>
  );

  // The grid stays mounted when it is empty, with the panel after it. Each card gets its handlers
  // from actionsOf for its own ticket.
  return (
    <Screen header={header}>
      <LoadView
        state={board.state}
        loadingTitle="Cargando comandas"
        errorTitle="No se pudieron cargar comandas"
      >
        {() => (
          <AskedFor value={board.askedFor}>
            <KdsTicketGrid tickets={shown}>
              {(ticket) => (
                <KdsTicketCard
                  ticket={ticket}
                  nowMs={board.nowMs}
                  fontScale={fontScale}
                  {...actionsOf(ticket)}
                />
              )}
            </KdsTicketGrid>
            {shown.length === 0 && (
              <EmptyPanel icon="flame" {...(mode === "recall" ? NOTHING_TO_RECALL : nothingActive)} />
            )}
          </AskedFor>
        )}
      </LoadView>
      <KdsFilterSheet
        visible={sheet === "filters"}
        mode={mode}
        status={status}
        tickets={ofMode}
        onModeChange={chooseMode}
        onStatusChange={setStatus}
        onClose={() => setSheet(null)}
      />
      <KdsAlertSettingsSheet
        visible={sheet === "alerts"}
        settings={alerts.settings}
        onChange={alerts.changeSettings}
        onPreviewSound={startKdsAlertSound}
        onClose={() => setSheet(null)}
      />
    </Screen>
  );
}
