import { sumBy } from "#src/lib/numbers.ts";
import type { OrderDetails, OrderLine } from "#src/orders/rules/orderRecords.ts";
import { getChargeBlockedByServiceReason } from "#src/orders/rules/orderStatusRules.ts";
import { isActiveLine } from "#src/orders/rules/orderVocabulary.ts";
import {
  BALANCE_CHANGED_MESSAGE,
  chargedLines,
  isCoveredButOpen,
  lineBalance,
} from "../payments/paymentRules.ts";

/** What the next payment is for: the chosen lines, or else the whole bill. */
export interface ChargeSelection {
  /** Empty for the whole bill. */
  lineIds: string[];
  /** The lines' open balances, on which the tip is figured. */
  chargeBase: number;
  /** What they cost before the tip. The order's discount can bring this below the base. */
  owed: number;
  blockedReason: string | null;
}

export function canSelectLine(line: OrderLine): boolean {
  return isActiveLine(line) && lineBalance(line) > 0;
}

export function describeSelection(bill: OrderDetails, chosenIds: readonly string[]): ChargeSelection {
  // A bill that only remains to be closed has nothing to split.
  const chosen = isCoveredButOpen(bill) ? [] : bill.lines.filter((line) => chosenIds.includes(line.id));
  const lineIds = chosen.filter(canSelectLine).map((line) => line.id);
  const lines = chargedLines(bill.lines, lineIds);
  const chargeBase = sumBy(lines, lineBalance);
  const { balanceDue } = bill.totals;
  return {
    lineIds,
    chargeBase,
    owed: lineIds.length > 0 ? Math.min(chargeBase, balanceDue) : balanceDue,
    blockedReason: getChargeBlockedByServiceReason(lines, bill.order.service_type),
  };
}

/** Throws when a payment that was prepared on an older copy of the bill does not suit this one. */
export function assertPaymentFitsBill(
  bill: OrderDetails,
  { lineIds, amount, tipAmount }: { lineIds: readonly string[]; amount: number; tipAmount: number },
): void {
  const lines = chargedLines(bill.lines, lineIds).filter(canSelectLine);
  if (lineIds.length > 0 && lines.length !== lineIds.length) {
    throw new Error("La cuenta cambio. Revisa de nuevo los productos seleccionados.");
  }
  const blocked = getChargeBlockedByServiceReason(lines, bill.order.service_type);
  if (blocked) throw new Error(blocked);
  const { owed } = describeSelection(bill, lineIds);
  if (bill.totals.balanceDue <= 0 || amount <= 0 || amount > owed + tipAmount) {
    throw new Error(BALANCE_CHANGED_MESSAGE);
  }
}
