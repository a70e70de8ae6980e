import type { CSSProperties, HTMLAttributes } from "react";
import { cx } from "../classNames.ts";
import { type Color, cssColor } from "../theme/tokens.ts";
import {
  comfortFontSize,
  displayFontFamily,
  type FontWeight,
  normalizeDisplayWeight,
  normalizeUiWeight,
} from "../theme/typography.ts";
import styles from "./Text.module.css";

interface TextProps extends Omit<HTMLAttributes<HTMLElement>, "color"> {
  as?: "span" | "p" | "div" | "h1" | "h2" | "h3";
  /** Nominal: sizes below 16 are drawn 2 px larger. Absent values are inherited. */
  size?: number;
  weight?: FontWeight;
  color?: Color;
  align?: "left" | "center" | "right";
  /** Cuts the text with an ellipsis after this many lines. */
  lines?: number;
  /** Takes the free width of a row. */
  grow?: boolean;
  strike?: boolean;
  /** Lets the user select and copy it. */
  selectable?: boolean;
}

export function Text(props: TextProps) {
  const { as: Tag = "span", size, weight, color, align, lines, grow, strike, selectable, ...rest } = props;
  const className = cx(
    styles.text,
    lines === 1 ? styles.oneLine : lines !== undefined && styles.clamped,
    grow && styles.grow,
    strike && styles.strike,
    selectable && styles.selectable,
    rest.className,
  );
  const style: CSSProperties = {
    fontSize: size === undefined ? undefined : comfortFontSize(size),
    fontWeight: weight === undefined ? undefined : normalizeUiWeight(weight),
    color: cssColor(color),
    textAlign: align,
    WebkitLineClamp: lines === 1 ? undefined : lines,
    ...rest.style,
  };
  return <Tag {...rest} className={className} style={style} />;
}

/** Headlines and big figures. */
export function Display({ size = 26, weight = 800, color = "ink1", className, style, ...props }: TextProps) {
  const face = {
    fontFamily: `${displayFontFamily(weight)}, var(--font-sans)`,
    fontWeight: normalizeDisplayWeight(weight),
  };
  return (
    <Text
      {...props}
      size={size}
      color={color}
      className={cx(styles.display, className)}
      style={{ ...face, ...style }}
    />
  );
}

/** Amounts, times and counters: digits of equal width. */
export function Mono({ className, ...props }: TextProps) {
  return <Text {...props} className={cx(styles.mono, className)} />;
}

/** Secondary text: hints, subtitles, "nothing here" lines. */
export function Muted({ size = 12.5, color = "ink3", ...props }: TextProps) {
  return <Text {...props} size={size} color={color} />;
}

/** The caption above a group of fields or rows. */
export function SectionLabel({ className, ...props }: TextProps) {
  return <Text as="h2" {...props} className={cx(styles.sectionLabel, className)} />;
}
