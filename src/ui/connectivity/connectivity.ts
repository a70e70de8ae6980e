/*
 * Tells whether the server can be reached by probing it in a loop. Each probe yields online or
 * offline, the reducer folds that into the state, and the watcher reports when the verdict changes
 * and then schedules the next probe. A return to the foreground starts a probe at once instead of
 * waiting for the timer.
 */
import { type HttpFunction, platformFetch } from "#src/store/api/http.ts";

const OFFLINE_FAILURE_THRESHOLD = 2;
const PROBE_INTERVAL_MS = 15_000;
/**
 * Shorter than the usual interval, so recovery is noticed sooner.
 */
const OFFLINE_PROBE_INTERVAL_MS = 5_000;
const PROBE_TIMEOUT_MS = 6_000;

type ProbeResult = "online" | "offline";

interface ConnectivityState {
  /** Null until the probes have decided. */
  online: boolean | null;
  consecutiveFailures: number;
}

export interface ConnectivityStatus {
  offline: boolean;
  online: boolean | null;
}

const initialConnectivityState: ConnectivityState = { online: null, consecutiveFailures: 0 };

/**
 * One failure leaves the verdict as it was: from online with 0 failures, the first gives online
 * with 1 and the second gives offline with 2. Any success resets the count, so only failures in a
 * row add up.
 */
function reduceConnectivity(state: ConnectivityState, result: ProbeResult): ConnectivityState {
  if (result === "online") return { online: true, consecutiveFailures: 0 };
  const consecutiveFailures = state.consecutiveFailures + 1;
  return {
    online: consecutiveFailures >= OFFLINE_FAILURE_THRESHOLD ? false : state.online,
    consecutiveFailures,
  };
}

function isOffline(state: ConnectivityState): boolean {
  // Compares with false, because null means undecided and must not count as offline.
  return state.online === false;
}

interface Probe {
  url: string;
  timeoutMs: number;
  fetchImpl?: HttpFunction;
}

/** Any answer counts. Without "no-cors", a 404 that lacks CORS headers would read as a network failure. */
async function probeReachability({ url, timeoutMs, fetchImpl = platformFetch }: Probe): Promise<ProbeResult> {
  const controller = new AbortController();
  // Bounds a request that never settles: the abort rejects the fetch, which then counts as
  // offline.
  const timer = setTimeout(() => controller.abort(), timeoutMs);
  try {
    await fetchImpl(url, { method: "HEAD", mode: "no-cors", cache: "no-store", signal: controller.signal });
    return "online";
  } catch {
    return "offline";
  } finally {
    clearTimeout(timer);
  }
}

interface Watch {
  url: string;
  onChange(status: ConnectivityStatus): void;
  subscribeToForeground(listener: () => void): () => void;
  fetchImpl?: HttpFunction;
}

/** Probes until the returned function is called, reporting only changes. */
export function watchConnectivity({ url, onChange, subscribeToForeground, fetchImpl }: Watch): () => void {
  let state = initialConnectivityState;
  let nextProbe: ReturnType<typeof setTimeout> | undefined;
  let stopped = false;

  async function probe(): Promise<void> {
    // Drops the scheduled probe, since this one takes its place when the foreground triggers it.
    clearTimeout(nextProbe);
    const result = await probeReachability({ url, timeoutMs: PROBE_TIMEOUT_MS, fetchImpl });
    // A probe may still be in flight when the watch is stopped; its result must neither be
    // reported nor start a new timer.
    if (stopped) return;

    const wasOnline = state.online;
    state = reduceConnectivity(state, result);
    if (state.online !== wasOnline) onChange({ offline: isOffline(state), online: state.online });

    // Two probes can be in flight after a return to the foreground; only one may go on.
    clearTimeout(nextProbe);
    nextProbe = setTimeout(probe, isOffline(state) ? OFFLINE_PROBE_INTERVAL_MS : PROBE_INTERVAL_MS);
  }

  const unsubscribe = subscribeToForeground(probe);
  void probe();

  return () => {
    // Clearing the timer alone would not be enough, because a running probe would set another.
    stopped = true;
    clearTimeout(nextProbe);
    unsubscribe();
  };
}
