import { useEffect, useRef } from "react";
import { renewDeviceTokenWhenDue } from "#src/identity/data/deviceTokenRenewal.ts";
import { repeatUnansweredSignIn } from "#src/identity/screens/signIn/serverSession.ts";
import { initAppVersionLabel } from "#src/store/api/appVersionLabel.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { requestSync, resetSyncScheduler, setSyncRunner } from "#src/store/syncScheduler.ts";
import { useLocalWorkspace } from "#src/store/workspace/useLocalWorkspace.ts";
import { useConnectivityState } from "#src/ui/connectivity/ConnectivityProvider.tsx";
import { subscribeToForeground } from "#src/ui/foreground.ts";
import { runFullSync } from "../data/syncRun.ts";

const SYNC_INTERVAL_MS = 15_000;

/** Keeps the device syncing for as long as it holds a restaurant. Shows nothing; mount it once. */
export function SyncOrchestrator(): null {
  const isReady = useLocalWorkspace().status === "ready";

  useEffect(() => {
    void initAppVersionLabel();
  }, []);
  useEffect(() => (isReady ? startSyncing() : undefined), [isReady]);
  useSyncOnReconnect();
  return null;
}

/** Returns the function that stops it again. */
function startSyncing(): () => void {
  setSyncRunner(runScheduledSync);
  requestSync("foreground");
  const interval = setInterval(() => requestSync("interval"), SYNC_INTERVAL_MS);
  const unsubscribe = subscribeToForeground(() => requestSync("foreground"));
  return () => {
    clearInterval(interval);
    unsubscribe();
    resetSyncScheduler();
  };
}

async function runScheduledSync(options: { forceWorkspaceSnapshot: boolean }): Promise<void> {
  const db = await getLocalDatabase();
  await runFullSync(db, options);
  // Not awaited: the next run, and the sales in it, must not wait for it.
  void renewDeviceTokenWhenDue();
  repeatUnansweredSignIn();
}

/** The first probe after start-up is no reconnection: `online` goes from null to true there. */
function useSyncOnReconnect(): void {
  const { online } = useConnectivityState();
  const wasOnline = useRef(online);
  useEffect(() => {
    if (online && wasOnline.current === false) requestSync("reconnect");
    wasOnline.current = online;
  }, [online]);
}
