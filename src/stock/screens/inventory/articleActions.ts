/*
 * Creates, edits, archives, restores and deletes articles on the server. saveArticle serves the
 * form sheet and leaves closing and reloading to its caller. The two row actions instead go
 * through admin.runRowAction with the question to confirm, and reload the lists themselves through
 * load.changed.
 */
import { mergeEdit } from "#src/lib/mergeEdit.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import {
  archiveAdminInventoryItem,
  createAdminInventoryItem,
  deleteAdminInventoryItem,
  getAdminInventoryItem,
  updateAdminInventoryItem,
} from "../../api/adminInventoryClient.ts";
import type { AdminInventoryItem } from "../../rules/inventory/adminInventoryRecords.ts";
import {
  type AdminInventoryItemForm,
  itemFormToChanges,
  itemFormToInput,
  itemToForm,
} from "../../rules/inventory/articleForm.ts";
import type { Inventory } from "./useInventory.ts";

/** Answers the notice to show. */
export async function saveArticle(
  { admin }: Inventory,
  item: AdminInventoryItem | undefined,
  form: AdminInventoryItemForm,
): Promise<string> {
  // Awaited, so a refused save rejects before a notice is built.
  if (item) await updateArticle(item, form, admin.api);
  else await createAdminInventoryItem(itemFormToInput(form), admin.api);
  return `Artículo "${form.name.trim()}" ${item ? "actualizado" : "creado"}.`;
}

async function updateArticle(item: AdminInventoryItem, form: AdminInventoryItemForm, api: AdminApiOptions) {
  // The item dates from when the list was loaded, so the record is read again right before saving.
  // mergeEdit then gets the form as opened, as typed and as the server has it now; if somebody
  // renamed the article meanwhile, only the last one shows it. Both records pass through
  // itemToForm so that like is compared with like.
  const current = await getAdminInventoryItem(item.id, api);
  const edited = mergeEdit(itemToForm(item), form, itemToForm(current));
  await updateAdminInventoryItem(item.id, itemFormToChanges(edited), api);
}

/**
 * The row's active flag picks the wording and the call alike: an active article is archived, an
 * inactive one is updated with active set to true.
 */
export function toggleArticle({ admin, load }: Inventory, { id, name, active }: AdminInventoryItem) {
  const verb = active ? "Desactivar" : "Restaurar";
  return admin.runRowAction({
    id,
    confirm: {
      title: `${verb} artículo`,
      message: `Quieres ${verb.toLowerCase()} "${name}"?`,
      cancelLabel: "Volver",
      confirmLabel: verb,
      destructive: false,
    },
    failureTitle: "No se pudo actualizar",
    async run() {
      if (active) await archiveAdminInventoryItem(id, admin.api);
      else await updateAdminInventoryItem(id, { active: true }, admin.api);
      // Awaited, so that run lasts until the reload is done. A failed call above leaves run before
      // this notice.
      await load.changed(`Artículo "${name}" ${active ? "desactivado" : "restaurado"}.`);
    },
  });
}

/**
 * The question warns that an article in use may be refused. In that case the rejection leaves run
 * before the notice and the reload.
 */
export function removeArticle({ admin, load }: Inventory, { id, name }: AdminInventoryItem) {
  return admin.runRowAction({
    id,
    confirm: {
      title: "Eliminar artículo",
      message: `Eliminar "${name}"? Si tiene recetas, movimientos o compras, el sistema puede rechazarlo.`,
      cancelLabel: "Volver",
      confirmLabel: "Eliminar",
    },
    failureTitle: "No se pudo eliminar",
    async run() {
      await deleteAdminInventoryItem(id, admin.api);
      await load.changed(`Artículo "${name}" eliminado.`);
    },
  });
}
