import type { CSSProperties, HTMLAttributes, ReactNode } from "react";
import { cx } from "../classNames.ts";
import { Pressable } from "../controls/Pressable.tsx";
import type { Tone } from "../theme/tokens.ts";
import styles from "./Card.module.css";

interface CardProps extends HTMLAttributes<HTMLElement> {
  padded?: boolean;
  /** Singles the card out with the accent border. */
  accent?: boolean;
  /** Fills the card with the tone's soft colour. */
  tone?: Tone;
  /** Between the children, which stand one below the other. */
  gap?: number;
  /** Makes the whole card one button; it must then hold no other control. */
  onPress?: () => unknown;
  disabled?: boolean;
  accessibilityLabel?: string;
}

export function Card({
  padded = true,
  accent,
  tone,
  gap,
  onPress,
  disabled,
  accessibilityLabel,
  ...props
}: CardProps) {
  const surface = {
    "aria-label": accessibilityLabel,
    ...props,
    "data-tone": tone,
    className: cx(styles.card, padded && styles.padded, accent && styles.accent, props.className),
    style: { gap, ...props.style },
  };
  if (onPress) return <Pressable {...surface} onPress={onPress} disabled={disabled} />;
  return <div role={accessibilityLabel ? "group" : undefined} {...surface} />;
}

/** An unpadded card whose rows are separated by hairlines. */
export function ListCard({ className, ...props }: Omit<CardProps, "padded" | "onPress">) {
  return <Card {...props} padded={false} className={cx(styles.list, className)} />;
}

interface BrandGradientCardProps {
  children: ReactNode;
  className?: string;
  style?: CSSProperties;
}

export function BrandGradientCard({ className, ...props }: BrandGradientCardProps) {
  return <div {...props} className={cx(styles.brand, className)} />;
}
