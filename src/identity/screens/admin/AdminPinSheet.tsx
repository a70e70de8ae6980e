import { useEffect, useRef } from "react";
import { getPinValidationMessage, isValidPin } from "#src/store/rules/pin.ts";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Field } from "#src/ui/fields/Field.tsx";
import { PinCodeInput } from "#src/ui/fields/PinCodeInput.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import type { Admin } from "./useAdminScreen.ts";

interface AdminPinSheetProps {
  prompt: Admin["pinPrompt"];
  /** Shows neither an icon nor the field's label, and doesn't close at a tap beside it. */
  plain?: boolean;
}

/** Renews the server session for every request of the screen that is waiting for one. */
export function AdminPinSheet({ prompt, plain }: AdminPinSheetProps) {
  const form = useForm({ pin: "" });
  const { pin } = form.values;
  const input = useRef<HTMLInputElement>(null);

  // A field that was disabled during the check has lost the focus.
  useEffect(() => {
    if (!form.saving) input.current?.focus();
  }, [form.saving]);

  function type(typed: string): void {
    form.set("pin", typed);
    form.setError(null);
  }

  function authorize(): void {
    if (isValidPin(pin)) void form.submit({ save: async () => prompt.onConfirm(pin) });
    else form.setError(getPinValidationMessage());
  }

  return (
    <FormSheet
      title="Confirmar PIN"
      subtitle={
        plain ? "Esta acción requiere una sesión administrativa en línea." : "Autorización contra admin API."
      }
      icon={plain ? undefined : "fingerprint"}
      dismissable={!plain}
      maxWidth={420}
      submitLabel="Autorizar"
      saving={form.saving}
      onSubmit={authorize}
      onClose={prompt.onCancel}
    >
      <Field label={plain ? undefined : "PIN local"}>
        <PinCodeInput
          ref={input}
          autoFocus
          accessibilityLabel="PIN local"
          value={pin}
          error={form.error !== null || (pin !== "" && !isValidPin(pin))}
          onChangeText={type}
        />
      </Field>
      <Notice tone="danger">{form.error}</Notice>
    </FormSheet>
  );
}
