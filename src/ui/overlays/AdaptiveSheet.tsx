import { type CSSProperties, type FormEvent, type ReactNode, useRef } from "react";
import { cx } from "../classNames.ts";
import { IconButton } from "../controls/IconButton.tsx";
import type { IconName } from "../display/Icon.tsx";
import { IconTile } from "../display/IconTile.tsx";
import { Display, Muted } from "../display/Text.tsx";
import { KeyboardAvoider } from "../layout/KeyboardAvoider.tsx";
import { Stack } from "../layout/Stack.tsx";
import edges from "../layout/scrollEdges.module.css";
import styles from "./AdaptiveSheet.module.css";
import { Modal } from "./Modal.tsx";
import { useKeepFieldVisible } from "./useKeepFieldVisible.ts";
import { useStartedForm } from "./useStartedForm.ts";

export interface AdaptiveSheetProps {
  /** Children are mounted only while it is true. */
  visible?: boolean;
  /** Escape always asks; the backdrop only when `dismissable`, and never once the form has been begun. */
  onClose(): unknown;
  dismissable?: boolean;
  title?: string;
  subtitle?: ReactNode;
  icon?: IconName;
  /** A figure between the title and the X. */
  headerRight?: ReactNode;
  /** What has just been done or failed. It lies over the title, so the content stays where it is. */
  notice?: string;
  /** An X beside the title, named "Cerrar". Shown by default when there is no footer. */
  closeButton?: boolean;
  /** Another name for the X. */
  closeLabel?: string;
  /** Names a sheet that has no title. */
  accessibilityLabel?: string;
  /** Keeps the focused field above an on-screen keyboard. Content that doesn't fit scrolls either way. */
  scroll?: boolean;
  maxWidth?: number;
  minHeight?: CSSProperties["minHeight"];
  contentContainerStyle?: CSSProperties;
  footer?: ReactNode;
  /** A `submit` button, or Enter after a PIN. */
  onSubmit?: () => unknown;
  children?: ReactNode;
}

/** A centred card on wide windows, a bottom sheet on narrow ones. */
export function AdaptiveSheet({ visible = true, ...props }: AdaptiveSheetProps) {
  return visible ? <OpenSheet {...props} /> : null;
}

function OpenSheet(props: AdaptiveSheetProps) {
  const {
    onClose,
    dismissable = true,
    title,
    scroll = false,
    maxWidth = 480,
    minHeight,
    footer,
    onSubmit,
  } = props;
  const viewport = useRef<HTMLDivElement>(null);
  useKeepFieldVisible(viewport, scroll);
  const form = useStartedForm(onSubmit !== undefined);

  function submit(event: FormEvent): void {
    event.preventDefault();
    onSubmit?.();
  }

  return (
    <Modal onClose={onClose} accessibilityLabel={props.accessibilityLabel ?? title}>
      <div
        aria-hidden
        className={styles.backdrop}
        onClick={() => dismissable && !form.isStarted() && onClose()}
      />
      <KeyboardAvoider className={styles.placement}>
        <form
          {...form.handlers}
          noValidate
          className={styles.sheet}
          style={{ "--max-width": `${maxWidth}px`, minHeight } as CSSProperties}
          onSubmit={submit}
        >
          {title && <SheetHeader {...props} />}
          <div
            ref={viewport}
            className={cx(styles.content, edges.ruledOnceScrolled)}
            style={props.contentContainerStyle}
          >
            {props.children}
          </div>
          {footer && <div className={styles.footer}>{footer}</div>}
        </form>
      </KeyboardAvoider>
    </Modal>
  );
}

function SheetHeader(props: AdaptiveSheetProps) {
  const {
    title,
    subtitle,
    notice,
    icon,
    footer,
    closeButton = !footer,
    closeLabel = "Cerrar",
    onClose,
  } = props;
  return (
    <div className={styles.header}>
      {icon && <IconTile name={icon} size={44} />}
      <Stack gap={2} grow className={styles.texts}>
        <Display as="h2" size={22}>
          {title}
        </Display>
        {subtitle && <Muted size={13}>{subtitle}</Muted>}
        {notice && (
          <div role="status" className={styles.notice}>
            {notice}
          </div>
        )}
      </Stack>
      {props.headerRight}
      {closeButton && <IconButton icon="close" accessibilityLabel={closeLabel} onPress={onClose} />}
    </div>
  );
}
