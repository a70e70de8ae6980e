import { badRequest } from "../http/errors.ts";

type Sorted = { id: string; sortOrder: number };

export function inSortOrder<Item extends Sorted>(items: readonly Item[]): Item[] {
  return items.toSorted((a, b) => a.sortOrder - b.sortOrder);
}

export function nextSortOrder(siblings: readonly Sorted[]): number {
  return Math.max(0, ...siblings.map(({ sortOrder }) => sortOrder)) + 1;
}

/** The named rows trade the places they hold, and the others stay. All are numbered anew, which ends any tie. */
export function reorder(siblings: readonly Sorted[], ids: readonly string[]): void {
  const named = [...new Set(ids)].flatMap((id) => siblings.filter((row) => row.id === id));
  if (named.length !== ids.length) throw badRequest("La lista del nuevo orden no es válida.");
  const rows = inSortOrder(siblings).map((row) => (ids.includes(row.id) ? (named.shift() ?? row) : row));
  for (const [position, row] of rows.entries()) row.sortOrder = position;
}
