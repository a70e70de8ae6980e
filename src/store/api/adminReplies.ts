import * as read from "#src/lib/readers.ts";
import { type AdminApiRequest, requestAdminApi } from "./adminApi.ts";

/** How most back-office clients word a reply that they cannot trust. */
export const ADMIN_REPLY_MESSAGES: read.ReplyMessages = {
  invalid: "El backend devolvio una respuesta invalida.",
  invalidField: (key) => `Respuesta invalida: ${key}.`,
};

/** The wording of the clients that name the faulty field inside the sentence. */
export const FIELD_NAMING_REPLY_MESSAGES: read.ReplyMessages = {
  ...ADMIN_REPLY_MESSAGES,
  invalidField: (key) => `El backend devolvio ${key} invalido.`,
};

/** The paging block of a list reply. */
const adminPageMeta = read.record({
  page: read.number,
  pageSize: read.number,
  total: read.number,
  totalPages: read.number,
  hasNextPage: read.boolean,
  hasPreviousPage: read.boolean,
});

type AdminPageMeta = read.Result<typeof adminPageMeta>;

/** One page of a list, or the pages loaded so far. Pages count from 1. */
export interface AdminPage<Item> {
  items: Item[];
  meta: AdminPageMeta;
}

export function adminPage<Item>(item: read.Reader<Item>): read.Reader<AdminPage<Item>> {
  return read.record({ items: read.list(item), meta: adminPageMeta });
}

/** What slid onto the next page, as something new came in before it, is kept once: a row drawn twice would never go. */
export function appendAdminPage<Page extends { items: { id: string }[] }>(loaded: Page, next: Page): Page {
  const added = next.items.filter((item) => !loaded.items.some(({ id }) => id === item.id));
  return { ...next, items: [...loaded.items, ...added] };
}

/** One record of a list, where the server has no call for it alone. */
export function requireListed<Item extends { id: string }>(items: readonly Item[], id: string): Item {
  const item = items.find((candidate) => candidate.id === id);
  if (!item) throw new Error("Ya no existe. Actualiza la lista.");
  return item;
}

/** Sends a back-office request and reads its reply; a reply that fails the reader is discarded whole. */
export async function readAdminApi<T>(
  reader: read.Reader<T>,
  request: AdminApiRequest,
  messages: read.ReplyMessages | string = ADMIN_REPLY_MESSAGES,
): Promise<T> {
  return read.reply(reader, await requestAdminApi(request), messages);
}
