import type { ReactNode } from "react";
import { cx } from "../classNames.ts";
import { Row } from "../layout/Stack.tsx";
import { type Color, cssColor } from "../theme/tokens.ts";
import styles from "./Figures.module.css";
import { Display, Mono, Muted, Text } from "./Text.tsx";

interface FigureProps {
  label: ReactNode;
  value: ReactNode;
  /** Of the value. */
  color?: Color;
}

/** A label with its value at the far end; `strong` is for the total. */
export function KeyValueRow({ label, value, color = "ink1", strong }: FigureProps & { strong?: boolean }) {
  return (
    <Row justify="between" align="baseline" gap={16}>
      <Text size={strong ? 16 : 13.5} weight={strong ? 700 : 500} color={strong ? "ink1" : "ink2"}>
        {label}
      </Text>
      {strong ? (
        <Display size={22} color={color} className={styles.value}>
          {value}
        </Display>
      ) : (
        <Mono size={13.5} weight={700} color={color} className={styles.value}>
          {value}
        </Mono>
      )}
    </Row>
  );
}

/** A figure with its caption: "sm" is a well inside a card, "lg" a card of its own. */
export function MetricTile({
  label,
  value,
  hint,
  color,
  size = "sm",
}: FigureProps & { hint?: ReactNode; size?: "sm" | "lg" }) {
  const large = size === "lg";
  return (
    <div className={cx(styles.tile, large && styles.large)}>
      <Text size={large ? 13 : 11.5} weight={600} color="ink2">
        {label}
      </Text>
      <Display size={large ? 28 : 18} weight={large ? 800 : 700} color={color}>
        {value}
      </Display>
      {hint && <Muted size={12}>{hint}</Muted>}
    </div>
  );
}

/** A share from 0 to 1 as a bar; the figure beside it says the same in words. */
export function ProgressBar({ value, color = "accent" }: { value: number; color?: Color }) {
  const percent = Math.min(100, Math.max(0, value * 100 || 0));
  return (
    <span aria-hidden className={styles.track}>
      <span style={{ width: `${percent}%`, background: cssColor(color) }} />
    </span>
  );
}
