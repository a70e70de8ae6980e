import { wholeAmount } from "#src/lib/numbers.ts";
import type { OrderDetails } from "#src/orders/rules/orderRecords.ts";
import { calculateOrderTotals } from "#src/orders/rules/orderTotals.ts";
import { parsePercent, parsePesos } from "./typedAmounts.ts";

export type OrderDiscountMode = "amount" | "percent";

/** `value` is cents or a percentage, according to the mode. Never more than the base. */
export function calculateExclusiveOrderDiscount(input: {
  mode: OrderDiscountMode;
  value: number;
  baseAmount: number;
}): number {
  const base = wholeAmount(input.baseAmount);
  const discount = input.mode === "percent" ? (base * input.value) / 100 : input.value;
  return Math.min(base, wholeAmount(discount));
}

export function parseOrderDiscountInput(mode: OrderDiscountMode, text: string): number {
  return mode === "percent" ? parsePercent(text) : (parsePesos(text) ?? 0);
}

/** What the lines come to after their own discounts. */
export function orderDiscountBase({ lines }: OrderDetails): number {
  return calculateOrderTotals(lines).subtotal;
}
