/*
 * Supplies the buttons that headers are built from: a way back, single icons, an add button and a
 * refresh button. They share one pressable control and differ in style and accessible name. The
 * refresh button is itself an icon action, which swaps its icon for a spinner while its screen
 * reloads.
 */
import type { ReactNode } from "react";
import { cx } from "../classNames.ts";
import { Pressable } from "../controls/Pressable.tsx";
import { Icon } from "../display/Icon.tsx";
import { Spinner } from "../display/Spinner.tsx";
import { useIsTablet } from "../layout/viewport.ts";
import styles from "./HeaderButtons.module.css";

/**
 * The accessible name replaces the arrow: a label of "Más" is announced as "Volver a Más".
 */
export function BackChip({ label, onPress }: { label: string; onPress(): unknown }) {
  return (
    <Pressable className={styles.back} accessibilityLabel={`Volver a ${label}`} onPress={onPress}>
      ← {label}
    </Pressable>
  );
}

interface HeaderActionProps {
  children: ReactNode;
  onPress(): unknown;
  accessibilityLabel: string;
  disabled?: boolean;
}

/** One icon in a header's right slot. */
export function HeaderAction(props: HeaderActionProps) {
  // The name doubles as a tooltip, since the icon has no visible text.
  return <Pressable {...props} className={styles.action} title={props.accessibilityLabel} />;
}

interface HeaderAddButtonProps {
  label?: string;
  onPress(): unknown;
  accessibilityLabel?: string;
  tone?: "neutral" | "accent";
  disabled?: boolean;
  /** Keeps its place empty, so that nothing moves when it comes. */
  absent?: boolean;
}

export function HeaderAddButton({
  label = "Nuevo",
  tone = "neutral",
  absent,
  ...props
}: HeaderAddButtonProps) {
  return (
    <Pressable
      {...props}
      className={cx(styles.add, tone === "accent" && styles.accent, absent && styles.absent)}
    >
      <Icon name="plus" size={useIsTablet() ? 20 : 17} stroke={2} />
      {label}
    </Pressable>
  );
}

interface RefreshState {
  refreshing: boolean;
  /**
   * Only "loading" holds the spinner back; any other status, or none, lets it show.
   */
  screenStatus?: string;
}

/** A screen that is still loading shows a spinner of its own. */
function shouldShowPullRefreshSpinner({ refreshing, screenStatus }: RefreshState): boolean {
  return refreshing && screenStatus !== "loading";
}

/** The desktop's pull-to-refresh. */
export function RefreshButton({ onPress, ...state }: RefreshState & { onPress(): unknown }) {
  // A press during a refresh is dropped, even while the screen is loading and the button still
  // shows its plain icon.
  return (
    <HeaderAction accessibilityLabel="Actualizar" onPress={() => state.refreshing || onPress()}>
      {shouldShowPullRefreshSpinner(state) ? (
        <Spinner color="accent" />
      ) : (
        <Icon name="refresh" size={18} stroke={2} />
      )}
    </HeaderAction>
  );
}
