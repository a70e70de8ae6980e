/*
 * Keeps the chosen category and the search text, and derives from them and the catalog the tabs
 * and products to show.
 */
import { useMemo, useState } from "react";
import { ALL_CATEGORIES, filterMenuItems } from "../../../rules/menu/menuFilter.ts";
import type { PosMenuCatalog } from "../../../rules/menu/posMenuCatalog.ts";

export type MenuFilter = ReturnType<typeof useMenuFilter>;

export function useMenuFilter(catalog: PosMenuCatalog | null) {
  const [categoryId, setCategoryId] = useState(ALL_CATEGORIES);
  const [search, setSearch] = useState("");
  // The memo returns the same object until the catalog or a choice changes; MenuFilterBar's own
  // memo depends on that.
  return useMemo(() => {
    // A null catalog counts as an empty one, so isMenuEmpty is also true before there is a
    // catalog.
    const { items = [], categories = [] } = catalog ?? {};
    return {
      categories: [{ id: ALL_CATEGORIES, name: "Todo", count: items.length }, ...categories],
      items: filterMenuItems(items, categoryId, search),
      isMenuEmpty: items.length === 0,
      categoryId,
      setCategoryId,
      search,
      setSearch,
    };
  }, [catalog, categoryId, search]);
}
