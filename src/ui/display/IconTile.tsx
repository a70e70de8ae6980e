/*
 * Draws an icon in a square whose `size` also sets the glyph's: 48% of it, rounded, so the default
 * 42 gives an icon of 20.
 */
import type { Tone } from "../theme/tokens.ts";
import { Icon, type IconName } from "./Icon.tsx";
import styles from "./IconTile.module.css";

interface IconTileProps {
  name: IconName;
  tone?: Tone;
  size?: number;
}

/** An icon on a soft square of its tone. */
export function IconTile({ name, tone = "accent", size = 42 }: IconTileProps) {
  return (
    <span className={styles.tile} data-tone={tone} style={{ width: size, height: size }}>
      <Icon name={name} size={Math.round(size * 0.48)} stroke={2} />
    </span>
  );
}
