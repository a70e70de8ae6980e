/*
 * Turns a product's computed cost into a short row of badges: cost first, margin second, then at
 * most one warning. A low margin shows twice, as the danger tone of the margin badge and as the
 * warning itself.
 */
import { formatCurrency } from "#src/lib/money.ts";
import { roundHalfUp } from "#src/lib/numbers.ts";
import type { MenuItemCost } from "./catalogRecords.ts";

interface CostBadge {
  label: string;
  tone: "neutral" | "warning" | "danger";
}

type Costing = Pick<
  MenuItemCost,
  "unitCost" | "marginBps" | "missingCostCount" | "belowMarginThreshold" | "costChanged"
>;

/** The cost, the margin and, when there is any, the most pressing warning. */
export function costBadges(cost: Costing): CostBadge[] {
  const warning = mostPressingWarning(cost);
  return [
    { label: `Costo ${formatCurrency(roundHalfUp(cost.unitCost))}`, tone: "neutral" },
    { label: marginLabel(cost.marginBps), tone: cost.belowMarginThreshold ? "danger" : "neutral" },
    ...(warning ? [warning] : []),
  ];
}

/** Halves go away from zero, so a loss is never understated. */
function marginLabel(marginBps: number | null): string {
  if (marginBps === null) return "Sin precio";
  // `Math.round` alone would turn -2.5 into -2. Rounding the absolute value and restoring the sign
  // makes -250 basis points read -3%.
  return `${Math.sign(marginBps) * Math.round(Math.abs(marginBps) / 100)}% margen`;
}

function mostPressingWarning(cost: Costing): CostBadge | null {
  // The first match wins, so a low margin hides an incomplete cost, which in turn hides a changed
  // one.
  if (cost.belowMarginThreshold) return { label: "Margen bajo", tone: "danger" };
  if (cost.missingCostCount > 0) return { label: "Costo incompleto", tone: "warning" };
  return cost.costChanged ? { label: "El costo cambió", tone: "warning" } : null;
}
