import { type Color, cssColor } from "../theme/tokens.ts";
import styles from "./Spinner.module.css";

/**
 * Whatever turns gets a layer of its own, and the browser then draws all that lies over it anew, when it
 * comes and again when it goes. Most waits are over sooner than this, and are spared that.
 */
const STILL_FOR_MS = 150;

/** Decoration only: the text beside it says what is going on. */
export function Spinner({ size = 18, color }: { size?: number; color?: Color }) {
  return (
    <span
      ref={turnAfterAMoment}
      aria-hidden
      className={styles.spinner}
      style={{ width: size, height: size, color: cssColor(color) }}
    />
  );
}

function turnAfterAMoment(spinner: HTMLElement) {
  const timer = setTimeout(() => spinner.toggleAttribute("data-turning", true), STILL_FOR_MS);
  return () => clearTimeout(timer);
}
