import type { AdminPage } from "./adminReplies.ts";

const MAX_PAGE_REQUESTS = 100;

/**
 * The whole of a list, for a choice that must offer everything. `subject` names it in the error of a server
 * that repeats one page. An item that slides onto the next page while the list is being read is kept once.
 */
export async function gatherPages<Item extends { id: string }>(
  subject: string,
  fetchPage: (page: number) => Promise<AdminPage<Item>>,
): Promise<AdminPage<Item>> {
  const gathered = new Map<string, Item>();
  // Zero is never sent: the first request leaves the page to the server.
  let requested = 0;
  for (let requests = 1; ; requests += 1) {
    const { items, meta } = await fetchPage(requested);
    for (const item of items) if (!gathered.has(item.id)) gathered.set(item.id, item);
    if (!meta.hasNextPage || requests === MAX_PAGE_REQUESTS) return { items: [...gathered.values()], meta };
    if (meta.page + 1 <= requested) throw new Error(`El backend no avanzo la paginacion de ${subject}.`);
    requested = meta.page + 1;
  }
}
