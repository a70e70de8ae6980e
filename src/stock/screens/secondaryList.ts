import { requestErrorText } from "#src/store/api/errors.ts";

export interface SecondaryList<Item> {
  items: Item[];
  error: string | null;
}

/** A list that the screen can do without: its failure leaves it empty, with a sentence to show. */
export function secondaryList<Item>(
  request: Promise<Item[] | { items: Item[] }>,
  failure: string,
): Promise<SecondaryList<Item>> {
  return request.then(
    (reply) => ({ items: Array.isArray(reply) ? reply : reply.items, error: null }),
    (error) => ({ items: [], error: `${failure}: ${requestErrorText(error)}` }),
  );
}
