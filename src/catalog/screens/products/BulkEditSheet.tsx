/*
 * Applies one change of category, price or tax rate to the products that are selected. The sheet
 * starts from an empty change form, and saving turns the form and the selected ids into a single
 * bulk request. Once that succeeds, the selection is emptied and the menu is told that the sheet
 * was saved.
 */
import { Notice } from "#src/ui/display/Notice.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { Field } from "#src/ui/fields/Field.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import { AmountField, TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { bulkUpdateAdminCatalogProducts } from "../../api/productsClient.ts";
import { categoriesForSelection } from "../../rules/branchLists.ts";
import {
  type BulkChangeForm,
  bulkChangeFormToInput,
  EMPTY_BULK_CHANGE_FORM,
} from "../../rules/forms/priceForms.ts";
import type { MenuAdmin } from "../useMenuAdmin.ts";

/**
 * Serves both as the name of the chip that stands before the categories and as the placeholder of
 * the two text fields.
 */
const NO_CHANGE = "Sin cambio";

export function BulkEditSheet({ menu }: { menu: MenuAdmin }) {
  const { selection } = menu;
  const form = useForm(EMPTY_BULK_CHANGE_FORM, { changeClearsAll: true });
  // An empty result leaves just the no-change chip, with a note asking for products of a single
  // branch.
  const categories = categoriesForSelection(selection.ids, menu.products, menu.categories);

  async function save(values: BulkChangeForm): Promise<void> {
    // The ids are read here, before the selection is cleared below.
    const change = bulkChangeFormToInput(values, selection.ids);
    const { updatedCount } = await bulkUpdateAdminCatalogProducts(change, menu.admin.api);
    // Reached only after the update succeeds, so a failed one leaves the products selected for
    // another try. The message then counts what the server says it updated, not what was ticked.
    selection.clear();
    menu.sheetSaved(`${updatedCount} productos actualizados en lote.`);
  }

  return (
    <FormSheet
      title="Editar en lote"
      subtitle="Solo se aplican los campos que captures."
      submitLabel="Aplicar"
      dismissable={false}
      saving={form.saving}
      onSubmit={() => form.submit({ save })}
      onClose={menu.closeSheet}
    >
      <Field label="Categoría">
        {categories.length === 0 && (
          <Muted>Para cambiar la categoría, selecciona productos de una sola sucursal.</Muted>
        )}
        <ChoiceChips
          options={optionsFromNamed([{ id: "", name: NO_CHANGE }, ...categories])}
          {...form.choice("categoryId")}
        />
      </Field>
      <Row equal align="start">
        <AmountField label="Precio" placeholder={NO_CHANGE} {...form.text("price")} />
        <TextField label="Tasa IVA %" inputMode="decimal" placeholder={NO_CHANGE} {...form.text("taxRate")} />
      </Row>
      <Notice tone="danger">{form.error}</Notice>
    </FormSheet>
  );
}
