/*
 * Gives the catalogue clients their paths and the two kinds of request they share, deletions and
 * reorders. Both take a finished path, which the callers build from segments so that ids are
 * escaped.
 */
import * as read from "#src/lib/readers.ts";
import { type AdminApiOptions, requestAdminApi } from "#src/store/api/adminApi.ts";
import { ADMIN_REPLY_MESSAGES, readAdminApi } from "#src/store/api/adminReplies.ts";
import { recordPath } from "#src/store/api/http.ts";

const acknowledgement = read.record({ ok: read.oneOf([true]) });

export function catalogPath(...segments: string[]): string {
  return recordPath("/v1/admin/catalogo", ...segments);
}

export function productPath(productId: string, ...segments: string[]): string {
  return catalogPath("productos", productId, ...segments);
}

/**
 * The reply's body is dropped; failure shows only as a rejection.
 */
export async function requestDeletion(path: string, options: AdminApiOptions): Promise<void> {
  await requestAdminApi({ ...options, method: "DELETE", path });
}

/**
 * Anything but `ok: true` rejects, even when the status was a success.
 */
export function requestReorder(path: string, body: unknown, options: AdminApiOptions): Promise<{ ok: true }> {
  return readAdminApi(
    acknowledgement,
    { ...options, method: "POST", path, body },
    ADMIN_REPLY_MESSAGES.invalid,
  );
}
