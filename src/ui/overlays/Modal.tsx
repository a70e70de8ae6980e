import { type KeyboardEvent, type ReactNode, type SyntheticEvent, useLayoutEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { cx } from "../classNames.ts";
import { useIsFocused } from "../navigation/screenHooks.ts";
import styles from "./Modal.module.css";

interface ModalProps {
  /** Escape. The modal stays until its owner unmounts it. */
  onClose(): unknown;
  accessibilityLabel?: string;
  role?: "alertdialog";
  className?: string;
  children: ReactNode;
}

/** React bubbles events through portals; what happens in a modal is not for the row or form that opened it. */
const contain = (event: SyntheticEvent) => event.stopPropagation();

/**
 * A control that is disabled or removed drops the focus onto the page, where keys miss the modal.
 * The modal holds the focus meanwhile, and a field disabled for a save gets it back afterwards.
 */
function keepFocusInside(modal: HTMLElement): () => void {
  let lastFocused: Element | null = null;
  const observer = new MutationObserver(() => {
    const active = document.activeElement;
    if (active === document.body || active?.matches(":disabled")) {
      lastFocused = active;
      modal.focus({ preventScroll: true });
    } else if (active === modal && lastFocused instanceof HTMLElement && lastFocused.matches(":enabled")) {
      lastFocused.focus({ preventScroll: true });
      lastFocused = null;
    }
  });
  observer.observe(modal, { subtree: true, childList: true, attributeFilter: ["disabled"] });
  return () => observer.disconnect();
}

/**
 * A transparent layer over the whole window. The browser stacks modals, keeps the focus in the top
 * one and gives it back afterwards. A covered screen's modal waits, hidden, until the screen returns.
 */
export function Modal({ onClose, accessibilityLabel, role, className, children }: ModalProps) {
  const dialog = useRef<HTMLDialogElement>(null);
  const focused = useIsFocused();

  useLayoutEffect(() => {
    const element = dialog.current;
    if (!element || !focused) return;
    element.showModal();
    (element.querySelector<HTMLElement>("[data-autofocus]") ?? element).focus({ preventScroll: true });

    const stopKeepingFocus = keepFocusInside(element);
    return () => {
      stopKeepingFocus();
      element.close();
    };
  }, [focused]);

  function requestClose(event: SyntheticEvent): void {
    event.preventDefault();
    event.stopPropagation();
    onClose();
  }

  // Taken at the key: the browser ignores a second refusal of its own close request.
  const closeOnEscape = (event: KeyboardEvent) => event.key === "Escape" && requestClose(event);

  return createPortal(
    <dialog
      ref={dialog}
      tabIndex={-1}
      role={role}
      aria-label={accessibilityLabel}
      className={cx(styles.layer, className)}
      onKeyDown={closeOnEscape}
      onCancel={(event) => event.target === event.currentTarget && requestClose(event)}
      onClick={contain}
      onSubmit={contain}
    >
      {children}
    </dialog>,
    document.body,
  );
}
