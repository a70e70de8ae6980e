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
