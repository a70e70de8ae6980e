/*
 * Checks that the amount taken stays within the request, the card and the bill, and that a missing
 * request takes all it can.
 */
import { expect, test } from "vitest";
import { calculateGiftCardRedemption } from "./giftCards.ts";

test.each([
  [100, 500, 300, 100],
  [400, 500, 300, 300],
  [undefined, 500, 300, 300],
  [0, 200, 300, 200],
  [100, -50, 300, 0],
])(
  "asking %s of a card with %i for a bill of %i takes %i",
  (requestedAmount, cardBalance, orderBalance, taken) => {
    expect(calculateGiftCardRedemption({ requestedAmount, cardBalance, orderBalance })).toBe(taken);
  },
);
