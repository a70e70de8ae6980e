import { wholeAmount } from "#src/lib/numbers.ts";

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
