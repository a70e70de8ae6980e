/*
 * Loads the kitchen's tickets, polls while the screen has focus and raises alerts for what has
 * changed. A reload may first pull from the server, but what is drawn is read from the local
 * database. Results pass through one function that compares their text with what is shown, so
 * unchanged data causes no new state. Local reloads after a press and network reloads share this
 * path and differ in their options.
 */
import { useCallback, useRef, useState } from "react";
import { errorMessage } from "#src/lib/errorMessage.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { syncLocalChangesWithBackend } from "#src/sync/data/syncRun.ts";
import type { LoadState } from "#src/ui/hooks/useLoad.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { useFocusEffect } from "#src/ui/navigation/screenHooks.ts";
import { loadKdsAlertSettings } from "../../data/kitchen/kdsAlertSettingsStore.ts";
import { loadKdsDashboard, loadUserPreparationAreaIds } from "../../data/kitchen/kdsQueries.ts";
import { createKdsAlertWatch } from "../../rules/kds/alertWatch.ts";
import type { KdsDashboard } from "../../rules/kds/kdsTickets.ts";
import { serializeKdsDashboard } from "../../rules/kds/views.ts";
import { refreshKdsRealtimeFromBackend } from "./kdsRealtime.ts";
import type { KitchenAlerts } from "./useKitchenAlerts.ts";

export type KitchenBoard = ReturnType<typeof useKitchenBoard>;

const CLOCK_TICK_MS = 30_000;

/** The tickets, kept current while the tab is shown. A reload that finds nothing new draws nothing. */
export function useKitchenBoard(alerts: KitchenAlerts) {
  const [state, setState] = useState<LoadState<KdsDashboard>>({ status: "loading" });
  // Whether the last change drawn came from a reload without the network, as after a press on this
  // device. An unchanged reload leaves it alone.
  const [askedFor, setAskedFor] = useState(false);
  const [online, setOnline] = useState(false);
  const [refreshing, setRefreshing] = useState(false);
  const [nowMs, setNowMs] = useState(Date.now);
  const [watch] = useState(createKdsAlertWatch);
  // A ref, because remembering the text must not itself cause a render.
  const shownText = useRef<string | null>(null);
  const pulling = useRef(false);

  function show(dashboard: KdsDashboard, isAskedFor = false): void {
    const text = serializeKdsDashboard(dashboard);
    if (text === shownText.current) return;
    shownText.current = text;
    setAskedFor(isAskedFor);
    setState({ status: "ready", data: dashboard });
  }

  const reload = useStableCallback(async ({ network = true, suppressAlerts = false } = {}) => {
    // A second pull is dropped while one is running, so a slow server doesn't pile up polls.
    // Reloads without the network are let through.
    if (network && pulling.current) return;
    if (network) pulling.current = true;
    try {
      const db = await getLocalDatabase();
      const settings = await loadKdsAlertSettings(db);
      alerts.adoptStored(settings);
      if (network) {
        // A cook who has just opened the tab doesn't wait for a silent server to see what is already here.
        if (!watch.isPrimed()) show(await loadEmployeeDashboard(db));
        setOnline((await refreshKdsRealtimeFromBackend(db)).status === "online");
      }
      // Read again after the pull, since the early display may predate what the server sent.
      const dashboard = await loadEmployeeDashboard(db);
      // The settings just read are passed on, because the state set by adoptStored is not visible
      // until the next render.
      alerts.raise(watch.look(dashboard.tickets, settings, suppressAlerts), settings);
      show(dashboard, !network);
    } catch (error) {
      // Forgets the shown text. Otherwise a later load with the same tickets would count as
      // unchanged, and the error would stay on screen.
      shownText.current = null;
      setState({ status: "error", error: errorMessage(error, "No se pudieron cargar comandas.") });
    } finally {
      // Only a network reload releases the flag; a local one finishing in between must not clear
      // it for a running pull.
      if (network) pulling.current = false;
    }
  });

  async function refresh(): Promise<void> {
    setRefreshing(true);
    try {
      await syncLocalChangesWithBackend(await getLocalDatabase());
    } catch {
      // The changes stay pending for the next sync run.
    }
    // Comes after the sync attempt even if that failed. Reload handles its own errors, so the
    // refreshing state is cleared in either case.
    await reload({ suppressAlerts: true });
    setRefreshing(false);
  }

  const { pollingIntervalMs } = alerts.settings;
  useFocusEffect(
    useCallback(() => {
      const tick = () => setNowMs(Date.now());
      watch.restart();
      tick();
      void reload();
      // A new polling interval changes the callback, which clears both timers and starts over with
      // a restarted watch and an immediate reload. The clock has its own timer, so ages advance
      // independently of the polls.
      const timers = [setInterval(() => reload(), pollingIntervalMs), setInterval(tick, CLOCK_TICK_MS)];
      return () => timers.forEach(clearInterval);
    }, [pollingIntervalMs, reload, watch]),
  );

  return { state, askedFor, online, nowMs, reload, refresh, refreshing };
}

/** An employee who is assigned to preparation areas sees only their tickets. */
async function loadEmployeeDashboard(db: LocalDatabase): Promise<KdsDashboard> {
  const employee = getCurrentLocalSession();
  // Without a session the list is empty, just as for an employee with no areas.
  const preparationAreaIds = employee ? await loadUserPreparationAreaIds(db, employee.userId) : [];
  return loadKdsDashboard(db, { preparationAreaIds });
}
