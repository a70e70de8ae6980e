/*
 * Sends the admin requests for products themselves: reading one in detail, creating, editing,
 * copying, deleting, reordering and changing many at once. Paths for one product come from
 * productPath, and those for the collection from catalogPath. Replies that hold a product pass
 * through the product reader, the detail request has a fuller one, and the bulk change reads back
 * just a count.
 */
import * as read from "#src/lib/readers.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { readAdminApi } from "#src/store/api/adminReplies.ts";
import type { AdminCatalogProductInput } from "../rules/forms/productForm.ts";
import { product, productDetail } from "./catalogReaders.ts";
import { catalogPath, productPath, requestDeletion, requestReorder } from "./catalogRequests.ts";

/**
 * One set of values goes to all the listed products, so products that need different prices take
 * separate calls. The tax rate is in basis points: 16% is 1600.
 */
interface BulkChange {
  productIds: string[];
  categoryId?: string;
  priceCents?: number;
  taxRateBps?: number;
  active?: boolean;
}

export function getAdminCatalogProductDetail(productId: string, options: AdminApiOptions) {
  return readAdminApi(productDetail, { ...options, path: productPath(productId) });
}

export function createAdminCatalogProduct(body: AdminCatalogProductInput, options: AdminApiOptions) {
  return readAdminApi(product, {
    ...options,
    method: "POST",
    path: catalogPath("productos"),
    body,
    lookFirst: "los productos",
  });
}

export function updateAdminCatalogProduct(
  productId: string,
  body: AdminCatalogProductInput,
  options: AdminApiOptions,
) {
  return readAdminApi(product, { ...options, method: "PATCH", path: productPath(productId), body });
}

export function updateAdminCatalogProductAvailability(
  productId: string,
  active: boolean,
  options: AdminApiOptions,
) {
  // Availability has its own path and a body with the flag alone, so switching a product on or off
  // does not need the full product form.
  const path = productPath(productId, "disponibilidad");
  return readAdminApi(product, { ...options, method: "PATCH", path, body: { active } });
}

export function duplicateAdminCatalogProduct(
  productId: string,
  body: { name: string },
  options: AdminApiOptions,
) {
  // The copy is made from the id in the path; the body gives only its name.
  return readAdminApi(product, {
    ...options,
    method: "POST",
    path: productPath(productId, "duplicar"),
    body,
    lookFirst: "los productos",
  });
}

export function deleteAdminCatalogProduct(productId: string, options: AdminApiOptions) {
  return requestDeletion(productPath(productId), options);
}

/** `productIds` may be only some of the branch's products. */
export function reorderAdminCatalogProducts(
  body: { branchId: string; productIds: string[] },
  options: AdminApiOptions,
) {
  return requestReorder(catalogPath("productos", "reordenar"), body, options);
}

export function bulkUpdateAdminCatalogProducts(body: BulkChange, options: AdminApiOptions) {
  const path = catalogPath("productos", "bulk");
  // The reply is a count and not the products, so a caller that shows them has to load them again.
  return readAdminApi(read.record({ updatedCount: read.number }), {
    ...options,
    method: "PATCH",
    path,
    body,
  });
}
