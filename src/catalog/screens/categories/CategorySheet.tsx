/*
 * Lays out the sheet for creating or editing a category: branch, name and availability. The editor
 * hook owns the values, the errors and the saving, and this component binds them to the fields.
 * The branch can be chosen for a new category and is locked for an existing one.
 */
import { BranchSelector } from "#src/ui/fields/BranchSelector.tsx";
import { Field } from "#src/ui/fields/Field.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { YesNoField } from "#src/ui/fields/YesNoField.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import type { AdminCatalogCategory } from "../../rules/catalogRecords.ts";
import type { MenuAdmin } from "../useMenuAdmin.ts";
import { useCategoryEditor } from "./useCategoryEditor.ts";

export function CategorySheet({ menu, category }: { menu: MenuAdmin; category?: AdminCatalogCategory }) {
  // Go by `editing` here and not by the `category` prop. It can turn true while the sheet is open,
  // when a category was created but could not be taken off sale; title and branch field then
  // follow.
  const { form, editing, submit } = useCategoryEditor(menu, category);
  return (
    <FormSheet
      title={editing ? "Editar categoría" : "Nueva categoría"}
      dismissable={false}
      saving={form.saving}
      error={form.error}
      onSubmit={submit}
      onClose={menu.closeSheet}
    >
      <Field label="Sucursal" error={form.errors.branchId}>
        {/* A category never moves to another branch. */}
        <BranchSelector
          branches={menu.admin.branches}
          selectedBranchId={form.values.branchId}
          disabled={editing}
          onChange={(branchId) => form.set("branchId", branchId)}
        />
      </Field>
      <TextField label="Nombre" placeholder="Tacos" autoFocus {...form.text("name")} />
      <YesNoField label="Disponible" {...form.choice("active")} />
    </FormSheet>
  );
}
