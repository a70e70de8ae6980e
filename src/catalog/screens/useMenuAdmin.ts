import { useState } from "react";
import { useAdminLoad } from "#src/identity/screens/admin/useAdminLoad.ts";
import { useAdminScreen } from "#src/identity/screens/admin/useAdminScreen.ts";
import { useBackGuard } from "#src/ui/navigation/screenHooks.ts";
import { type AdminCatalogList, listAdminCatalog } from "../api/catalogListing.ts";
import {
  type CatalogFilter,
  catalogListParams,
  filterForProductView,
  INITIAL_CATALOG_FILTER,
  type MenuView,
} from "../rules/catalogFilter.ts";
import type {
  AdminCatalogCategory,
  AdminCatalogProduct,
  AdminCatalogProductDetail,
} from "../rules/catalogRecords.ts";
import { canManageMenu } from "../rules/menuAccess.ts";
import { useMenuCosts } from "./products/useMenuCosts.ts";
import { useProductSelection } from "./products/useProductSelection.ts";

const GATE = { allows: canManageMenu, refusal: "Tu rol no permite administrar menu." };

export type EditedProduct = Pick<AdminCatalogProductDetail, "product" | "preview">;

type MenuSheet =
  | { kind: "category"; category?: AdminCatalogCategory }
  | { kind: "product"; edited?: EditedProduct }
  | { kind: "prices" | "advanced"; product: AdminCatalogProduct }
  | { kind: "bulk" };

interface LoadedCatalog extends AdminCatalogList {
  /** Stays the same list while further pages are appended to `products`. */
  firstPage: AdminCatalogProduct[];
  /** The view that asked. Its answer stays on screen until that of the next view arrives. */
  loadedFor: MenuView;
}

export type MenuAdmin = ReturnType<typeof useMenuAdmin>;

/** What the menu's views and sheets share: the filter, the catalog it selects and the open sheet. */
export function useMenuAdmin() {
  const admin = useAdminScreen({ gate: GATE });
  const [view, setView] = useState<MenuView>("hub");
  const [chosen, choose] = useState(INITIAL_CATALOG_FILTER);
  // Not settled on entering the view, when the branches may still be loading.
  const productFilter = filterForProductView(chosen, admin.branches, admin.session?.branchId);
  const filter = view === "products" ? productFilter : chosen;
  const [sheet, setSheet] = useState<MenuSheet | null>(null);

  async function loadFirstPage(): Promise<LoadedCatalog> {
    const list = await listAdminCatalog({ params: catalogListParams(view, filter), ...admin.api });
    return { ...list, firstPage: list.products.items, loadedFor: view };
  }

  const catalog = useAdminLoad(admin, loadFirstPage, { key: JSON.stringify([view, filter]) });
  const selection = useProductSelection(catalog.data?.firstPage);
  const { costs, reload: reloadCosts } = useMenuCosts(view === "products" ? filter.branchId : "");
  useBackGuard(view !== "hub", () => setView("hub"));

  function saved(notice?: string): void {
    void catalog.changed(notice);
    void reloadCosts();
  }

  return {
    admin,
    view,
    showView: (next: MenuView) => setView(next),
    filter,
    /** The product view's, whichever view is shown: new records start at its branch. */
    productFilter,
    changeFilter: (changes: Partial<CatalogFilter>) => choose({ ...filter, ...changes }),
    catalog,
    categories: catalog.data?.categories ?? [],
    products: catalog.data?.products.items ?? [],
    selection,
    costs,
    sheet,
    /** A sheet that had to wait for the server never replaces one opened meanwhile. */
    openSheet: (next: MenuSheet) => setSheet((open) => open ?? next),
    closeSheet: () => setSheet(null),
    /** What follows a save in a sheet that stays open. */
    saved,
    /** What follows a sheet's successful save. */
    sheetSaved(notice: string): void {
      setSheet(null);
      saved(notice);
    },
  };
}
