import { wholeAmount } from "#src/lib/numbers.ts";

export interface LoyaltyProgramRules {
  active: boolean;
  /** Cents of subtotal that earn one point. */
  spendAmountPerPoint: number;
  redemptionValuePerPoint: number;
  minRedeemPoints: number;
}

/** Stands in until the organization stores a program of its own. */
export const DEFAULT_LOYALTY_PROGRAM: Readonly<LoyaltyProgramRules> = {
  active: true,
  spendAmountPerPoint: 10,
  redemptionValuePerPoint: 1,
  minRedeemPoints: 50,
};

export function calculateLoyaltyEarnedPoints(order: {
  subtotal: number;
  program: Pick<LoyaltyProgramRules, "active" | "spendAmountPerPoint">;
}): number {
  const spendPerPoint = wholeAmount(order.program.spendAmountPerPoint);
  if (!order.program.active || spendPerPoint === 0) return 0;
  return Math.floor(wholeAmount(order.subtotal) / spendPerPoint);
}
