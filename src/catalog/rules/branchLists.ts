interface Listed {
  id: string;
  branchId: string;
}

/** One place up or down the list. */
export type MoveStep = -1 | 1;

/** The ids of the moved row's branch in their new order; null when it is already at that end. */
export function orderAfterMove(listed: readonly Listed[], moved: Listed, step: MoveStep): string[] | null {
  const ids = listed.filter(({ branchId }) => branchId === moved.branchId).map(({ id }) => id);
  const position = ids.indexOf(moved.id);
  const neighbour = ids[position + step];
  if (position === -1 || neighbour === undefined) return null;
  return ids.with(position, neighbour).with(position + step, moved.id);
}

/** The categories that all the selected products can be moved to: none unless they share one branch. */
export function categoriesForSelection<Category extends Listed>(
  selectedIds: readonly string[],
  products: readonly Listed[],
  categories: readonly Category[],
): Category[] {
  const selected = products.filter(({ id }) => selectedIds.includes(id));
  const branchIds = new Set(selected.map(({ branchId }) => branchId));
  return branchIds.size === 1 ? categories.filter(({ branchId }) => branchIds.has(branchId)) : [];
}

/** What a combo can offer: the other products of its branch. */
export function comboCandidates<Product extends Listed>(
  products: readonly Product[],
  combo: Listed,
): Product[] {
  return products.filter(({ id, branchId }) => branchId === combo.branchId && id !== combo.id);
}
