/*
 * Holds the form behind the category sheet and decides whether saving creates or updates. The
 * decision rests on an id kept in state, not on the category passed in, because a creation that
 * succeeds halfway turns the sheet into an editor of the new category. `submit` validates first
 * and then calls `save`.
 */
import { useState } from "react";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { getAdminCategory } from "../../api/catalogListing.ts";
import { createAdminCatalogCategory, updateAdminCatalogCategory } from "../../api/categoriesClient.ts";
import type { AdminCatalogCategory } from "../../rules/catalogRecords.ts";
import {
  type CategoryForm,
  categoryFormToCreateInput,
  categoryFormToUpdateInput,
  categoryToForm,
  newCategoryForm,
  validateAdminCatalogCategoryForm,
} from "../../rules/forms/categoryForm.ts";
import type { MenuAdmin } from "../useMenuAdmin.ts";

export function useCategoryEditor(menu: MenuAdmin, category: AdminCatalogCategory | undefined) {
  const { api, branches } = menu.admin;
  // Undefined means that the next save creates. It starts with the given category's id, and
  // `takeOffSale` sets it after a half-finished creation.
  const [editedId, setEditedId] = useState(category?.id);
  const form = useForm(
    () => (category ? categoryToForm(category) : newCategoryForm({ filter: menu.productFilter, branches })),
    { changeClearsAll: true },
  );

  // The number of categories in the menu goes along with the values: with 4 listed, 4 is passed.
  // An inactive category takes a second request, and the sheet counts as saved once that has
  // succeeded too.
  async function create(values: CategoryForm): Promise<void> {
    const created = await createAdminCatalogCategory(
      categoryFormToCreateInput(values, menu.categories.length),
      api,
    );
    if (!values.active) await takeOffSale(created.id, values);
    menu.sheetSaved(`Categoría ${created.name} creada.`);
  }

  /** Categories are born on sale. Should this second step fail, the next save must not create a twin. */
  async function takeOffSale(categoryId: string, values: CategoryForm): Promise<void> {
    try {
      await updateAdminCatalogCategory(categoryId, categoryFormToUpdateInput(values), api);
    } catch (error) {
      // With the id kept, a retry takes the update path in `save`: the first press creates the
      // category and fails to hide it, the second updates that same one.
      setEditedId(categoryId);
      void menu.catalog.reload();
      // Thrown again so that `create` stops before `sheetSaved` and the form's submit learns of
      // the failure. The reload above is not waited for.
      throw error;
    }
  }

  async function save(values: CategoryForm): Promise<void> {
    if (editedId === undefined) return create(values);
    // Reads the category anew and applies the form to it, so the request is built on the server's
    // present values and not on those from when the sheet was opened.
    const current = categoryToForm(await getAdminCategory(editedId, api));
    const body = categoryFormToUpdateInput(form.appliedTo(current));
    const updated = await updateAdminCatalogCategory(editedId, body, api);
    menu.sheetSaved(`Categoría ${updated.name} actualizada.`);
  }

  return {
    form,
    editing: editedId !== undefined,
    submit: () => form.submit({ validate: validateAdminCatalogCategoryForm, save }),
  };
}
