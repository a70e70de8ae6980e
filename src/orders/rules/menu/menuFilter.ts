export const ALL_CATEGORIES = "all";

export function filterMenuItems<Item extends { name: string; categoryId: string }>(
  items: readonly Item[],
  categoryId: string,
  search = "",
): Item[] {
  const needle = search.trim().toLowerCase();
  return items.filter(
    (item) =>
      (categoryId === ALL_CATEGORIES || item.categoryId === categoryId) &&
      item.name.toLowerCase().includes(needle),
  );
}
