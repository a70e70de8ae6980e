import type { CSSProperties, HTMLAttributes } from "react";
import { cx } from "../classNames.ts";
import styles from "./Stack.module.css";
import edges from "./scrollEdges.module.css";
import { scrollSideways } from "./scrollSideways.ts";

interface BoxProps extends HTMLAttributes<HTMLElement> {
  as?: "div" | "section" | "article" | "header" | "li" | "nav" | "span";
  gap?: number;
  padding?: CSSProperties["padding"];
  align?: "start" | "center" | "end" | "baseline" | "stretch";
  justify?: "start" | "center" | "end" | "between";
  /** Takes the free space of its parent. */
  grow?: boolean;
}

function Box({ as: Tag = "div", gap, padding, align, justify, grow, className, style, ...props }: BoxProps) {
  const justifyContent = justify === "between" ? "space-between" : justify;
  return (
    <Tag
      {...props}
      className={cx(grow && styles.grow, className)}
      style={{ gap, padding, alignItems: align, justifyContent, ...style }}
    />
  );
}

/** Children one below the other, 12 apart. With `scroll` it fills its parent and scrolls. */
export function Stack({ scroll, className, ...props }: BoxProps & { scroll?: boolean }) {
  return <Box {...props} className={cx(styles.stack, scroll && styles.scroll, className)} />;
}

interface RowProps extends BoxProps {
  wrap?: boolean;
  /** The children share the width equally. */
  equal?: boolean;
  /** The children keep their proportions and grow to fill each line. */
  fill?: boolean;
  /** One line that scrolls sideways. */
  scroll?: boolean;
}

/** Children side by side, centred on one line, 8 apart. */
export function Row({ wrap, equal, fill, scroll, className, ...props }: RowProps) {
  const classes = cx(
    styles.row,
    wrap && styles.wrap,
    equal && styles.equal,
    fill && styles.fill,
    scroll && cx(styles.strip, edges.fadedWhereMore),
    className,
  );
  return <Box {...props} className={classes} onWheel={scroll ? scrollSideways : undefined} />;
}

interface GridProps extends BoxProps {
  /** A number of equal columns, or a CSS track list such as "2fr 1fr". */
  columns?: number | string;
  /** Without `columns`: as many columns of at least this width as fit. */
  minWidth?: number;
}

export function Grid({ columns, minWidth = 150, className, style, ...props }: GridProps) {
  const tracks = typeof columns === "number" ? `repeat(${columns}, minmax(0, 1fr))` : columns;
  const gridTemplateColumns = tracks ?? `repeat(auto-fill, minmax(min(${minWidth}px, 100%), 1fr))`;
  return <Box {...props} className={cx(styles.grid, className)} style={{ gridTemplateColumns, ...style }} />;
}

export function Spacer() {
  return <span className={styles.grow} />;
}

export function Divider() {
  return <hr className={styles.divider} />;
}
