/*
 * Draws a message box whose tone decides both its icon and how it is announced: `danger` is an
 * alert, which interrupts a screen reader, and other tones are a status, which waits its turn.
 */
import type { ReactNode } from "react";
import { IconButton } from "../controls/IconButton.tsx";
import type { Tone } from "../theme/tokens.ts";
import { Icon, type IconName } from "./Icon.tsx";
import styles from "./Notice.module.css";
import { Text } from "./Text.tsx";

/**
 * A tone without an entry gets the "info" icon; an `icon` from the caller wins over both.
 */
const TONE_ICONS: Partial<Record<Tone, IconName>> = {
  success: "circleCheck",
  warning: "warning",
  danger: "warning",
};

interface NoticeProps {
  tone?: Tone;
  title?: string;
  icon?: IconName;
  /** A button at the far end. */
  action?: ReactNode;
  /**
   * The close button appears only with this handler. The box keeps no state, so the caller must
   * stop rendering it.
   */
  onDismiss?: () => void;
  children?: ReactNode;
}

/** A message in a tinted box. Without text it draws nothing, so callers need no condition. */
export function Notice({ tone = "success", title, icon, action, onDismiss, children }: NoticeProps) {
  if (!children && !title) return null;
  return (
    <div className={styles.notice} data-tone={tone} role={tone === "danger" ? "alert" : "status"}>
      <Icon name={icon ?? TONE_ICONS[tone] ?? "info"} stroke={2} />
      <div className={styles.texts}>
        {title && <Text weight={700}>{title}</Text>}
        {children && <Text as="div">{children}</Text>}
      </div>
      {action}
      {onDismiss && (
        <IconButton icon="close" variant="ghost" accessibilityLabel="Cerrar aviso" onPress={onDismiss} />
      )}
    </div>
  );
}
