import { createObservable } from "../observable.ts";
import {
  initialNavigationState,
  type NavigationAction,
  reduceNavigation,
  topEntry,
} from "./navigationState.ts";
import { type Href, matchRoute, type RouteParams } from "./routes.ts";

/** The history is the application's own: the browser's is never added to, so its Back passes no gate. */
export const navigation = createObservable(initialNavigationState(matchRoute("/")));

/** Holds a back action. Calling `leave`, now or later, carries it out. */
export type BackGuard = (leave: () => void) => void;

const backGuards = new Map<number, BackGuard[]>();

/** The guard added last is asked, so an open sub-view goes before its screen. */
export function addBackGuard(entryKey: number, guard: BackGuard): () => void {
  backGuards.set(entryKey, [...(backGuards.get(entryKey) ?? []), guard]);
  return () => {
    const remaining = backGuards.get(entryKey)?.filter((other) => other !== guard) ?? [];
    if (remaining.length > 0) backGuards.set(entryKey, remaining);
    else backGuards.delete(entryKey);
  };
}

function isBackNavigationAction(action?: { type: string } | null): boolean {
  return ["GO_BACK", "POP", "POP_TO_TOP"].includes(action?.type ?? "");
}

function dispatch(action: NavigationAction): void {
  const apply = () => navigation.set(reduceNavigation(navigation.get(), action));
  const { key } = topEntry(navigation.get());
  const guard = isBackNavigationAction(action) ? backGuards.get(key)?.at(-1) : undefined;
  if (guard) {
    // By the time the answer comes, a lock may have put another screen on top.
    guard(() => topEntry(navigation.get()).key === key && apply());
  } else {
    apply();
  }
}

/** Works inside and outside components. Going to a tab, by any verb, closes the screens above the tabs. */
export const router = {
  push: (href: Href) => dispatch({ type: "PUSH", route: matchRoute(href) }),
  /** Puts a fresh instance in place of the current screen. */
  replace: (href: Href) => dispatch({ type: "REPLACE", route: matchRoute(href) }),
  /** Closes screens down to the route, or replaces the current one when it isn't in the stack. */
  dismissTo: (href: Href) => dispatch({ type: "POP_TO", route: matchRoute(href) }),
  /** Unmounts everything, visited tabs included, and starts at the route. */
  reset: (href: Href) => dispatch({ type: "RESET", route: matchRoute(href) }),
  /** The only move that a screen can hold (`useBackGuard`). */
  back: () => dispatch({ type: "GO_BACK" }),
  canGoBack: () => navigation.get().stack.length > 1,
  /** Merges into the params of the current screen; `undefined` clears one. */
  setParams: (params: RouteParams) =>
    dispatch({ type: "SET_PARAMS", key: topEntry(navigation.get()).key, params }),
};

/** Goes back, or to `fallback` when the screen was the first one opened. */
export function goBackOr(
  history: Pick<typeof router, "canGoBack" | "back" | "replace">,
  fallback: Href,
): void {
  if (history.canGoBack()) history.back();
  else history.replace(fallback);
}
