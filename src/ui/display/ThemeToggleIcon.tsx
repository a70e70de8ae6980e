/*
 * Draws a sun in dark mode and a moon in any other, and spins it half a turn when the mode changes
 * after mounting.
 */
import { useLayoutEffect, useRef } from "react";
import type { Color, ThemeMode } from "../theme/tokens.ts";
import { Icon } from "./Icon.tsx";

/** Half a turn that ends upright. */
const TURN: Keyframe[] = [
  { rotate: "-180deg", scale: 1 },
  { rotate: "-90deg", scale: 0.7 },
  { rotate: "0deg", scale: 1 },
];

interface ThemeToggleIconProps {
  mode: ThemeMode;
  size: number;
  color?: Color;
  stroke?: number;
}

export function ThemeToggleIcon({ mode, size, color, stroke = 2 }: ThemeToggleIconProps) {
  const element = useRef<HTMLSpanElement>(null);
  // The mode last drawn. It starts as the first mode, so mounting the icon does not spin it.
  const shownMode = useRef(mode);

  // A layout effect starts the turn before the browser paints, so the new icon is not seen upright
  // first.
  useLayoutEffect(() => {
    if (shownMode.current === mode) return;
    shownMode.current = mode;
    const timing = { duration: 320, easing: "cubic-bezier(0.33, 1, 0.68, 1)" };
    const animation = element.current?.animate(TURN, timing);
    return () => animation?.cancel();
  }, [mode]);

  return (
    <span ref={element} style={{ display: "block", width: size }}>
      <Icon name={mode === "dark" ? "sun" : "moon"} size={size} color={color} stroke={stroke} />
    </span>
  );
}
