/*
 * Exercises the dialog queue without drawing it, answering each dialog as a button or Escape
 * would. The queue is shared module state, so it is emptied before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { askConfirmation, dialogQueue, dismissDialog, showAlert, withdrawQuestions } from "./dialogs.ts";

const question = { title: "Eliminar", confirmLabel: "Sí", destructive: true };
const shown = () => dialogQueue.get()[0] ?? expect.unreachable();

beforeEach(() => dialogQueue.set([]));

test("a question asked twice is shown once, and an answer given twice acts once", async () => {
  const onPress = vi.fn();
  const button = { text: "Sí", onPress };
  void showAlert("Eliminar", undefined, [button]);
  // Title and missing message equal those of the open alert, so this resolves to null at once,
  // which isn't the confirm button.
  expect(await askConfirmation(question)).toBe(false);

  const dialog = shown();
  dialog.answer(button);
  dialog.answer(button);
  expect(onPress).toHaveBeenCalledOnce();
  expect(dialogQueue.get()).toEqual([]);
});

test("only the confirm button confirms: not Escape, nor a lock, which leaves plain messages", async () => {
  const escaped = askConfirmation(question);
  dismissDialog(shown());
  const confirmed = askConfirmation(question);
  // Buttons are cancel, then confirm. The answer is compared by identity, so a lookalike object
  // wouldn't confirm.
  shown().answer(shown().buttons[1] ?? null);
  const withdrawn = askConfirmation(question);
  void showAlert("Dispositivo revocado");
  withdrawQuestions();

  expect(await Promise.all([escaped, confirmed, withdrawn])).toEqual([false, true, false]);
  expect(dialogQueue.get()).toMatchObject([{ title: "Dispositivo revocado" }]);
});
