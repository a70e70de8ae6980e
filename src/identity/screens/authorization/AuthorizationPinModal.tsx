/*
 * Mounts the PIN sheet only while it is visible and keys it by request, so the typed digits and
 * the error live no longer than one request. A valid PIN goes to the owner's `onConfirm`, and the
 * sheet stays open until the owner clears `visible`.
 */
import { useEffect, useRef, useState } from "react";
import { isValidPin } from "#src/store/rules/pin.ts";
import { PinCodeInput } from "#src/ui/fields/PinCodeInput.tsx";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";

export type AuthorizationPinModalProps = {
  visible: boolean;
  /** A new key is a new request: an empty PIN and no error. */
  requestKey: string | null;
  title: string;
  description: string;
  confirmLabel?: string;
  onCancel(): void;
  /** A rejection is shown in the prompt. After a success the owner closes it. */
  onConfirm(pin: string): Promise<unknown>;
};

/** Asks for the PIN that a pending action needs. */
export function AuthorizationPinModal({ visible, requestKey, ...prompt }: AuthorizationPinModalProps) {
  return visible && <PinPrompt key={requestKey} {...prompt} />;
}

function PinPrompt(props: Omit<AuthorizationPinModalProps, "visible" | "requestKey">) {
  const { title, description, confirmLabel = "Autorizar", onCancel, onConfirm } = props;
  const [pin, setPin] = useState("");
  const { busy, error, setError, run } = useAction();
  const field = useRef<HTMLInputElement>(null);

  // An input that is disabled cannot take the focus, and this one is disabled while the action
  // runs. Hence the wait for `busy` to end before a failed try puts the cursor back.
  useEffect(() => {
    if (error && !busy) field.current?.focus();
  }, [error, busy]);

  function confirm(): void {
    if (!isValidPin(pin)) return;
    // `finally` empties the field after success and failure alike and passes a rejection on, so
    // `run` still receives it and the next try starts from nothing.
    void run(() => onConfirm(pin).finally(() => setPin("")), {
      fallbackError: "No se pudo autorizar la acción.",
    });
  }

  // The message of the last try goes away with the first new digit.
  function type(digits: string): void {
    setPin(digits);
    setError(null);
  }

  return (
    <FormSheet
      icon="lock"
      title={title}
      subtitle={description}
      maxWidth={440}
      saving={busy}
      error={error}
      submitLabel={confirmLabel}
      submitDisabled={!isValidPin(pin)}
      onSubmit={confirm}
      onClose={onCancel}
    >
      <PinCodeInput
        ref={field}
        autoFocus
        value={pin}
        onChangeText={type}
        error={error !== null}
        disabled={busy}
      />
    </FormSheet>
  );
}
