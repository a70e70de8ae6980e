/*
 * Puts the product view together: filters, selection bar, one row per product and a button for
 * further pages. The menu object holds the data and the state, and this code joins them by product
 * id to give each row its cost, its tick and its busy flag. A row's action comes back through a
 * single handler, which looks the action up in PRODUCT_ACTIONS.
 */
import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import { NextPageButton } from "#src/identity/screens/admin/NextPageButton.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { listAdminCatalog } from "../../api/catalogListing.ts";
import { catalogListParams } from "../../rules/catalogFilter.ts";
import type { AdminCatalogProduct } from "../../rules/catalogRecords.ts";
import type { MenuAdmin } from "../useMenuAdmin.ts";
import { ProductFilters } from "./ProductFilters.tsx";
import { ProductRow } from "./ProductRow.tsx";
import { PRODUCT_ACTIONS, type ProductAction } from "./productActions.ts";
import { SelectionBar } from "./SelectionBar.tsx";

export function ProductList({ menu }: { menu: MenuAdmin }) {
  const { admin, products, selection, costs } = menu;
  // Rows are memoised, so a handler with a new identity on each render would make them all redraw.
  const act = useStableCallback((action: ProductAction, product: AdminCatalogProduct) =>
    PRODUCT_ACTIONS[action](menu, product),
  );
  return (
    <>
      <ProductFilters menu={menu} />
      {products.length === 0 && <EmptyCard message="No hay productos para el filtro actual." />}
      {products.length > 0 && <SelectionBar menu={menu} />}
      {products.length > 0 && (
        <ListCard>
          {products.map((product) => (
            <ProductRow
              key={product.id}
              product={product}
              place={placeOf(product, menu)}
              cost={costs.get(product.id)}
              selected={selection.ids.includes(product.id)}
              busy={admin.isBusy(product.id)}
              onAction={act}
            />
          ))}
        </ListCard>
      )}
      {menu.catalog.data?.products.meta.hasNextPage && <MoreProductsButton menu={menu} />}
    </>
  );
}

/**
 * Prefers the names in the menu's lists and falls back to the product's own data: the bare branch
 * id, or its categoryName. A product in branch "Centro" and category "Tacos" reads "Centro ·
 * Tacos".
 */
function placeOf({ branchId, categoryId, categoryName }: AdminCatalogProduct, menu: MenuAdmin): string {
  const category = menu.categories.find(({ id }) => id === categoryId);
  return `${branchNameOf(menu.admin.branches, branchId) ?? branchId} · ${category?.name ?? categoryName}`;
}

function MoreProductsButton({ menu }: { menu: MenuAdmin }) {
  async function fetchPage(page: number) {
    // The filter is the one in force, so that further pages continue the same list. The page comes
    // after the spread and therefore wins over any page among those params.
    const params = { ...catalogListParams("products", menu.filter), page };
    return (await listAdminCatalog({ params, ...menu.admin.api })).products;
  }
  return (
    <NextPageButton
      load={menu.catalog}
      list="products"
      fetchPage={fetchPage}
      label="Cargar mas"
      failureTitle="No se pudo cargar mas productos"
    />
  );
}
