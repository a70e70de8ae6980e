/*
 * Narrows a menu to the items that fit both the category and the search text; `ALL_CATEGORIES`
 * lifts only the first condition.
 */
import { matchesSearch } from "#src/lib/text.ts";

export const ALL_CATEGORIES = "all";

export function filterMenuItems<Item extends { name: string; categoryId: string }>(
  items: readonly Item[],
  categoryId: string,
  search = "",
): Item[] {
  return items.filter(
    (item) =>
      (categoryId === ALL_CATEGORIES || item.categoryId === categoryId) && matchesSearch(item.name, search),
  );
}
