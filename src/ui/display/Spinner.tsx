import { type Color, cssColor } from "../theme/tokens.ts";
import styles from "./Spinner.module.css";

/** Decoration only: the text beside it says what is going on. */
export function Spinner({ size = 18, color }: { size?: number; color?: Color }) {
  return (
    <span
      aria-hidden
      className={styles.spinner}
      style={{ width: size, height: size, color: cssColor(color) }}
    />
  );
}
