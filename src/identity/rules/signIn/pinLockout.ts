const PIN_FREE_FAILED_ATTEMPTS = 2;

/** The first locks after the free attempts; every later failure gets the longest. */
const LOCK_STEPS_MS = [15_000, 30_000, 60_000];
const LONGEST_LOCK_MS = 300_000;

/** Shared by every employee of the organization: a wrong PIN names nobody. */
export type PinAttemptState = {
  failedAttempts: number;
  lockedUntil: string | null;
  updatedAt: string | null;
};

export type PinLock = { failedAttempts: number; lockedUntil: string; remainingMs: number };

export type PinAttemptStatus =
  { canAttempt: true; failedAttempts: number } | ({ canAttempt: false } & PinLock);

export function resetPinAttemptState(): PinAttemptState {
  return { failedAttempts: 0, lockedUntil: null, updatedAt: null };
}

export function registerFailedPinAttempt(state: PinAttemptState, now: string): PinAttemptState {
  const failedAttempts = Math.max(0, Math.trunc(state.failedAttempts)) + 1;
  if (failedAttempts <= PIN_FREE_FAILED_ATTEMPTS)
    return { failedAttempts, lockedUntil: null, updatedAt: now };

  const lockMs = LOCK_STEPS_MS[failedAttempts - PIN_FREE_FAILED_ATTEMPTS - 1] ?? LONGEST_LOCK_MS;
  return { failedAttempts, lockedUntil: new Date(Date.parse(now) + lockMs).toISOString(), updatedAt: now };
}

export function getPinAttemptStatus(
  { failedAttempts, lockedUntil }: PinAttemptState,
  now: string,
): PinAttemptStatus {
  if (lockedUntil) {
    const remainingMs = remainingLockMs(lockedUntil, Date.parse(now));
    if (remainingMs > 0) return { canAttempt: false, failedAttempts, lockedUntil, remainingMs };
  }
  return { canAttempt: true, failedAttempts };
}

/** A lock that ends further off than the longest one was set by a wrong clock, and is over. */
export function remainingLockMs(lockedUntil: string, now: number): number {
  const remainingMs = Date.parse(lockedUntil) - now;
  return remainingMs > 0 && remainingMs <= LONGEST_LOCK_MS ? remainingMs : 0;
}

export function getPinAttemptsBeforeLock(failedAttempts: number): number {
  return Math.max(0, PIN_FREE_FAILED_ATTEMPTS - failedAttempts);
}

/** `mm:ss`, rounded up so that a running lock never reads 00:00. */
export function formatPinLockRemaining(remainingMs: number): string {
  const seconds = Math.max(0, Math.ceil(remainingMs / 1000));
  return [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, "0")).join(":");
}
