/*
 * Offers two small selectable controls, a toggle chip and a tab, both built on Pressable and
 * sharing their basic props. They differ in what they announce: the chip is a button that is
 * pressed or not, the tab is one that is selected or not.
 */
import type { CSSProperties } from "react";
import { type IconSlot, renderIcon } from "../display/Icon.tsx";
import { CountBadge } from "../display/Pill.tsx";
import { Mono } from "../display/Text.tsx";
import { type Color, cssColor } from "../theme/tokens.ts";
import styles from "./Chip.module.css";
import { Pressable } from "./Pressable.tsx";

interface SelectableProps {
  label: string;
  active?: boolean;
  onPress?: () => unknown;
  disabled?: boolean;
  style?: CSSProperties;
}

interface ChipProps extends SelectableProps {
  count?: number;
  dotColor?: Color;
  icon?: IconSlot;
  accessibilityLabel?: string;
}

/** A filter or option that is on or off. */
export function Chip({
  label,
  count,
  dotColor,
  icon,
  active = false,
  accessibilityLabel,
  ...props
}: ChipProps) {
  // An explicit label wins. Otherwise a count is joined to the text, so "Abiertas" with 3 is read
  // as "Abiertas: 3"; without a count the name stays undefined and the visible text serves.
  const name = accessibilityLabel ?? (count === undefined ? undefined : `${label}: ${count}`);
  return (
    <Pressable {...props} className={styles.chip} aria-pressed={active} accessibilityLabel={name}>
      {dotColor && <span className={styles.dot} style={{ background: cssColor(dotColor) }} />}
      {renderIcon(icon, 17)}
      {label}
      {count !== undefined && <Mono className={styles.count}>{count}</Mono>}
    </Pressable>
  );
}

interface TabPillProps extends SelectableProps {
  /** Asks for attention, where `count` only informs. */
  badge?: number;
  /**
   * Compared with undefined when drawn, so a count of 0 still shows.
   */
  count?: number;
}

/** A sub-tab; put it in a `Row` with the role "tablist". */
export function TabPill({ label, active = false, badge, count, ...props }: TabPillProps) {
  return (
    <Pressable {...props} className={styles.tab} role="tab" aria-selected={active}>
      {label}
      {count !== undefined && <Mono className={styles.count}>{count}</Mono>}
      <CountBadge count={badge} />
    </Pressable>
  );
}
