import { useEffect } from "react";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";

/** Calls `open` once for each new request that the route brings. */
export function useSheetIntent(intent: string | null, open: () => void): void {
  const openLatest = useStableCallback(open);
  useEffect(() => {
    if (intent !== null) openLatest();
  }, [intent, openLatest]);
}
