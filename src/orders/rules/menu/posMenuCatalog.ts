import type { Workspace, WorkspaceMenuItem } from "#src/store/rules/workspace.ts";

export type PosMenuCatalog = {
  categories: { id: string; name: string; count: number }[];
  items: WorkspaceMenuItem[];
};

/** What a branch has on sale. A category with nothing on sale is still listed. */
export function buildPosMenuCatalog(workspace: Workspace, branchId: string): PosMenuCatalog {
  const items = workspace.menuItems.filter((item) => item.branchId === branchId && item.active);
  const itemsByCategory = Map.groupBy(items, (item) => item.categoryId);
  const categories = workspace.menuCategories
    .filter((category) => category.branchId === branchId)
    .map(({ id, name }) => ({ id, name, count: itemsByCategory.get(id)?.length ?? 0 }));
  return { categories, items };
}
