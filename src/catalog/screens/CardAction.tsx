import { Button } from "#src/ui/controls/Button.tsx";
import type { IconName } from "#src/ui/display/Icon.tsx";
import styles from "./CardAction.module.css";

interface CardActionProps {
  label: string;
  icon?: IconName;
  danger?: boolean;
  disabled?: boolean;
  onPress(): unknown;
}

/** One of the small buttons at the foot of a card. */
export function CardAction({ danger, ...button }: CardActionProps) {
  return (
    <Button {...button} className={styles.action} size="sm" variant={danger ? "dangerSoft" : "secondary"} />
  );
}
