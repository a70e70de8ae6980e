import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { readWholeMenuCosts } from "../../api/menuCostingClient.ts";
import type { MenuItemCost } from "../../rules/catalogRecords.ts";

type MenuCosts = ReadonlyMap<string, MenuItemCost>;

const NO_COSTS: MenuCosts = new Map();

/** A branch's costs by product id: an extra, worth neither a PIN prompt nor an error message. */
export function useMenuCosts(branchId: string) {
  async function load(): Promise<MenuCosts> {
    const costs = await readWholeMenuCosts(branchId);
    return new Map(costs.map((cost) => [cost.menuItemId, cost]));
  }
  const { data = NO_COSTS, reload } = useLoad(branchId ? load : null, [branchId], { onFocus: false });
  return { costs: data, reload };
}
