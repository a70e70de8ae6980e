import { wholeAmount } from "#src/lib/numbers.ts";

export interface GiftCardRow {
  id: string;
  organization_id: string;
  branch_id: string | null;
  code: string;
  current_balance: number;
  status: string;
}

/** A code as it is stored, however it was typed. */
export function bareGiftCardCode(typed: string): string {
  return typed.toUpperCase().replace(/[^A-Z0-9]/g, "");
}

/** The cents to take from a gift card. Without a requested amount it pays all that it can. */
export function calculateGiftCardRedemption(payment: {
  requestedAmount?: number | null;
  cardBalance: number;
  orderBalance: number;
}): number {
  const due = wholeAmount(payment.orderBalance);
  const wanted = wholeAmount(payment.requestedAmount) || due;
  return Math.min(wanted, wholeAmount(payment.cardBalance), due);
}
