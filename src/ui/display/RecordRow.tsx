import type { ReactNode } from "react";
import { cx } from "../classNames.ts";
import { type Color, cssColor } from "../theme/tokens.ts";
import styles from "./RecordRow.module.css";
import { Muted, Text } from "./Text.tsx";

interface RecordRowProps {
  name: string;
  detail: ReactNode;
  /** A checkbox, before the name. */
  left?: ReactNode;
  /** A pill or a `QuietStatus`, beside the name. */
  status?: ReactNode;
  /** Of fixed widths, so that they stand under those of the row above. */
  figures?: ReactNode;
  selected?: boolean;
  /** Its buttons: at the end, or below where the row is narrow. */
  children?: ReactNode;
}

/** One record of a long list, which is read down its columns. Put it in a `ListCard`. */
export function RecordRow({ name, detail, left, status, figures, selected, children }: RecordRowProps) {
  const group = { role: "group", "aria-label": name };
  return (
    <div {...group} className={cx(styles.row, selected && styles.selected)}>
      {left}
      <div className={styles.texts}>
        <div className={styles.title}>
          <Text as="h3" size={15} weight={700}>
            {name}
          </Text>
          {status}
        </div>
        <Muted>{detail}</Muted>
      </div>
      {figures && <div className={styles.figures}>{figures}</div>}
      {children && <div className={styles.actions}>{children}</div>}
    </div>
  );
}

/** The usual state, as the `status` of a row: in a long list only the exceptions deserve a pill. */
export function QuietStatus({ label }: { label: string }) {
  return <span role="img" aria-label={label} title={label} className={styles.dot} />;
}

interface FigureProps {
  label: string;
  value: ReactNode;
  color?: Color;
}

/** A figure of a `RecordRow`, under its caption. */
export function Figure({ label, value, color = "ink1" }: FigureProps) {
  return (
    <div className={styles.figure}>
      <span className={styles.caption}>{label}</span>
      <span className={styles.value} style={{ color: cssColor(color) }}>
        {value}
      </span>
    </div>
  );
}
