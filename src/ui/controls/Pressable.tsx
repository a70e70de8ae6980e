import type { ComponentProps } from "react";
import { cx } from "../classNames.ts";
import styles from "./Pressable.module.css";

interface PressableProps extends Omit<ComponentProps<"button">, "onClick"> {
  onPress?: () => unknown;
  accessibilityLabel?: string;
}

/** A real button with no look of its own but the kit's feedback and a hit area of at least 44 px. */
export function Pressable({ onPress, accessibilityLabel, className, ...props }: PressableProps) {
  return (
    <button
      type="button"
      aria-label={accessibilityLabel}
      {...props}
      className={cx(styles.pressable, className)}
      onClick={onPress && (() => onPress())}
    />
  );
}
