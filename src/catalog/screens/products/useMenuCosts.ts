import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { readWholeMenuCosts } from "../../api/menuCostingClient.ts";
import type { MenuItemCost } from "../../rules/catalogRecords.ts";

export type MenuCosts = ReadonlyMap<string, MenuItemCost>;

const NO_COSTS: MenuCosts = new Map();

/**
 * The branch's costs by product id, read after each load of its products, since a new price is a new margin.
 * They are an extra, worth neither a PIN prompt nor an error message.
 */
export function useMenuCosts(branchId: string, products: unknown): MenuCosts {
  async function load(): Promise<MenuCosts> {
    const costs = await readWholeMenuCosts(branchId);
    return new Map(costs.map((cost) => [cost.menuItemId, cost]));
  }
  return (
    useLoad(branchId && products ? load : null, [branchId, products], { onFocus: false }).data ?? NO_COSTS
  );
}
