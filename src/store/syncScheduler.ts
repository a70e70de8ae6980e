// Any feature may ask for a run; the sync feature installs the runner.

export type SyncReason =
  | "manual"
  | "foreground"
  | "cash_shift"
  | "interval"
  | "reconnect"
  | "payment"
  | "order_sent"
  | "table_action"
  | "kds";

type SyncRunner = (options: { forceWorkspaceSnapshot: boolean }) => Promise<void>;
type Timer = ReturnType<typeof setTimeout>;

/** All that is known while one runner is installed; a reset drops it whole. */
type Schedule = {
  runner: SyncRunner;
  debounceTimer?: Timer;
  backoffTimer?: Timer;
  running: boolean;
  queued: boolean;
  consecutiveErrors: number;
  forceSnapshot: boolean;
};

const SYNC_DEBOUNCE_MS = 400;
const SYNC_BASE_BACKOFF_MS = 2_000;
const SYNC_MAX_BACKOFF_MS = 60_000;
const SNAPSHOT_FORCING_REASONS: readonly SyncReason[] = ["manual", "foreground", "cash_shift"];

let current: Schedule | null = null;

export function setSyncRunner(runner: SyncRunner): void {
  if (current) current.runner = runner;
  else current = { runner, running: false, queued: false, consecutiveErrors: 0, forceSnapshot: false };
}

export function isSyncScheduled(): boolean {
  return current !== null;
}

/** Asks for a run shortly. Never fails; does nothing while no runner is installed. */
export function requestSync(reason: SyncReason = "manual"): void {
  const schedule = current;
  if (!schedule) return;
  if (SNAPSHOT_FORCING_REASONS.includes(reason)) schedule.forceSnapshot = true;
  clearTimeout(schedule.debounceTimer);
  schedule.debounceTimer = setTimeout(() => attemptRun(schedule), SYNC_DEBOUNCE_MS);
}

/** Forgets the runner, timers and flags. A run in progress finishes, but schedules nothing. */
export function resetSyncScheduler(): void {
  clearTimeout(current?.debounceTimer);
  clearTimeout(current?.backoffTimer);
  current = null;
}

async function attemptRun(schedule: Schedule): Promise<void> {
  if (schedule !== current) return;
  if (schedule.running) {
    schedule.queued = true;
    return;
  }
  await run(schedule);
  if (schedule.queued) {
    schedule.queued = false;
    void attemptRun(schedule);
  }
}

async function run(schedule: Schedule): Promise<void> {
  const forceWorkspaceSnapshot = schedule.forceSnapshot;
  clearTimeout(schedule.backoffTimer);
  schedule.forceSnapshot = false;
  schedule.running = true;
  try {
    await schedule.runner({ forceWorkspaceSnapshot });
    schedule.consecutiveErrors = 0;
  } catch {
    schedule.consecutiveErrors += 1;
    schedule.forceSnapshot ||= forceWorkspaceSnapshot;
    scheduleRetry(schedule);
  } finally {
    schedule.running = false;
  }
}

function scheduleRetry(schedule: Schedule): void {
  if (schedule !== current) return;
  const delay = Math.min(SYNC_BASE_BACKOFF_MS * 2 ** (schedule.consecutiveErrors - 1), SYNC_MAX_BACKOFF_MS);
  schedule.backoffTimer = setTimeout(() => attemptRun(schedule), delay);
}
