/** A restored window reports both visibility and focus; within this time they are one return. */
const SAME_RETURN_MS = 250;

/** Focus counts too: a window whose timers are never throttled may never report that it was hidden. */
export function subscribeToForeground(listener: () => void): () => void {
  let lastReturn = Number.NEGATIVE_INFINITY;
  const notify = () => {
    if (document.hidden || performance.now() - lastReturn < SAME_RETURN_MS) return;
    lastReturn = performance.now();
    listener();
  };
  window.addEventListener("focus", notify);
  document.addEventListener("visibilitychange", notify);
  return () => {
    window.removeEventListener("focus", notify);
    document.removeEventListener("visibilitychange", notify);
  };
}
