import type { WheelEvent } from "react";

function scrollsUpAndDown(element: Element | null): boolean {
  if (!element) return false;
  const overflows = element.scrollHeight > element.clientHeight;
  return (
    (overflows && getComputedStyle(element).overflowY === "auto") || scrollsUpAndDown(element.parentElement)
  );
}

/** A mouse cannot swipe a strip, so its wheel moves it, unless the wheel has a list around it to move. */
export function scrollSideways({ currentTarget: strip, deltaX, deltaY }: WheelEvent<HTMLElement>): void {
  if (deltaX === 0 && !scrollsUpAndDown(strip.parentElement)) strip.scrollBy({ left: deltaY });
}
