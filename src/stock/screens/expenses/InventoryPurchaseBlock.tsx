/*
 * Renders the part of the expense form that marks an inventory purchase and, for a new one,
 * collects a free-text supplier and a photo of the receipt. The form holds every value, and the
 * camera itself is opened by the parent through `onTakePhoto`.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { SwitchRow } from "#src/ui/controls/Switch.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import type { Form } from "#src/ui/hooks/useForm.ts";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { defaultInventoryPurchase } from "../../rules/expenses/adminExpenseRules.ts";
import {
  type AdminExpenseForm,
  EXPENSE_LIMITS,
  isInventoryPurchase,
} from "../../rules/expenses/expenseForm.ts";
import styles from "../stock.module.css";

interface InventoryPurchaseBlockProps {
  form: Form<AdminExpenseForm>;
  /** The server settles this when an expense is created; an edit can only show it. */
  editing: boolean;
  /**
   * Asks for the camera only; the photo arrives later as `photoUri` in the form, which is what
   * turns the button into "Foto lista".
   */
  onTakePhoto(): unknown;
}

export function InventoryPurchaseBlock({ form, editing, onTakePhoto }: InventoryPurchaseBlockProps) {
  const { category, photoUri } = form.values;
  // Asked of the whole form, because the answer need not come from the switch: the switch merely
  // writes `inventoryOverride`.
  const switchedOn = isInventoryPurchase(form.values);
  // The block disappears only if the purchase is off and the category's default hides it. A
  // purchase that is on stays visible whatever the category, so it can be seen and, on a new
  // expense, switched off.
  if (!switchedOn && defaultInventoryPurchase(category).hidden) return null;
  return (
    <Stack className={styles.well} gap={10}>
      <SwitchRow
        label="Es compra de inventario"
        description="Queda pendiente de desglosar. El dinero se registra ahora; el detalle, cuando haya tiempo."
        value={switchedOn}
        disabled={editing}
        onChange={(value) => form.set("inventoryOverride", value)}
      />
      {switchedOn && !editing && (
        <>
          <TextField
            label="Proveedor (texto libre)"
            placeholder="Verdulería del mercado"
            maxLength={EXPENSE_LIMITS.supplierNameText}
            {...form.text("supplierNameText")}
          />
          <Button
            variant={photoUri ? "secondary" : "primary"}
            icon={photoUri ? "check" : "camera"}
            label={photoUri ? "Foto lista — volver a tomar" : "Tomar foto de la nota"}
            onPress={onTakePhoto}
          />
          <Muted size={12}>
            La foto se sube sola cuando haya señal. El gasto queda registrado aunque tarde.
          </Muted>
        </>
      )}
    </Stack>
  );
}
