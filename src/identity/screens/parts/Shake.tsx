/*
 * Wraps its content in a box and animates that box from an effect keyed on a counter, ignoring a
 * count of zero.
 */
import { type ReactNode, useEffect, useRef } from "react";

const STEP_MS = 45;

/** Shakes its children sideways each time `count` grows. */
export function Shake({ count, children }: { count: number; children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (count === 0) return;
    const offsets = [0, 9, -9, 6, 0];
    // Five offsets make four steps, so the movement lasts 4 × 45 = 180 ms.
    box.current?.animate({ translate: offsets.map((x) => `${x}px`) }, STEP_MS * (offsets.length - 1));
  }, [count]);
  return <div ref={box}>{children}</div>;
}
