/*
 * Builds the requests for suppliers, their purchases and the lists a purchase form picks from, and
 * hands each to readAdminApi with the reader that checks the reply. The caller's options are
 * spread first, so the path, method and body set here win over anything of the same name in them.
 * Single-page lists go through listPath, while the two purchase lists ask for page after page
 * through gatherPages.
 */
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { type AdminPage, adminPage, readAdminApi } from "#src/store/api/adminReplies.ts";
import { gatherPages } from "#src/store/api/gatherPages.ts";
import { recordPath } from "#src/store/api/http.ts";
import { withListQuery } from "#src/store/api/listQuery.ts";
import type { AdminInventoryItem } from "../rules/inventory/adminInventoryRecords.ts";
import type {
  AdminSupplierInput,
  AdminSupplierPurchaseInput,
  AdminSupplierStatus,
} from "../rules/suppliers/adminSupplierRecords.ts";
import { article } from "./inventoryReaders.ts";
import { type ListRequest, listPath } from "./stockRequests.ts";
import { purchase, supplier, supplierDetail } from "./supplierReaders.ts";

const SUPPLIERS = "/v1/admin/proveedores";
const PURCHASES = `${SUPPLIERS}/compras`;
/**
 * The page number is added per request, so a list of 250 records takes three requests of up to
 * 100.
 */
const ALL_ACTIVE = { status: "active", pageSize: 100 };

export function listAdminSuppliers({ params, ...options }: ListRequest = {}) {
  return readAdminApi(adminPage(supplier), { ...options, path: listPath(SUPPLIERS, params) });
}

export function getAdminSupplierDetail(id: string, options?: AdminApiOptions) {
  return readAdminApi(supplierDetail, { ...options, path: recordPath(SUPPLIERS, id) });
}

export function createAdminSupplier(body: AdminSupplierInput, options?: AdminApiOptions) {
  return readAdminApi(supplier, {
    ...options,
    path: SUPPLIERS,
    method: "POST",
    body,
    lookFirst: "los proveedores",
  });
}

export function updateAdminSupplier(
  id: string,
  body: Partial<AdminSupplierInput>,
  options?: AdminApiOptions,
) {
  return readAdminApi(supplier, { ...options, path: recordPath(SUPPLIERS, id), method: "PATCH", body });
}

/**
 * Sends a PATCH that holds nothing but the status, so the supplier's other fields don't travel and
 * can't be overwritten with old values.
 */
export function setAdminSupplierStatus(id: string, status: AdminSupplierStatus, options?: AdminApiOptions) {
  return updateAdminSupplier(id, { status }, options);
}

export function receiveAdminSupplierPurchase(body: AdminSupplierPurchaseInput, options?: AdminApiOptions) {
  return readAdminApi(purchase, {
    ...options,
    path: PURCHASES,
    method: "POST",
    body,
    lookFirst: "las compras del proveedor",
  });
}

/**
 * The id goes in the path and no body is sent. Cancelling the same purchase twice takes its stock
 * back once.
 */
export function cancelAdminSupplierPurchase(id: string, options?: AdminApiOptions) {
  return readAdminApi(purchase, {
    ...options,
    path: recordPath(PURCHASES, id, "cancelar"),
    method: "POST",
  });
}

/** Every active article. */
export function listAdminSupplierPurchaseIngredients(
  options?: AdminApiOptions,
): Promise<AdminPage<AdminInventoryItem>> {
  // The word "compras" ends up in the error shown when the server keeps answering the same page.
  return gatherPages("compras", (page) => {
    const path = withListQuery("/v1/admin/inventario", { ...ALL_ACTIVE, page });
    return readAdminApi(adminPage(article), { ...options, path });
  });
}

/** Every active supplier. */
export function listAdminSupplierPurchaseSuppliers(options?: AdminApiOptions) {
  return gatherPages("compras", (page) =>
    listAdminSuppliers({ ...options, params: { ...ALL_ACTIVE, page } }),
  );
}
