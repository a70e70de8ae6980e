import * as read from "#src/lib/readers.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { type AdminPage, adminPage, readAdminApi } from "#src/store/api/adminReplies.ts";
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

export function listAdminCatalog({
  params = {},
  ...options
}: AdminApiOptions & { params?: AdminCatalogListParams } = {}): Promise<AdminCatalogList> {
  const { branchId, categoryId, status, search, page, pageSize, sort } = params;
  const query = { branchId, categoryId, status, search, page, pageSize, sort: sort?.trim() };
  return readAdminApi(listing, { ...options, path: withListQuery(catalogPath(), query) });
}
