/*
 * Holds the state behind the inventory screen: the filters, the main load and what the user may
 * see and do. A change of filter alters the load key, which fetches articles, movements and the
 * three side lists anew. The answers are cut down to the reachable branches on the way out, so the
 * components draw them without checking branches again. Shortage figures load apart from this and
 * may arrive later.
 */
import { useState } from "react";
import { getDefaultBranchId, reachableBranches } from "#src/identity/rules/reachableBranches.ts";
import { NO_SESSION_FALLBACK_ROLE } from "#src/identity/rules/roleAccess.ts";
import { useAdminLoad } from "#src/identity/screens/admin/useAdminLoad.ts";
import { useAdminScreen } from "#src/identity/screens/admin/useAdminScreen.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import {
  getAdminStockHealth,
  listAdminInventory,
  listAdminInventoryMovements,
  listAdminInventoryUnits,
} from "../../api/adminInventoryClient.ts";
import {
  listAdminSupplierPurchaseIngredients,
  listAdminSupplierPurchaseSuppliers,
} from "../../api/adminSuppliersClient.ts";
import type {
  AdminInventoryItemStatus,
  AdminInventoryMovementType,
} from "../../rules/inventory/adminInventoryRecords.ts";
import { canAdjustInventory, canManageInventory } from "../../rules/inventory/adminInventoryRules.ts";
import { secondaryList } from "../secondaryList.ts";

/**
 * Kept outside the hook so that the same object is passed on every render.
 */
const GATE = { allows: canManageInventory, refusal: "Tu rol no permite administrar inventario." };

export interface InventoryFilters {
  status: AdminInventoryItemStatus;
  movementType: AdminInventoryMovementType | "all";
  search: string;
}

/**
 * Derived from the hook, so a field added to its result is available to the components without a
 * second declaration.
 */
export type Inventory = ReturnType<typeof useInventory>;

/** The server lists every branch, so the lists here hold only what is left for this user to see. */
export function useInventory() {
  const admin = useAdminScreen({ gate: GATE });
  const { api, workspace, session } = admin;
  const [filters, setFilters] = useState<InventoryFilters>({
    status: "active",
    movementType: "all",
    search: "",
  });
  const { status, movementType, search } = filters;

  // Both fetchers close over the current filters and take an optional page: fetchAll leaves it
  // out, and the lists use the same functions to fetch more, so the pages of a list share one
  // filter.
  const fetchArticles = (page?: number) =>
    listAdminInventory({ params: { status, search, page, pageSize: 50 }, ...api });
  const fetchMovements = (page?: number) =>
    listAdminInventoryMovements({ params: { movementType, search, page, pageSize: 25 }, ...api });

  // The requests run side by side. A rejection of the articles or the movements fails the whole
  // load, while the other three go through secondaryList, whose answer has an error text beside
  // its items; the screen can then stay up and disable just what depends on them.
  async function fetchAll() {
    const [articles, movements, suppliers, purchaseArticles, units] = await Promise.all([
      fetchArticles(),
      fetchMovements(),
      secondaryList(listAdminSupplierPurchaseSuppliers(api), "No se pudieron cargar los proveedores"),
      secondaryList(listAdminSupplierPurchaseIngredients(api), "No se pudo cargar el catalogo de compra"),
      secondaryList(listAdminInventoryUnits(api), "No se pudieron cargar las unidades"),
    ]);
    return { articles, movements, suppliers, purchaseArticles, units };
  }

  // The key names the filters in one text, such as "leche|waste|active". A filter added to the
  // requests has to be added here too, or changing it would not start a load.
  const load = useAdminLoad(admin, fetchAll, { key: [search, movementType, status].join("|") });
  // Never worth a PIN prompt of its own, nor a wait.
  const shortages = useLoad(workspace && (() => getAdminStockHealth()), [], { onFocus: false });

  const { data } = load;
  const branches = reachableBranches(workspace, session);
  const branchIds = branches.map(({ id }) => id);
  // Something without a branch does not count as reachable. Suppliers are the exception further
  // down: a null branchId there means that no branch is fixed, so they are kept.
  const isReachable = ({ branchId }: { branchId: string | null }) =>
    branchId !== null && branchIds.includes(branchId);

  // The branch filter runs after paging, so a page of 50 articles can come out shorter. Before the
  // first answer the lists are empty and the errors null, which means that a null error alone does
  // not prove a list was loaded. Units have no branch and pass unfiltered.
  return {
    admin,
    load,
    filters,
    // Merges over the filters of the current render, so changes that belong together go in one
    // call.
    filter: (changes: Partial<InventoryFilters>) => setFilters({ ...filters, ...changes }),
    fetchArticles,
    fetchMovements,
    branches,
    isReachable,
    defaultBranchId: getDefaultBranchId(branchIds, workspace?.device?.branchId),
    canAdjust: canAdjustInventory(session?.role ?? NO_SESSION_FALLBACK_ROLE),
    stockHealth: shortages.data,
    articles: data?.articles.items.filter(isReachable) ?? [],
    movements: data?.movements.items.filter(isReachable) ?? [],
    suppliers:
      data?.suppliers.items.filter((supplier) => supplier.branchId === null || isReachable(supplier)) ?? [],
    purchaseArticles: data?.purchaseArticles.items.filter(isReachable) ?? [],
    units: data?.units.items ?? [],
    suppliersError: data?.suppliers.error ?? null,
    purchaseArticlesError: data?.purchaseArticles.error ?? null,
    unitsError: data?.units.error ?? null,
  };
}
