/*
 * Creates, changes, deletes and reorders menu categories. Creating and updating give back the
 * category as the server replied, checked by its reader, while deleting gives nothing and
 * reordering a bare acknowledgement.
 */
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { readAdminApi } from "#src/store/api/adminReplies.ts";
import { category } from "./catalogReaders.ts";
import { catalogPath, requestDeletion, requestReorder } from "./catalogRequests.ts";

export function createAdminCatalogCategory(
  body: { branchId: string; name: string; sortOrder: number },
  options: AdminApiOptions,
) {
  return readAdminApi(category, {
    ...options,
    method: "POST",
    path: catalogPath("categorias"),
    body,
    lookFirst: "las categorías",
  });
}

/**
 * Name and state travel together, so pausing a category means sending its current name too.
 */
export function updateAdminCatalogCategory(
  categoryId: string,
  body: { name: string; active: boolean },
  options: AdminApiOptions,
) {
  const path = catalogPath("categorias", categoryId);
  return readAdminApi(category, { ...options, method: "PATCH", path, body });
}

/**
 * Rejects with status 409 while the category still has products.
 */
export function deleteAdminCatalogCategory(categoryId: string, options: AdminApiOptions) {
  return requestDeletion(catalogPath("categorias", categoryId), options);
}

/** `categoryIds` holds every category of the branch. */
export function reorderAdminCatalogCategories(
  body: { branchId: string; categoryIds: string[] },
  options: AdminApiOptions,
) {
  return requestReorder(catalogPath("categorias", "reordenar"), body, options);
}
