/*
 * Sets, uploads and removes a product's image. Each call resolves to the media record in the
 * server's reply, so the caller can show the result without a further read.
 */
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { readAdminApi } from "#src/store/api/adminReplies.ts";
import { media } from "./catalogReaders.ts";
import { productPath } from "./catalogRequests.ts";

/** Points the product at an image that is hosted elsewhere. */
export function updateAdminCatalogProductMedia(
  productId: string,
  body: { imageUrl: string; altText: string },
  options: AdminApiOptions,
) {
  return readAdminApi(media, { ...options, method: "PUT", path: productPath(productId, "media"), body });
}

/** The form has the parts `file` and `altText`. */
export function uploadAdminCatalogProductImage(productId: string, body: FormData, options: AdminApiOptions) {
  return readAdminApi(media, { ...options, method: "POST", path: productPath(productId, "imagen"), body });
}

/**
 * Unlike `requestDeletion`, this reads the reply, so a deletion answered without a media record
 * rejects.
 */
export function removeAdminCatalogProductImage(productId: string, options: AdminApiOptions) {
  return readAdminApi(media, { ...options, method: "DELETE", path: productPath(productId, "imagen") });
}
