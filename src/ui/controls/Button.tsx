/*
 * Draws the kit's labelled button on top of Pressable, adding variant, size, icon and a busy
 * state. Handlers, accessibility label and style pass through untouched.
 */
import type { CSSProperties, ReactNode } from "react";
import { cx } from "../classNames.ts";
import { type IconSlot, renderIcon } from "../display/Icon.tsx";
import { Spinner } from "../display/Spinner.tsx";
import styles from "./Button.module.css";
import { Pressable } from "./Pressable.tsx";

export type ButtonVariant = "primary" | "secondary" | "ghost" | "ink" | "danger" | "dangerSoft" | "link";

interface ButtonProps {
  label?: string;
  children?: ReactNode;
  variant?: ButtonVariant;
  size?: "sm" | "md" | "lg";
  onPress?: () => unknown;
  /** Submits the form it stands in, as Enter after a PIN does. */
  submit?: boolean;
  full?: boolean;
  disabled?: boolean;
  /** Disables the button and shows a spinner in place of its icon. */
  busy?: boolean;
  icon?: IconSlot;
  accessibilityLabel?: string;
  className?: string;
  style?: CSSProperties;
}

/**
 * Busy also disables, so a second press cannot start the work again while the first is running.
 * The label wins over children when both are given. The type is set after the spread and is
 * "button" unless submit is asked for, which keeps an ordinary button from submitting its form.
 */
export function Button(props: ButtonProps) {
  const {
    label,
    children,
    variant = "primary",
    size = "md",
    submit,
    full,
    disabled,
    busy,
    icon,
    className,
    ...rest
  } = props;
  return (
    <Pressable
      {...rest}
      type={submit ? "submit" : "button"}
      disabled={disabled || busy}
      aria-busy={busy || undefined}
      className={cx(styles.button, styles[variant], styles[size], full && styles.full, className)}
    >
      {busy ? <Spinner /> : renderIcon(icon, size === "sm" ? 17 : 20)}
      {label ?? children}
    </Pressable>
  );
}
