import { useState } from "react";
import { useInterval } from "#src/ui/hooks/useInterval.ts";

/** The countdown of a sign-in lock; `onEnd` runs when its time is up. */
export function usePinLock(onEnd: () => void) {
  const [lock, setLock] = useState<{ until: number; now: number } | null>(null);

  function tick(): void {
    const now = Date.now();
    const running = lock !== null && now < lock.until;
    setLock(running ? { ...lock, now } : null);
    if (!running) onEnd();
  }
  useInterval(tick, lock ? 1000 : null);

  return {
    remainingMs: lock ? Math.max(0, lock.until - lock.now) : 0,
    show: (lockedUntil: string) => setLock({ until: Date.parse(lockedUntil), now: Date.now() }),
  };
}
