/*
 * Runs the sheet in which an article is created or edited, and owns the form's state and the
 * choice of open picker. A tap in ArticleFields sets picking, which opens the matching modal; the
 * chosen code goes back into the form and closes it. Saving has to pass the unit catalogue check
 * and then the validator for a new or an existing article before onSave gets the form.
 */
import { useState } from "react";
import { Notice } from "#src/ui/display/Notice.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import type { AdminInventoryItem } from "../../rules/inventory/adminInventoryRecords.ts";
import { canSaveInventoryItemWithUnitCatalog } from "../../rules/inventory/adminInventoryRules.ts";
import {
  type AdminInventoryItemForm,
  validateAdminInventoryItemForm,
  validateItemEdit,
} from "../../rules/inventory/articleForm.ts";
import { type ArticleChoices, ArticleFields, type UnitField } from "./ArticleFields.tsx";
import { UnitPickerModal } from "./unitPicker.tsx";

/**
 * Keyed by form field, so picking indexes it directly. Only the purchase unit has a noneLabel, in
 * the same words as its placeholder.
 */
const PICKER_TEXTS = {
  unitCode: { title: "Unidad de uso", subtitle: "En qué se mide este artículo dentro de la cocina." },
  purchaseUnitCode: {
    title: "Unidad de compra",
    subtitle: "Cómo te lo vende el proveedor, si no es igual a como lo usas.",
    noneLabel: "Igual que la de uso",
  },
};

interface ItemFormSheetViewProps extends ArticleChoices {
  /** The article being edited; absent for a new one. */
  item?: AdminInventoryItem;
  initial: AdminInventoryItemForm;
  unitsError: string | null;
  /** Gets a valid form. Its failure is shown in the sheet. */
  onSave(form: AdminInventoryItemForm): Promise<unknown>;
  onClose(): unknown;
}

export function ItemFormSheetView({
  item,
  initial,
  branches,
  units,
  unitsError,
  onSave,
  onClose,
}: ItemFormSheetViewProps) {
  const form = useForm(initial);
  // Null while no picker is open; otherwise the field that will receive the chosen code.
  const [picking, setPicking] = useState<UnitField | null>(null);
  const { unitCode } = form.values;
  // Compares the saved unit, null for a new article, with the one now in the form. As the notice
  // below says, a failed catalogue still lets an edit be saved if its unit stays the same.
  const canSave = canSaveInventoryItemWithUnitCatalog(unitsError, item?.unit_code ?? null, unitCode);
  const reloadFirst = `${unitsError} Recarga antes de guardar.`;

  // Checks canSave again although the button is disabled without it, so a submit that comes
  // another way ends in a message and not in a save.
  function submit(): void {
    if (canSave)
      void form.submit({ validate: item ? validateItemEdit : validateAdminInventoryItemForm, save: onSave });
    else form.setError(reloadFirst);
  }

  function pick(field: UnitField, code: string): void {
    form.set(field, code);
    setPicking(null);
  }

  // The purchase picker leaves out the current unit of use, because "Igual que la de uso" already
  // covers it: with "kg" in use, "kg" isn't offered. The modal sits beside the sheet, so closing
  // it leaves the form and its typed values as they are.
  return (
    <>
      <FormSheet
        title={item ? "Editar artículo" : "Nuevo artículo"}
        dismissable={false}
        maxWidth={560}
        cancelLabel="Cerrar"
        savingLabel="Guardando..."
        submitDisabled={!canSave}
        saving={form.saving}
        error={form.error}
        onSubmit={submit}
        onClose={onClose}
      >
        {unitsError && (
          <Notice tone="warning">
            {item ? `${unitsError} Puedes guardar si conservas la unidad ${item.unit_code}.` : reloadFirst}
          </Notice>
        )}
        <ArticleFields
          form={form}
          editing={item !== undefined}
          branches={branches}
          units={units}
          onPick={setPicking}
        />
      </FormSheet>
      {picking && (
        <UnitPickerModal
          {...PICKER_TEXTS[picking]}
          units={picking === "unitCode" ? units : units.filter(({ code }) => code !== unitCode)}
          selected={form.values[picking]}
          onSelect={(code) => pick(picking, code)}
          onClose={() => setPicking(null)}
        />
      )}
    </>
  );
}
