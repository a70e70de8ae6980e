import { type ComponentProps, createContext, useContext, useLayoutEffect, useRef } from "react";

export const SETTLING_MS = { unasked: 600, askedFor: 300 };

/** Whether the last thing that moved did so for a tap here. Who made it is looking, and sees the change sooner. */
export const AskedFor = createContext(false);

interface SettlingProps extends ComponentProps<"div"> {
  /** Says what stands where: when it changes, the content has to settle again. */
  layout?: string;
  /** It appears because somebody has just asked for it, and takes taps at once until something moves. */
  awaited?: boolean;
}

/**
 * Its content takes no tap for a moment after it has appeared or moved. A finger that was on its way by then
 * is after what stood there before.
 */
export function Settling({ layout, awaited = false, ...props }: SettlingProps) {
  const content = useRef<HTMLDivElement>(null);
  const takesTaps = useRef(awaited);
  const askedFor = useContext(AskedFor);
  useLayoutEffect(() => {
    const { style } = content.current ?? {};
    if (takesTaps.current || !style) {
      takesTaps.current = false;
      return;
    }
    // No animation: Chromium can leave animated content hidden when the screen that covered it goes away.
    style.pointerEvents = "none";
    const settled = setTimeout(
      () => {
        style.pointerEvents = "";
      },
      askedFor ? SETTLING_MS.askedFor : SETTLING_MS.unasked,
    );
    return () => clearTimeout(settled);
  }, [layout]);
  return <div ref={content} {...props} />;
}
