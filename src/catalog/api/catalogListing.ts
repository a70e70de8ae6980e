import * as read from "#src/lib/readers.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { type AdminPage, adminPage, readAdminApi, requireListed } from "#src/store/api/adminReplies.ts";
import { gatherPages } from "#src/store/api/gatherPages.ts";
import { withListQuery } from "#src/store/api/listQuery.ts";
import type {
  AdminCatalogCategory,
  AdminCatalogListParams,
  AdminCatalogProduct,
} from "../rules/catalogRecords.ts";
import { category, product } from "./catalogReaders.ts";
import { catalogPath } from "./catalogRequests.ts";

/** Only the products are paged. */
export interface AdminCatalogList {
  categories: AdminCatalogCategory[];
  products: AdminPage<AdminCatalogProduct>;
}

const listing = read.record({ categories: read.list(category), products: adminPage(product) });

/** Every product of a branch, or of all branches, the paused ones included. */
export async function listWholeAdminMenu(
  branchId: string | undefined,
  options: AdminApiOptions,
): Promise<AdminCatalogProduct[]> {
  const params = { branchId, pageSize: 100, sort: "sortOrder:asc" };
  const fetchPage = async (page: number) =>
    (await listAdminCatalog({ params: { ...params, page }, ...options })).products;
  return (await gatherPages("productos", fetchPage)).items;
}

/** The categories of every branch, on sale or not; they are never paged, and the products stay behind. */
export async function listAdminCategories(options: AdminApiOptions): Promise<AdminCatalogCategory[]> {
  return (await listAdminCatalog({ params: { status: "all", pageSize: 1 }, ...options })).categories;
}

/** A category as it is now. */
export async function getAdminCategory(id: string, options: AdminApiOptions): Promise<AdminCatalogCategory> {
  return requireListed(await listAdminCategories(options), id);
}

export function listAdminCatalog({
  params = {},
  ...options
}: AdminApiOptions & { params?: AdminCatalogListParams } = {}): Promise<AdminCatalogList> {
  const { branchId, categoryId, status, search, page, pageSize, sort } = params;
  const query = { branchId, categoryId, status, search, page, pageSize, sort: sort?.trim() };
  return readAdminApi(listing, { ...options, path: withListQuery(catalogPath(), query) });
}
