/*
 * Draws a status as a label with a dot in front, deriving all four colors from one tone and the
 * theme's mode. Tickets and single lines both use it by spreading their status metadata into its
 * props.
 */
import { useTheme } from "#src/ui/theme/ThemeProvider.tsx";
import { cssColor } from "#src/ui/theme/tokens.ts";
import type { KdsStatusMeta } from "../../../rules/kds/statusMeta.ts";
import { resolveKdsToneColors } from "../kdsToneColors.ts";
import styles from "./KdsTicketCard.module.css";

export function KdsStatusPill({ label, tone }: KdsStatusMeta) {
  const { background, text, border, dot } = resolveKdsToneColors(tone, useTheme().mode);
  const colors = { background: cssColor(background), color: cssColor(text), borderColor: cssColor(border) };
  return (
    <span className={styles.pill} style={colors}>
      <span className={styles.dot} style={{ background: cssColor(dot) }} />
      {label}
    </span>
  );
}
