/*
 * Talks to the admin API about stock articles, their movements, units and shortages. Reads and
 * writes go through shared readers, and the two functions that need more than one page or a single
 * article are built on the plain article list. Stock has its own path: an article's data is
 * changed by an update, its quantity by recording a movement. Functions that return a record take
 * it from the server's reply, not from what was sent.
 */
import * as read from "#src/lib/readers.ts";
import { type AdminApiOptions, requestAdminApi } from "#src/store/api/adminApi.ts";
import { adminPage, readAdminApi, requireListed } from "#src/store/api/adminReplies.ts";
import { gatherPages } from "#src/store/api/gatherPages.ts";
import { recordPath } from "#src/store/api/http.ts";
import type {
  AdminInventoryItem,
  AdminInventoryItemInput,
  AdminInventoryMovementInput,
  AdminInventoryMovementType,
} from "../rules/inventory/adminInventoryRecords.ts";
import { article, movement, stockHealth, unit } from "./inventoryReaders.ts";
import { type ListParams, type ListRequest, listPath } from "./stockRequests.ts";

const INVENTORY = "/v1/admin/inventario";
const MOVEMENTS = `${INVENTORY}/movimientos`;

/**
 * Drops the status of the other lists, since its key carries the movement type in the query.
 */
type MovementListParams = Omit<ListParams, "status"> & { movementType?: AdminInventoryMovementType | "all" };

export function listAdminInventory({ params, ...options }: ListRequest = {}) {
  return readAdminApi(adminPage(article), { ...options, path: listPath(INVENTORY, params) });
}

/** Every article of every branch, the inactive ones included. */
export async function listWholeAdminInventory(options?: AdminApiOptions): Promise<AdminInventoryItem[]> {
  // Takes 100 articles per page and names no status or branch, so neither narrows the result.
  const fetchPage = (page: number) => listAdminInventory({ params: { page, pageSize: 100 }, ...options });
  return (await gatherPages("articulos", fetchPage)).items;
}

/** An article as it is now. */
export async function getAdminInventoryItem(
  id: string,
  options?: AdminApiOptions,
): Promise<AdminInventoryItem> {
  // Asks the list for one id rather than a path of its own. The status "all" lets an archived
  // article be found too, and an id that isn't in the reply is left to requireListed.
  const params = { status: "all", pageSize: 100, ingredientId: id };
  return requireListed((await listAdminInventory({ params, ...options })).items, id);
}

export function listAdminInventoryMovements({ params, ...options }: ListRequest<MovementListParams> = {}) {
  // The server takes the movement type under the key of the other lists' status.
  const path = listPath(MOVEMENTS, { ...params, status: params?.movementType });
  return readAdminApi(adminPage(movement), { ...options, path });
}

/**
 * The reply wraps the units in an object, and the reader unwraps them so that callers get the
 * plain list.
 */
export function listAdminInventoryUnits(options?: AdminApiOptions) {
  return readAdminApi(read.member("units", read.list(unit)), {
    ...options,
    path: "/v1/admin/inventory/units",
  });
}

export function createAdminInventoryItem(body: AdminInventoryItemInput, options?: AdminApiOptions) {
  return readAdminApi(article, {
    ...options,
    path: INVENTORY,
    method: "POST",
    body,
    lookFirst: "los artículos",
  });
}

/** The stock is never sent: once an article exists, only movements change it. */
export function updateAdminInventoryItem(
  id: string,
  changes: Partial<AdminInventoryItemInput>,
  options?: AdminApiOptions,
) {
  // Taking the stock out here protects every caller, even one that passes a whole form. For
  // example, a new name with a stockQuantity of 5 sends only the name.
  const { stockQuantity: _stock, ...body } = changes;
  return readAdminApi(article, { ...options, path: recordPath(INVENTORY, id), method: "PATCH", body });
}

/**
 * Keeps the article and only marks it inactive, so a later update can make it active again.
 * Deleting sends a DELETE for the record instead.
 */
export function archiveAdminInventoryItem(id: string, options?: AdminApiOptions) {
  return updateAdminInventoryItem(id, { active: false }, options);
}

export async function deleteAdminInventoryItem(id: string, options?: AdminApiOptions): Promise<void> {
  await requestAdminApi({ ...options, path: recordPath(INVENTORY, id), method: "DELETE" });
}

/**
 * Answers with the movement and not with the article, so a caller that needs the new stock has to
 * read the article again.
 */
export function recordAdminInventoryMovement(body: AdminInventoryMovementInput, options?: AdminApiOptions) {
  return readAdminApi(movement, {
    ...options,
    path: MOVEMENTS,
    method: "POST",
    body,
    lookFirst: "los movimientos recientes",
  });
}

/**
 * Without a branch the query names none, which is how the manager screen calls it, as its panel
 * also covers several branches.
 */
export function getAdminStockHealth({ branchId, ...options }: AdminApiOptions & { branchId?: string } = {}) {
  return readAdminApi(stockHealth, { ...options, path: listPath(`${INVENTORY}/faltantes`, { branchId }) });
}
