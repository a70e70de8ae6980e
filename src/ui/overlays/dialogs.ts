import { createObservable } from "../observable.ts";

export interface DialogButton {
  text: string;
  style?: "default" | "cancel" | "destructive";
  onPress?: () => unknown;
}

export interface Dialog {
  id: number;
  title: string;
  message: string | undefined;
  buttons: readonly DialogButton[];
  /** Closes the dialog; null is a dismissal without an answer. */
  answer(button: DialogButton | null): void;
}

/** Shown one at a time, oldest first. They belong to no screen, so they outlast navigation. */
export const dialogQueue = createObservable<readonly Dialog[]>([]);

let lastId = 0;

/** Resolves, once the dialog is closed, to the button that was pressed. */
export function showAlert(
  title: string,
  message?: string,
  buttons: readonly DialogButton[] = [{ text: "Aceptar" }],
): Promise<DialogButton | null> {
  // A double tap asks only once.
  if (dialogQueue.get().some((open) => open.title === title && open.message === message)) {
    return Promise.resolve(null);
  }
  return new Promise((resolve) => {
    const dialog: Dialog = {
      id: ++lastId,
      title,
      message,
      buttons,
      answer(button) {
        if (!dialogQueue.get().includes(dialog)) return;
        dialogQueue.set(dialogQueue.get().filter((open) => open !== dialog));
        resolve(button);
        button?.onPress?.();
      },
    };
    dialogQueue.set([...dialogQueue.get(), dialog]);
  });
}

interface Confirmation {
  title: string;
  message?: string;
  confirmLabel: string;
  cancelLabel?: string;
  destructive?: boolean;
}

export async function askConfirmation(question: Confirmation): Promise<boolean> {
  const { title, message, confirmLabel, cancelLabel = "Cancelar", destructive } = question;
  const confirm: DialogButton = { text: confirmLabel, style: destructive ? "destructive" : "default" };
  return (await showAlert(title, message, [{ text: cancelLabel, style: "cancel" }, confirm])) === confirm;
}

/** What Escape does: the cancel button, or the only one. */
export function dismissDialog({ buttons, answer }: Dialog): void {
  answer(buttons.find((button) => button.style === "cancel" || buttons.length === 1) ?? null);
}

/** Questions put to one employee are not for the next one to answer; plain messages stay. */
export function withdrawQuestions(): void {
  for (const dialog of dialogQueue.get()) {
    if (dialog.buttons.length > 1) dialog.answer(null);
  }
}
