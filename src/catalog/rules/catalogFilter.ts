import type { AdminCatalogListParams, CatalogStatusFilter } from "./catalogRecords.ts";

const PAGE_SIZE = 50;

export type MenuView = "hub" | "categories" | "products";

/** One filter serves every view. An empty id chooses none. */
export interface CatalogFilter {
  branchId: string;
  categoryId: string;
  status: CatalogStatusFilter;
  search: string;
}

export const INITIAL_CATALOG_FILTER: CatalogFilter = {
  branchId: "",
  categoryId: "",
  status: "active",
  search: "",
};

export const CATALOG_STATUS_LABELS: Readonly<Record<CatalogStatusFilter, string>> = {
  active: "Activos",
  inactive: "Inactivos",
  all: "Todos",
};

/** Only the product view is about one branch, and only it needs the menu's own order. */
export function catalogListParams(
  view: MenuView,
  { branchId, ...shared }: CatalogFilter,
): AdminCatalogListParams {
  const params = { ...shared, pageSize: PAGE_SIZE };
  return view === "products"
    ? { ...params, branchId, sort: "sortOrder:asc" }
    : { ...params, sort: "updatedAt" };
}

/** The product view always stands on a branch that exists: the one chosen before, else the employee's. */
export function filterForProductView(
  filter: CatalogFilter,
  branches: readonly { id: string }[],
  sessionBranchId: string | null | undefined,
): CatalogFilter {
  if (branches.some(({ id }) => id === filter.branchId)) return filter;
  const branch = branches.find(({ id }) => id === sessionBranchId) ?? branches[0];
  return { ...filter, branchId: branch?.id ?? "", categoryId: "" };
}
