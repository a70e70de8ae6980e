/*
 * Shares one measurement of the window among all components that ask for it. The first read
 * measures and starts listening for resizes; each resize measures again and then notifies the
 * subscribers. The hooks each select one value from it, so a component renders again only when a
 * value it uses has changed.
 */
import { useMemo, useSyncExternalStore } from "react";
import { PLATFORM, resolveBottomSafeSpacing, resolveSystemBottomReserve } from "./insets.ts";
import { isTabletWidth } from "./metrics.ts";

const listeners = new Set<() => void>();

function measure() {
  const visible = window.visualViewport;
  // The property arrives as text; if it holds no number, parseFloat gives NaN and the inset
  // becomes 0.
  const safeBottom = getComputedStyle(document.documentElement).getPropertyValue("--safe-bottom");
  return {
    width: window.innerWidth,
    height: window.innerHeight,
    safeAreaBottom: Number.parseFloat(safeBottom) || 0,
    // An on-screen keyboard shrinks the visual viewport and leaves the window as it was.
    keyboardHeight: visible
      ? Math.max(0, Math.floor(window.innerHeight - visible.height * visible.scale))
      : 0,
  };
}

type Viewport = ReturnType<typeof measure>;

/** Measured once per resize: reading it in every render would force a layout each time. */
let viewport: Viewport | undefined;

function remeasure(): void {
  // Replaced before anyone is told, because the listeners read the new value at once.
  viewport = measure();
  for (const listener of listeners) listener();
}

function currentViewport(): Viewport {
  // Runs once, on the first read, so the window is not touched on import and the resize handlers
  // are not added twice.
  if (!viewport) {
    viewport = measure();
    window.addEventListener("resize", remeasure);
    window.visualViewport?.addEventListener("resize", remeasure);
  }
  return viewport;
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function useViewport<Value>(select: (viewport: Viewport) => Value): Value {
  // React compares snapshots by identity, so select must return a primitive or a stable reference;
  // an object built on each call would look like a change every time.
  return useSyncExternalStore(subscribe, () => select(currentViewport()));
}

export function useWindowSize(): { width: number; height: number } {
  // Two separate selections, since a single one returning a new object would break that rule.
  return { width: useViewport(({ width }) => width), height: useViewport(({ height }) => height) };
}

/** Renders again only when the window crosses the breakpoint. */
export function useIsTablet(): boolean {
  return useViewport(({ width }) => isTabletWidth(width));
}

export function useKeyboardHeight(): number {
  return useViewport(({ keyboardHeight }) => keyboardHeight);
}

export function useBottomSafeSpacing() {
  const safeAreaBottom = useViewport((current) => current.safeAreaBottom);
  // Keeps the object and its spacing function the same until the inset changes, so they can serve
  // as dependencies.
  return useMemo(() => {
    const edge = { platform: PLATFORM, safeAreaBottom };
    return {
      systemBottom: resolveSystemBottomReserve(edge),
      spacing: (base = 0) => resolveBottomSafeSpacing({ ...edge, base }),
    };
  }, [safeAreaBottom]);
}
