import * as read from "#src/lib/readers.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { readAdminApi } from "#src/store/api/adminReplies.ts";
import { withListQuery } from "#src/store/api/listQuery.ts";
import type { MenuItemCost } from "../rules/catalogRecords.ts";

const menuItemCost: read.Reader<MenuItemCost> = read.record({
  menuItemId: read.text,
  branchId: read.text,
  name: read.text,
  categoryName: read.textOrNull,
  unitCost: read.numberOrZero,
  priceCents: read.numberOrZero,
  marginCents: read.numberOrZero,
  marginBps: read.numberOrNull,
  missingCostCount: read.numberOrZero,
  belowMarginThreshold: read.isTrue,
  costChanged: read.isTrue,
  costChangedAt: read.textOrNull,
  computedAt: read.textOrNull,
});

const costList = read.record({
  items: read.list(menuItemCost),
  page: read.numberOrZero,
  pageSize: read.numberOrZero,
  total: read.numberOrZero,
});

type MenuItemCostList = read.Result<typeof costList>;

/** The costs of a branch's whole menu. There are no further pages to ask for, only a longer first one. */
export async function readWholeMenuCosts(branchId: string, options: AdminApiOptions = {}) {
  const first = await listAdminMenuItemCosts({ branchId, ...options });
  if (first.total <= first.items.length) return first.items;
  // A server that refuses so many at once has at least answered the first time.
  const whole = await listAdminMenuItemCosts({ branchId, pageSize: first.total, ...options }).catch(
    () => first,
  );
  return whole.items;
}

/** Reads the first page only: products beyond `pageSize` are not costed. */
export function listAdminMenuItemCosts({
  branchId,
  search,
  pageSize = 200,
  ...options
}: AdminApiOptions & { branchId: string; search?: string; pageSize?: number }): Promise<MenuItemCostList> {
  const path = withListQuery("/v1/admin/costeo/menu", { branchId, pageSize, search });
  return readAdminApi(costList, { ...options, path });
}
