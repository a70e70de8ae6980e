import { formValidation, isBlank } from "#src/lib/formValidation.ts";

export interface CategoryForm {
  branchId: string;
  name: string;
  active: boolean;
}

/** Where the menu screen stands when a new category or product is started. */
export interface NewRecordContext {
  /** The list's filter; a blank id means none is chosen. */
  filter: { branchId?: string | null; categoryId?: string | null };
  branches: readonly { id: string }[];
}

export function branchForNewRecord({ filter, branches }: NewRecordContext): string {
  return filter.branchId || (branches[0]?.id ?? "");
}

export function newCategoryForm(context: NewRecordContext): CategoryForm {
  return { branchId: branchForNewRecord(context), name: "", active: true };
}

export function categoryToForm({ branchId, name, active }: CategoryForm): CategoryForm {
  return { branchId, name, active };
}

export function validateAdminCatalogCategoryForm(form: CategoryForm) {
  return formValidation({
    branchId: isBlank(form.branchId) && "Selecciona una sucursal.",
    name: isBlank(form.name) && "Captura el nombre de la categoría.",
  });
}

/** A new category goes after all those that the screen lists. */
export function categoryFormToCreateInput(form: CategoryForm, listedCategoryCount: number) {
  return { branchId: form.branchId, name: form.name.trim(), sortOrder: listedCategoryCount + 1 };
}

export function categoryFormToUpdateInput(form: CategoryForm) {
  return { name: form.name.trim(), active: form.active };
}

export function getMenuCategoryDeleteBlockReason(category: { itemCount: number }): string | null {
  return category.itemCount > 0 ? "No se puede eliminar una categoría con productos." : null;
}
