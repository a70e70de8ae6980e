/*
 * Draws the form for a new delivery, while its values, error and busy flag all live with the
 * parent. An edit travels up as a complete new form through `onChangeForm` and comes back down as
 * the `form` prop.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";

export type DeliveryForm = { customerName: string; phone: string; address: string; notes: string };

interface NewDeliverySheetProps {
  visible: boolean;
  form: DeliveryForm;
  busy: boolean;
  /** Shown here because the sheet covers the tab's notice. */
  error: string | null;
  onChangeForm(form: DeliveryForm): void;
  onSubmit(): unknown;
  onClose(): void;
}

/**
 * `sheet` passes `visible`, `onSubmit` and `onClose` on to `AdaptiveSheet`. The button in the
 * footer has no press handler of its own and is only marked as `submit`.
 */
export function NewDeliverySheet({ form, busy, error, onChangeForm, ...sheet }: NewDeliverySheetProps) {
  // Ties one field to its key in the form. Typing a phone number copies the other three texts from
  // the form of this render and replaces only `phone`.
  const field = (name: keyof DeliveryForm) => ({
    value: form[name],
    onChangeText: (text: string) => onChangeForm({ ...form, [name]: text }),
  });
  return (
    <AdaptiveSheet
      {...sheet}
      scroll
      closeButton
      title="Nueva entrega"
      subtitle="Captura al cliente y la dirección; los productos se agregan en la orden."
      footer={
        <>
          <Notice tone="danger">{error}</Notice>
          <Button full submit label="Crear entrega" busy={busy} />
        </>
      }
    >
      <TextField autoFocus label="Cliente" placeholder="Nombre del cliente" {...field("customerName")} />
      <TextField label="Teléfono" placeholder="WhatsApp o teléfono" inputMode="tel" {...field("phone")} />
      <TextField label="Dirección" placeholder="Calle, número, colonia" {...field("address")} />
      <TextField multiline label="Notas" placeholder="Referencia, indicaciones" {...field("notes")} />
    </AdaptiveSheet>
  );
}
