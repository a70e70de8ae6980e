import { useSyncExternalStore } from "react";
import { Button, type ButtonVariant } from "../controls/Button.tsx";
import { Display, Text } from "../display/Text.tsx";
import { Settling } from "../layout/Settling.tsx";
import styles from "./DialogHost.module.css";
import { type DialogButton, dialogQueue, dismissDialog } from "./dialogs.ts";
import { Modal } from "./Modal.tsx";

function variantOf({ style }: DialogButton): ButtonVariant {
  if (style === "destructive") return "danger";
  return style === "cancel" ? "secondary" : "primary";
}

const isTyping = () => document.activeElement?.matches("input, textarea") ?? false;

/** Draws the dialogs of `showAlert`; mounted once, outside every screen. */
export function DialogHost() {
  const [dialog] = useSyncExternalStore(dialogQueue.subscribe, dialogQueue.get);
  if (!dialog) return null;
  const isMessage = dialog.buttons.length === 1;
  return (
    <Modal
      key={dialog.id}
      role="alertdialog"
      accessibilityLabel={dialog.title}
      className={styles.layer}
      onClose={() => dismissDialog(dialog)}
    >
      <div className={styles.dialog}>
        <Display as="h2" size={22}>
          {dialog.title}
        </Display>
        {dialog.message && (
          <Text as="p" size={14} color="ink2" selectable className={styles.message}>
            {dialog.message}
          </Text>
        )}
        {/* A printer's or a terminal's message comes at any moment, also under a waiter's next tap. */}
        <Settling
          awaited={!isMessage}
          className={styles.buttons}
          data-stacked={dialog.buttons.length > 2 || undefined}
        >
          {dialog.buttons.map((button) => (
            <Button
              key={button.text}
              full
              label={button.text}
              variant={variantOf(button)}
              // A stray key must not answer a question, nor close a message that comes while somebody is typing.
              data-autofocus={(isMessage && !isTyping()) || undefined}
              onPress={() => dialog.answer(button)}
            />
          ))}
        </Settling>
      </div>
    </Modal>
  );
}
