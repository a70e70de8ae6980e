import { sumBy } from "#src/lib/numbers.ts";
import { countDraftUnits } from "#src/orders/rules/lineUnits.ts";
import type { OrderDetails, OrderLine } from "#src/orders/rules/orderRecords.ts";
import { getChargeBlockedByServiceReason } from "#src/orders/rules/orderStatusRules.ts";
import { isActiveLine } from "#src/store/rules/orderVocabulary.ts";
import { BillChangedError, chargedLines, lineBalance } from "../payments/paymentRules.ts";

/** What the next payment is for: the chosen lines, or else the whole bill. */
export interface ChargeSelection {
  /** Empty for the whole bill. */
  lineIds: string[];
  /** The lines' open balances, as far as the bill owes them. The tip is figured on it. */
  chargeBase: number;
  /** What they cost before the tip. The order's discount can bring this below the base. */
  owed: number;
  /** What the order's discount takes off the base. Those of the lines are already out of it. */
  discount: number;
  blockedReason: string | null;
}

/** A bill-wide discount belongs to no line, so a bill that owes nothing can have lines left uncovered. */
export function owedForLine({ totals }: OrderDetails, line: OrderLine): number {
  return isActiveLine(line) && totals.balanceDue > 0 ? lineBalance(line) : 0;
}

export function canSelectLine(bill: OrderDetails, line: OrderLine): boolean {
  return owedForLine(bill, line) > 0;
}

export function describeSelection(bill: OrderDetails, chosenIds: readonly string[]): ChargeSelection {
  const chosen = bill.lines.filter((line) => chosenIds.includes(line.id) && canSelectLine(bill, line));
  const lineIds = chosen.map((line) => line.id);
  const lines = chargedLines(bill.lines, lineIds);
  const { balanceDue, discount } = bill.totals;
  // Two tills can take money for the same dish at once, which leaves the others open for more than the bill owes.
  const chargeBase = Math.min(sumBy(lines, lineBalance), balanceDue + bill.orderDiscountAmount);
  const owed = lineIds.length > 0 ? Math.min(chargeBase, balanceDue) : balanceDue;
  return {
    lineIds,
    chargeBase,
    owed,
    discount: Math.min(discount, chargeBase - owed),
    blockedReason: getChargeBlockedByServiceReason(lines, bill.order.service_type),
  };
}

/** The units that no station has been told about, and that charging would count as served or leave on a closed bill. */
export function countUnsentDishes(bill: OrderDetails, { lineIds, owed }: ChargeSelection): number {
  const lines = owed < bill.totals.balanceDue ? chargedLines(bill.lines, lineIds) : bill.lines;
  return countDraftUnits(lines.filter((line) => line.preparationAreaId));
}

/** Throws when a payment that was prepared on an older copy of the bill does not suit this one. */
export function assertPaymentFitsBill(
  bill: OrderDetails,
  { lineIds, amount, tipAmount }: { lineIds: readonly string[]; amount: number; tipAmount: number },
): void {
  const lines = chargedLines(bill.lines, lineIds).filter((line) => canSelectLine(bill, line));
  if (lineIds.length > 0 && lines.length !== lineIds.length) {
    throw new BillChangedError("La cuenta cambio. Revisa de nuevo los productos seleccionados.");
  }
  const blocked = getChargeBlockedByServiceReason(lines, bill.order.service_type);
  if (blocked) throw new BillChangedError(blocked);
  const { owed } = describeSelection(bill, lineIds);
  if (bill.totals.balanceDue <= 0 || amount <= 0 || amount > owed + tipAmount) {
    throw new BillChangedError();
  }
}
