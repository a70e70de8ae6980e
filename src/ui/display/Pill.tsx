/*
 * Draws small passive labels: a tinted badge with an optional dot and icon, and a counter that
 * hides itself when there is nothing to count.
 */
import type { CSSProperties, ReactNode } from "react";
import { cx } from "../classNames.ts";
import type { Tone } from "../theme/tokens.ts";
import { Icon, type IconName } from "./Icon.tsx";
import styles from "./Pill.module.css";

interface PillProps {
  children: ReactNode;
  tone?: Tone;
  size?: "sm" | "md";
  dot?: boolean;
  icon?: IconName;
  style?: CSSProperties;
  /**
   * Reaches only the text, whereas `style` applies to the whole pill.
   */
  textStyle?: CSSProperties;
}

/** A status badge; it cannot be pressed. */
export function Pill({
  children,
  tone = "neutral",
  size = "sm",
  dot = false,
  icon,
  style,
  textStyle,
}: PillProps) {
  return (
    <span className={cx(styles.pill, size === "md" && styles.md)} data-tone={tone} style={style}>
      {dot && <span className={styles.dot} />}
      {icon && <Icon name={icon} size={17} stroke={2} />}
      <span style={textStyle}>{children}</span>
    </span>
  );
}

/** A count that asks for attention: nothing for 0, "9+" above nine. */
export function CountBadge({ count = 0, className }: { count?: number; className?: string }) {
  // The negated form also catches NaN, which `count <= 0` would let through to be drawn.
  if (!(count > 0)) return null;
  return <span className={cx(styles.badge, className)}>{count > 9 ? "9+" : count}</span>;
}
