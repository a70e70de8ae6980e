/*
 * Draws a square button with an icon and no visible text, which is why the accessibility label is
 * required.
 */
import { cx } from "../classNames.ts";
import { type IconSlot, renderIcon } from "../display/Icon.tsx";
import { Spinner } from "../display/Spinner.tsx";
import styles from "./IconButton.module.css";
import { Pressable } from "./Pressable.tsx";

interface IconButtonProps {
  icon: IconSlot;
  accessibilityLabel: string;
  onPress: () => unknown;
  variant?: "chip" | "outline" | "ghost" | "accent" | "danger";
  size?: number;
  disabled?: boolean;
  busy?: boolean;
}

/** A button that shows only an icon; its label is also its tooltip. */
export function IconButton({ icon, variant = "chip", size = 40, disabled, busy, ...props }: IconButtonProps) {
  // The icon follows the side at 0.47 of it, rounded: 40 gives 19 and 44 gives 21. Busy swaps it
  // for a spinner and blocks presses, while the fixed side keeps the layout still.
  return (
    <Pressable
      {...props}
      title={props.accessibilityLabel}
      disabled={disabled || busy}
      aria-busy={busy || undefined}
      className={cx(styles.button, styles[variant])}
      style={{ width: size, height: size }}
    >
      {busy ? <Spinner /> : renderIcon(icon, Math.round(size * 0.47))}
    </Pressable>
  );
}
