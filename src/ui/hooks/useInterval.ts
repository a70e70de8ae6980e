import { useEffect, useState } from "react";
import { useStableCallback } from "./useStableCallback.ts";

/** Calls the latest `callback` every `ms`; null pauses it. */
export function useInterval(callback: () => unknown, ms: number | null): void {
  const tick = useStableCallback(callback);
  useEffect(() => {
    if (ms === null) return;
    const timer = setInterval(tick, ms);
    return () => clearInterval(timer);
  }, [tick, ms]);
}

/** The time in milliseconds, renewed every `ms`: for elapsed times and countdowns. */
export function useNow(ms: number | null): number {
  const [now, setNow] = useState(Date.now);
  useInterval(() => setNow(Date.now()), ms);
  return now;
}
