import { createContext, type EffectCallback, use, useCallback, useEffect, useState } from "react";
import { useStableCallback } from "../hooks/useStableCallback.ts";
import { useIsEmbeddedModule } from "../layout/EmbeddedModule.tsx";
import type { Entry } from "./navigationState.ts";
import { addBackGuard, type BackGuard } from "./router.ts";
import type { RouteParams } from "./routes.ts";

export const EntryContext = createContext<Entry | null>(null);

/** What stands outside every screen, such as the frame's own dialogs, always has the focus. */
export const FocusContext = createContext(true);

const NO_PARAMS: RouteParams = {};

/** The params of the caller's own screen, also while another one covers it. */
export function useRouteParams(): RouteParams {
  return use(EntryContext)?.params ?? NO_PARAMS;
}

export function useIsFocused(): boolean {
  return use(FocusContext);
}

/**
 * Runs `effect` when the screen gains the focus and again when `effect` changes (so memoise it);
 * its clean-up runs when the focus is lost.
 */
export function useFocusEffect(effect: EffectCallback): void {
  const focused = useIsFocused();
  useEffect(() => (focused ? effect() : undefined), [focused, effect]);
}

/** What the screen's last action answered: gone at the next visit, when it may no longer be so. */
export function useVisitNotice<Notice>(none: Notice) {
  const [notice, setNotice] = useState(none);
  useFocusEffect(useCallback(() => () => setNotice(none), [none]));
  return [notice, setNotice] as const;
}

/**
 * While `active`, going back calls `guard` instead. Locks, redirects and every other move pass,
 * and an embedded module guards nothing.
 */
export function useBackGuard(active: boolean, guard: BackGuard): void {
  const entryKey = use(EntryContext)?.key;
  const embedded = useIsEmbeddedModule();
  const latestGuard = useStableCallback(guard);
  useEffect(() => {
    if (active && !embedded && entryKey !== undefined) return addBackGuard(entryKey, latestGuard);
  }, [active, embedded, entryKey, latestGuard]);
}
