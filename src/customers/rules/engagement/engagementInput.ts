import { randomBase36 } from "#src/lib/ids.ts";
import { withDecimalPoint } from "#src/lib/money.ts";
import { wholeAmount } from "#src/lib/numbers.ts";
import { digitsOf } from "#src/lib/text.ts";
import { bareGiftCardCode } from "./giftCards.ts";

const MIN_GIFT_CARD_CODE_LENGTH = 6;

/** Cents. Of a text only the digits count: "$1.50" and "150" are the same amount. */
export function readCents(amount: number | string): number {
  return wholeAmount(typeof amount === "string" ? Number(digitsOf(amount)) : amount);
}

/** A whole number above 0, else the fallback. A text keeps its decimal point: "12.5 %" is 13. */
export function readPositiveNumber(value: number | string, fallback: number): number {
  const number = typeof value === "string" ? Number(withDecimalPoint(value).replace(/[^\d.]/g, "")) : value;
  return wholeAmount(number) || fallback;
}

export function normalizeGiftCardCode(code: string): string {
  const bare = bareGiftCardCode(code);
  if (bare.length < MIN_GIFT_CARD_CODE_LENGTH) {
    throw new Error("El código de gift card debe tener al menos 6 caracteres.");
  }
  return bare;
}

export function createGiftCardCode(): string {
  return `TM${randomBase36(6)}${Date.now().toString(36).slice(-4)}`.toUpperCase();
}

export function createTableQrCode(): string {
  return `TM-${Date.now().toString(36)}-${randomBase36(4)}`.toUpperCase();
}
