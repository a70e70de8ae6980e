import { Button, type ButtonVariant } from "#src/ui/controls/Button.tsx";
import type { IconName } from "#src/ui/display/Icon.tsx";
import styles from "./CardAction.module.css";

interface CardActionProps {
  label: string;
  icon?: IconName;
  variant?: ButtonVariant;
  disabled?: boolean;
  onPress(): unknown;
}

/** One of the small buttons at the foot of a card. */
export function CardAction({ variant = "secondary", ...button }: CardActionProps) {
  return <Button {...button} className={styles.action} size="sm" variant={variant} />;
}
