/*
 * Pads a container at the bottom by whatever part of the keyboard still covers it. It remembers
 * its height from when no keyboard was up and compares the current height with it, so space
 * already given up is not taken twice.
 */
import { type ComponentProps, useEffect, useRef, useState } from "react";
import { useElementSize } from "../hooks/useElementSize.ts";
import { resolveKeyboardInset } from "./insets.ts";
import { useKeyboardHeight } from "./viewport.ts";

/** A container of fixed height that keeps its content above an on-screen keyboard. */
export function KeyboardAvoider({ style, ...props }: Omit<ComponentProps<"div">, "ref">) {
  const container = useRef<HTMLDivElement>(null);
  const currentHeight = useElementSize(container).height;
  const keyboardHeight = useKeyboardHeight();
  const [baseHeight, setBaseHeight] = useState(0);

  useEffect(() => {
    // Recorded only without a keyboard: a height already reduced by one would hide the shrinking
    // and make the inset too large.
    if (keyboardHeight === 0 && currentHeight > 0) setBaseHeight(currentHeight);
  }, [keyboardHeight, currentHeight]);

  const inset = resolveKeyboardInset({ keyboardHeight, baseHeight, currentHeight });
  return <div {...props} ref={container} style={inset > 0 ? { ...style, paddingBottom: inset } : style} />;
}
