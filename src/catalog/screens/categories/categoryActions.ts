/*
 * Carries out the moves and deletions started from the category cards. Each sends its request and
 * then tells the catalog with a notice, and failures end in an alert.
 */
import { requestErrorText } from "#src/store/api/errors.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { deleteAdminCatalogCategory, reorderAdminCatalogCategories } from "../../api/categoriesClient.ts";
import { type MoveStep, orderAfterMove } from "../../rules/branchLists.ts";
import type { AdminCatalogCategory } from "../../rules/catalogRecords.ts";
import { getMenuCategoryDeleteBlockReason } from "../../rules/forms/categoryForm.ts";
import type { MenuAdmin } from "../useMenuAdmin.ts";

export async function moveCategory(
  menu: MenuAdmin,
  category: AdminCatalogCategory,
  step: MoveStep,
): Promise<void> {
  // Without a new order there is nothing to send, and the press has no effect.
  const categoryIds = orderAfterMove(menu.categories, category, step);
  if (!categoryIds) return;
  try {
    // The request carries the whole list of ids in its new order, not just the moved one, together
    // with the branch of the moved category.
    await reorderAdminCatalogCategories({ branchId: category.branchId, categoryIds }, menu.admin.api);
    await menu.catalog.changed("Categorías reordenadas.");
  } catch (error) {
    await showAlert("No se pudo reordenar", requestErrorText(error));
  }
}

export function deleteCategory(
  { admin, catalog }: MenuAdmin,
  category: AdminCatalogCategory,
): Promise<unknown> {
  const { id, name } = category;
  // A category that may not be deleted gets its reason at once, before any confirmation is asked.
  const blockReason = getMenuCategoryDeleteBlockReason(category);
  if (blockReason) return showAlert("No se puede eliminar", blockReason);
  return admin.runRowAction({
    id,
    confirm: {
      title: "Eliminar categoría",
      message: `¿Eliminar "${name}" permanentemente?`,
      confirmLabel: "Eliminar",
    },
    failureTitle: "No se pudo eliminar",
    // The catalog is told after the deletion has succeeded; a rejection skips the notice.
    async run() {
      await deleteAdminCatalogCategory(id, admin.api);
      await catalog.changed(`Categoría ${name} eliminada.`);
    },
  });
}
