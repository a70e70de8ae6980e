/*
 * Asks for a new PIN twice and sets it for one employee. Both fields are built by the same helper
 * over one form state, and the form hands the save step to the sheet. That step checks the pair,
 * sends the request, closes the sheet and passes the caller a notice with the PIN to reveal.
 */
import type { Admin } from "#src/identity/screens/admin/useAdminScreen.ts";
import {
  getPinValidationMessage,
  isValidPin,
  normalizePinInput,
  PIN_LENGTH_LABEL,
} from "#src/store/rules/pin.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { resetAdminEmployeePin } from "../../api/adminEmployeesApi.ts";
import type { AdminEmployee } from "../../rules/adminEmployeeRules.ts";
import type { Reveal } from "./RevealSheet.tsx";

interface PinResetSheetProps {
  admin: Admin;
  employee: AdminEmployee;
  onSaved(notice: string, secret: Reveal): void;
  onClose(): void;
}

export function PinResetSheet({ admin, employee, onSaved, onClose }: PinResetSheetProps) {
  const form = useForm({ pin: "", repetition: "" });
  const { pin, repetition } = form.values;

  // Typed text is normalized before it is stored, so the checks and the request see what the field
  // shows. A keystroke in either field also clears the last error.
  const pinField = (name: "pin" | "repetition") =>
    ({
      type: "password",
      inputMode: "numeric",
      placeholder: PIN_LENGTH_LABEL,
      value: form.values[name],
      onChangeText(typed: string) {
        form.set(name, normalizePinInput(typed));
        form.setError(null);
      },
    }) as const;

  // A throw here stops before the request and before onClose. The comparison comes first, so two
  // different entries report the mismatch even when the first is also invalid.
  async function save(): Promise<void> {
    if (pin !== repetition) throw new Error("Los PINs no coinciden.");
    if (!isValidPin(pin)) throw new Error(getPinValidationMessage());
    // A PIN named in the reply wins; the typed one stands in only when temporaryPin is undefined.
    const { temporaryPin = pin } = await resetAdminEmployeePin(employee.id, pin, admin.api);
    onClose();
    onSaved(`PIN de ${employee.displayName} actualizado.`, {
      title: "PIN actualizado",
      name: employee.displayName,
      value: temporaryPin,
      body: "Este PIN queda como temporal y deberá cambiarse en el siguiente acceso.",
    });
  }

  return (
    <FormSheet
      icon="lock"
      title="Reset PIN"
      subtitle={employee.displayName}
      submitLabel="Guardar PIN"
      maxWidth={420}
      {...form.sheet({ save })}
      onClose={onClose}
    >
      <TextField label="Nuevo PIN" autoFocus invalid={pin !== "" && !isValidPin(pin)} {...pinField("pin")} />
      <TextField
        label="Confirmar PIN"
        invalid={repetition !== "" && repetition !== pin}
        {...pinField("repetition")}
      />
    </FormSheet>
  );
}
