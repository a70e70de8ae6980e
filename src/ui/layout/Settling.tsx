import { type ComponentProps, useLayoutEffect, useRef } from "react";

const SETTLING_MS = 600;

interface SettlingProps extends ComponentProps<"div"> {
  /** Says what stands where: when it changes, the content has to settle again. */
  layout?: string;
}

/**
 * Its content takes no tap for a moment after it has appeared or moved. A finger that was on its way by then
 * is after what stood there before.
 */
export function Settling({ layout, ...props }: SettlingProps) {
  const content = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    content.current?.animate({ pointerEvents: ["none", "none"] }, SETTLING_MS);
  }, [layout]);
  return <div ref={content} {...props} />;
}
