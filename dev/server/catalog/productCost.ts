import { sumBy } from "#src/lib/numbers.ts";
import type { Organization } from "../organization/organization.ts";
import { costOf, dishLineUsage, linesConsumedBy, tryExpanding } from "../stock/recipeUsage.ts";

/** What one unit costs, and how many of its lines had no cost to add. */
export function productCost(organization: Organization, menuItemId: string) {
  const lineCosts = linesConsumedBy(organization, menuItemId).map(
    (line) => tryExpanding(() => costOf(dishLineUsage(organization, line, 1))).value ?? 0,
  );
  return {
    unitCost: sumBy(lineCosts, (cost) => cost),
    missingCostCount: lineCosts.filter((cost) => cost === 0).length,
    lineCount: lineCosts.length,
  };
}
