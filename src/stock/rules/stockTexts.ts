import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";

export const ALL_BRANCHES_LABEL = "Todas las sucursales";

const QUANTITY = new Intl.NumberFormat("es-MX", { maximumFractionDigits: 3 });

export function formatQuantity(quantity: number): string {
  return QUANTITY.format(quantity);
}

/** Where a supplier, a purchase or an expense belongs. */
export function branchLabel(
  branches: readonly { id: string; name: string }[],
  branchId: string | null,
): string {
  return branchId ? (branchNameOf(branches, branchId) ?? "Sucursal") : ALL_BRANCHES_LABEL;
}

type OfBranch = { name: string; branchId: string };

/** " · Roma" when another branch has an article of the same name, or the wrong one's stock would move. */
export function namesakeSuffix(
  { name, branchId }: OfBranch,
  articles: readonly OfBranch[],
  branches: readonly { id: string; name: string }[],
): string {
  const hasNamesake = articles.some((other) => other.name === name && other.branchId !== branchId);
  return hasNamesake ? ` · ${branchLabel(branches, branchId)}` : "";
}
