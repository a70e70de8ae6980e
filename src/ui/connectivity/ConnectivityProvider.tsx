/*
 * Watches the server's reachability once for the whole tree and shares the result through context.
 */
import { createContext, type ReactNode, use, useEffect, useState } from "react";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { subscribeToForeground } from "../foreground.ts";
import { type ConnectivityStatus, watchConnectivity } from "./connectivity.ts";

/**
 * The value before the first verdict, and also for a component outside the provider: not offline,
 * yet not known to be online.
 */
const UNDECIDED: ConnectivityStatus = { offline: false, online: null };

const ConnectivityContext = createContext(UNDECIDED);

function configuredServerUrl(): string | null {
  try {
    return getDarvoApiBaseUrl();
  } catch {
    return null;
  }
}

export function ConnectivityProvider({ children }: { children: ReactNode }) {
  const [status, setStatus] = useState(UNDECIDED);
  useEffect(() => {
    // Without a usable address nothing is probed and the status stays undecided. Otherwise the
    // returned stop function becomes the effect's cleanup and ends the probing on unmount.
    const url = configuredServerUrl();
    if (url) return watchConnectivity({ url, onChange: setStatus, subscribeToForeground });
  }, []);
  return <ConnectivityContext value={status}>{children}</ConnectivityContext>;
}

export function useConnectivityState(): ConnectivityStatus {
  return use(ConnectivityContext);
}

/** True while the server is known to be out of reach. */
export function useConnectivity(): boolean {
  return useConnectivityState().offline;
}
