import * as read from "#src/lib/readers.ts";
import { type AdminApiRequest, requestAdminApi } from "./adminApi.ts";

/** How most back-office clients word a reply that they cannot trust. */
export const ADMIN_REPLY_MESSAGES: read.ReplyMessages = {
  invalid: "El backend devolvio una respuesta invalida.",
  invalidField: (key) => `Respuesta invalida: ${key}.`,
};

/** The paging block of a list reply. */
export const adminPageMeta = read.record({
  page: read.number,
  pageSize: read.number,
  total: read.number,
  totalPages: read.number,
  hasNextPage: read.boolean,
  hasPreviousPage: read.boolean,
});

export type AdminPageMeta = read.Result<typeof adminPageMeta>;

/** Sends a back-office request and reads its reply; a reply that fails the reader is discarded whole. */
export async function readAdminApi<T>(
  reader: read.Reader<T>,
  request: AdminApiRequest,
  messages: read.ReplyMessages | string = ADMIN_REPLY_MESSAGES,
): Promise<T> {
  return read.reply(reader, await requestAdminApi(request), messages);
}
