/*
 * Once the on-screen keyboard is up, waits briefly and then scrolls the focused field into view
 * within its scrolling container.
 */
import { type RefObject, useEffect } from "react";
import { resolveFieldScrollTarget } from "../layout/insets.ts";
import { useKeyboardHeight } from "../layout/viewport.ts";

/** Long enough for the sheet to have been laid out above the keyboard. */
const FOLLOW_UP_MS = 120;

function revealFocusedField(viewport: HTMLElement | null): void {
  const field = viewport?.querySelector("input:focus, textarea:focus");
  if (!viewport || !field) return;
  const { top, height } = field.getBoundingClientRect();
  // Both tops are measured from the window: a field at 500 in a viewport at 200 gives 300.
  const target = resolveFieldScrollTarget({
    top: top - viewport.getBoundingClientRect().top,
    height,
    viewportHeight: viewport.clientHeight,
    scrollOffset: viewport.scrollTop,
  });
  // Compared with null because 0, the very top, is a valid target.
  if (target !== null) viewport.scrollTo({ top: target, behavior: "smooth" });
}

export function useKeepFieldVisible(viewport: RefObject<HTMLElement | null>, enabled: boolean): void {
  const keyboardHeight = useKeyboardHeight();
  useEffect(() => {
    if (!enabled || keyboardHeight <= 0) return;
    const timer = setTimeout(() => revealFocusedField(viewport.current), FOLLOW_UP_MS);
    // A height that changes again within the delay restarts the wait, and unmounting cancels it.
    return () => clearTimeout(timer);
  }, [viewport, enabled, keyboardHeight]);
}
