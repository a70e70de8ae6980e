import type { ReactNode } from "react";
import { cx } from "../classNames.ts";
import { Pressable } from "../controls/Pressable.tsx";
import type { Tone } from "../theme/tokens.ts";
import { Icon, type IconName } from "./Icon.tsx";
import { IconTile } from "./IconTile.tsx";
import styles from "./ListRow.module.css";
import { Muted, Text } from "./Text.tsx";

interface ListRowProps {
  title: ReactNode;
  subtitle?: ReactNode;
  icon?: IconName;
  /** Of the icon; "danger" colours the title too. */
  tone?: Tone;
  /** In place of the icon: an avatar, a picture, a quantity. */
  left?: ReactNode;
  /** A pill or an amount; part of the pressable area. */
  right?: ReactNode;
  /** Buttons or a switch at the far end, outside the pressable area. */
  actions?: ReactNode;
  /** Below the title line, across the whole row. */
  children?: ReactNode;
  onPress?: () => unknown;
  /** Shown by default on a pressable row without actions. */
  chevron?: boolean;
  selected?: boolean;
  /** For a row that folds others away. */
  expanded?: boolean;
  disabled?: boolean;
  /** No side padding: for a row in a sheet or a padded card. */
  flush?: boolean;
  accessibilityLabel?: string;
}

export function ListRow(props: ListRowProps) {
  const { title, subtitle, icon, tone, left, right, actions, children, onPress, selected, flush } = props;
  const { chevron = onPress && !actions, disabled, accessibilityLabel } = props;
  const group = !onPress && accessibilityLabel ? { role: "group", "aria-label": accessibilityLabel } : {};
  const line = (
    <>
      {left ?? (icon && <IconTile name={icon} tone={tone} />)}
      <span className={styles.texts}>
        <Text size={15} weight={700} color={tone === "danger" ? "danger" : undefined}>
          {title}
        </Text>
        {subtitle && <Muted>{subtitle}</Muted>}
      </span>
      {right && <span className={styles.end}>{right}</span>}
      {chevron && <Icon name="chev" size={18} color="ink3" />}
    </>
  );
  return (
    <div {...group} className={cx(styles.row, selected && styles.selected, flush && styles.flush)}>
      {onPress ? (
        <Pressable
          className={styles.line}
          aria-current={selected}
          aria-expanded={props.expanded}
          {...{ onPress, disabled, accessibilityLabel }}
        >
          {line}
        </Pressable>
      ) : (
        <div className={styles.line}>{line}</div>
      )}
      {actions && <div className={styles.actions}>{actions}</div>}
      {children && <div className={styles.below}>{children}</div>}
    </div>
  );
}
