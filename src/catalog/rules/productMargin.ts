/*
 * Works out gross profit, margin and food cost percentages from a price and a cost in the same
 * unit.
 */
import { roundHalfUp } from "#src/lib/numbers.ts";

export type ProductMargin = { grossProfit: number; marginPct: number; foodCostPct: number };

export function calculateProductMargin({ price, cost }: { price: number; cost: number }): ProductMargin {
  const grossProfit = price - cost;
  // A price of zero gives 0% instead of dividing by zero. Price 200 with cost 50 gives 75% margin
  // and 25% food cost.
  const percentOfPrice = (amount: number) => (price > 0 ? roundHalfUp((amount * 100) / price) : 0);
  return { grossProfit, marginPct: percentOfPrice(grossProfit), foodCostPct: percentOfPrice(cost) };
}
