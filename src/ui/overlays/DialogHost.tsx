import { useSyncExternalStore } from "react";
import { Button, type ButtonVariant } from "../controls/Button.tsx";
import { Display, Text } from "../display/Text.tsx";
import styles from "./DialogHost.module.css";
import { type DialogButton, dialogQueue, dismissDialog } from "./dialogs.ts";
import { Modal } from "./Modal.tsx";

function variantOf({ style }: DialogButton): ButtonVariant {
  if (style === "destructive") return "danger";
  return style === "cancel" ? "secondary" : "primary";
}

/** Draws the dialogs of `showAlert`; mounted once, outside every screen. */
export function DialogHost() {
  const [dialog] = useSyncExternalStore(dialogQueue.subscribe, dialogQueue.get);
  if (!dialog) return null;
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
        <div className={styles.buttons} data-stacked={dialog.buttons.length > 2 || undefined}>
          {dialog.buttons.map((button) => (
            <Button
              key={button.text}
              full
              label={button.text}
              variant={variantOf(button)}
              // Only a message's button: a stray key must not answer a question.
              data-autofocus={dialog.buttons.length === 1 || undefined}
              onPress={() => dialog.answer(button)}
            />
          ))}
        </div>
      </div>
    </Modal>
  );
}
