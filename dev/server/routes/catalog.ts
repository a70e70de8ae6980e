/*
 * Answers the admin's catalogue listing and its margin listing, and mounts the routers that handle
 * the rest of the catalogue. Both listings take their products from searchedProducts, which puts
 * them in sort order and applies the branch and search filters, and both shape them with
 * presentProduct. Whatever narrows a list further runs before pageOf, so that pages are cut from
 * the final selection.
 */
import { nowIso } from "#src/lib/dates.ts";
import { CATALOG, requireMenuAdmin } from "../catalog/catalogInput.ts";
import { presentCategory, presentProduct } from "../catalog/catalogReplies.ts";
import { categoryRoutes } from "../catalog/categoryRoutes.ts";
import { optionRoutes } from "../catalog/optionRoutes.ts";
import { productCost } from "../catalog/productCost.ts";
import { productExtrasRoutes } from "../catalog/productExtrasRoutes.ts";
import { productRoutes } from "../catalog/productRoutes.ts";
import { inSortOrder } from "../catalog/sortOrders.ts";
import { matchesFilter, matchesSearch, pageOf } from "../http/lists.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import type { Organization, Product } from "../organization/organization.ts";

/**
 * In basis points, where 10,000 is the whole price: 5000 means that half of the price is left
 * after cost.
 */
const LOW_MARGIN_BPS = 5000;

export const catalogRoutes = createRoutes();

/** Categories obey the branch alone: their view sends the products' filters, yet has to reorder them all. */
catalogRoutes.get(CATALOG, (c) => {
  const { organization } = requireMenuAdmin(c);
  // Walking the branches first groups the categories by branch, with the sort order applied inside
  // each group.
  const categories = organization.branches
    .filter(({ id }) => matchesFilter(c, "branchId", id))
    .flatMap(({ id }) => inSortOrder(organization.menuCategories.filter(({ branchId }) => branchId === id)))
    .map((category) => presentCategory(organization, category));
  // The status filter comes after presentProduct because it tests the active flag of the reply,
  // not a field of the stored product.
  const products = searchedProducts(c, organization)
    .filter(({ categoryId }) => matchesFilter(c, "categoryId", categoryId))
    .map((product) => presentProduct(organization, product))
    .filter(({ active }) => matchesFilter(c, "status", active ? "active" : "inactive"));
  // Sorting in place is harmless here, since the filters above have already built a new array.
  // Without this parameter the catalogue's own order stands.
  if (c.req.query("sort") === "updatedAt") products.sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  return c.json({ categories, products: pageOf(c, products) });
});

/** A product without recipe or ingredients has no costing. Cost changes are not tracked. */
catalogRoutes.get("/v1/admin/costeo/menu", (c) => {
  const { organization } = requireMenuAdmin(c);
  const costs = searchedProducts(c, organization).map((product) => presentCost(organization, product));
  const { items, meta } = pageOf(
    c,
    costs.filter(({ lineCount }) => lineCount > 0),
  );
  return c.json({ items, page: meta.page, pageSize: meta.pageSize, total: meta.total });
});

for (const routes of [categoryRoutes, productRoutes, optionRoutes, productExtrasRoutes])
  catalogRoutes.route("/", routes);

function searchedProducts(c: RouteContext, organization: Organization): Product[] {
  return inSortOrder(organization.menuItems).filter(
    ({ branchId, name, publicName }) =>
      matchesFilter(c, "branchId", branchId) && matchesSearch(c, name, publicName),
  );
}

function presentCost(organization: Organization, product: Product) {
  const { id, branchId, name, categoryName, priceCents } = presentProduct(organization, product);
  const cost = productCost(organization, id);
  const marginCents = priceCents - cost.unitCost;
  // A price of 12000 with a unit cost of 4500 leaves 7500, which is 6250 basis points. A price of
  // zero gives null instead of a division by zero, and null is not counted as below the threshold.
  const marginBps = priceCents > 0 ? Math.round((marginCents / priceCents) * 10_000) : null;
  return {
    ...{ menuItemId: id, branchId, name, categoryName, priceCents, marginCents, marginBps },
    ...cost,
    belowMarginThreshold: marginBps !== null && marginBps < LOW_MARGIN_BPS,
    costChanged: false,
    costChangedAt: null,
    computedAt: nowIso(),
  };
}
