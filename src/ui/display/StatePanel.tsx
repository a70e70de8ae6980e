/*
 * Fills the place of content that cannot be shown because it is empty, failed or still loading.
 * `LoadView` chooses by the state of a load and calls its `children` with the data once that is
 * ready. The error and no-restaurant panels are the empty panel with presets, while the loading
 * panel has its own markup with a spinner and a status role.
 */
import type { ReactNode } from "react";
import { Button } from "../controls/Button.tsx";
import type { LoadState } from "../hooks/useLoad.ts";
import type { Tone } from "../theme/tokens.ts";
import type { IconName } from "./Icon.tsx";
import { IconTile } from "./IconTile.tsx";
import { Spinner } from "./Spinner.tsx";
import styles from "./StatePanel.module.css";
import { Display, Muted } from "./Text.tsx";

interface PanelProps {
  title: string;
  message?: ReactNode;
  icon?: IconName;
  tone?: Tone;
  /** Takes only the height it needs: inside a card or a sheet. */
  compact?: boolean;
  /** Buttons. */
  children?: ReactNode;
}

/** Says, centred in the free space, why there is nothing to show. */
export function EmptyPanel({ title, message, icon, tone = "neutral", compact, children }: PanelProps) {
  // `compact || undefined` leaves the attribute out when false. React would otherwise write
  // `data-compact="false"`, which a plain `[data-compact]` selector still matches.
  return (
    <div
      className={styles.panel}
      data-compact={compact || undefined}
      role={tone === "danger" ? "alert" : undefined}
    >
      {icon && <IconTile name={icon} tone={tone} size={compact ? 44 : 56} />}
      <Display as="h2" size={compact ? 17 : 20} weight={700} className={styles.title}>
        {title}
      </Display>
      {message && <Muted size={13.5}>{message}</Muted>}
      {children && <div className={styles.actions}>{children}</div>}
    </div>
  );
}

/** For a screen that is opened on a device which holds no restaurant. */
export function NoRestaurantPanel({ icon = "store", message }: Pick<PanelProps, "icon" | "message">) {
  return <EmptyPanel icon={icon} title="Sin restaurante local" message={message} />;
}

export function LoadingPanel({ title, message, compact }: Pick<PanelProps, "title" | "message" | "compact">) {
  return (
    <div className={styles.panel} data-compact={compact || undefined} data-loading role="status">
      <Spinner size={28} color="accent" />
      <Muted size={14} weight={600} color="ink2" className={styles.title}>
        {title}
      </Muted>
      {message && <Muted>{message}</Muted>}
    </div>
  );
}

interface ErrorPanelProps extends PanelProps {
  onRetry?: () => unknown;
}

export function ErrorPanel({ onRetry, children, ...props }: ErrorPanelProps) {
  // The props come after the presets, so a caller may replace the icon or the tone; with a tone
  // other than "danger" the panel is no longer an alert. Retry stands before the caller's own
  // buttons.
  return (
    <EmptyPanel icon="warning" tone="danger" {...props}>
      {onRetry && <Button variant="secondary" label="Reintentar" onPress={onRetry} />}
      {children}
    </EmptyPanel>
  );
}

interface LoadViewProps<Data> {
  state: LoadState<Data>;
  loadingTitle: string;
  errorTitle: string;
  onRetry?: () => unknown;
  compact?: boolean;
  /**
   * A function and not an element, so that content which needs the data is built only once the
   * data is there.
   */
  children(data: Data): ReactNode;
}

/** The loading panel, the error panel or the content, by the state of a load. */
export function LoadView<Data>({
  state,
  loadingTitle,
  errorTitle,
  onRetry,
  compact,
  children,
}: LoadViewProps<Data>) {
  if (state.status === "ready") return children(state.data);
  if (state.status === "loading") return <LoadingPanel title={loadingTitle} compact={compact} />;
  // Whatever is neither ready nor loading ends here, so a further status added to `LoadState`
  // would be treated as a failure. Without `onRetry` the panel has no button.
  return <ErrorPanel title={errorTitle} message={state.error} onRetry={onRetry} compact={compact} />;
}
