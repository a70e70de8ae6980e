/*
 * Holds the lock's end together with the time last seen, and moves that time on every second until
 * nothing remains. The remaining time is derived from the two, so it changes only when `tick` or
 * `show` sets the state.
 */
import { useState } from "react";
import { useInterval } from "#src/ui/hooks/useInterval.ts";
import { remainingLockMs } from "../../rules/signIn/pinLockout.ts";

/** The countdown of a sign-in lock; `onEnd` runs when its time is up. */
export function usePinLock(onEnd: () => void) {
  const [lock, setLock] = useState<{ until: string; now: number } | null>(null);

  function tick(): void {
    const now = Date.now();
    const running = lock !== null && remainingLockMs(lock.until, now) > 0;
    setLock(running ? { ...lock, now } : null);
    // Runs in the same tick that drops the lock, which also sets the interval's delay to null.
    if (!running) onEnd();
  }
  useInterval(tick, lock ? 1000 : null);

  return {
    remainingMs: lock ? remainingLockMs(lock.until, lock.now) : 0,
    show: (lockedUntil: string) => setLock({ until: lockedUntil, now: Date.now() }),
  };
}
