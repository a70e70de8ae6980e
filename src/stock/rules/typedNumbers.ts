import { roundHalfUp } from "#src/lib/numbers.ts";

/** The server keeps cents in a signed 32-bit column. */
export const MAX_CENTS = 2_147_483_647;
export const INVALID_AMOUNT_MESSAGE = "Captura un monto valido.";
export const INVALID_QUANTITY_MESSAGE = "Captura una cantidad valida.";

const MAX_QUANTITY = 99_999_999.9999;
const MONEY_TEXT = /^\d+([.,]\d{1,2})?$/;
const QUANTITY_TEXT = /^-?\d+([.,]\d{1,4})?$/;
const PLAIN_NUMBER = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

interface QuantityOptions {
  allowNegative?: boolean;
  allowZero?: boolean;
}

/** Typed pesos with up to two decimals, after a point or a comma; null for anything else. */
export function readCents(text: string): number | null {
  const cents = roundHalfUp(decimalOf(text) * 100);
  return MONEY_TEXT.test(text.trim()) && cents <= MAX_CENTS ? cents : null;
}

/** A typed quantity with up to four decimals, after a point or a comma; null for anything else. */
export function readQuantity(
  text: string,
  { allowNegative, allowZero }: QuantityOptions = {},
): number | null {
  const typed = text.trim();
  if (!QUANTITY_TEXT.test(typed) || (typed.startsWith("-") && !allowNegative)) return null;
  if (couldGroupThousands(typed)) return null;
  const quantity = decimalOf(typed);
  if (Math.abs(quantity) > MAX_QUANTITY || (quantity === 0 && !allowZero)) return null;
  return quantity;
}

/** The screens write thousands as "1,500", so that could be meant as well as 1.5. */
export function couldGroupThousands(text: string): boolean {
  return /[1-9]\d*,\d{3}$/.test(text.trim());
}

export function moneyToCents(text: string): number {
  const cents = readCents(text);
  if (cents === null) throw new Error(INVALID_AMOUNT_MESSAGE);
  return cents;
}

export function parseQuantity(text: string, options?: QuantityOptions): number {
  const quantity = readQuantity(text, options);
  if (quantity === null) throw new Error(INVALID_QUANTITY_MESSAGE);
  return quantity;
}

/** Whole cents from a product of decimals. In binary 1.005 × 100 falls just short of its half cent. */
export function roundCents(product: number): number {
  return roundHalfUp(Number(product.toPrecision(15)));
}

/** A number as it is plainly written, with a point and perhaps an exponent; null for anything else. */
export function readPlainNumber(text: string): number | null {
  return PLAIN_NUMBER.test(text.trim()) && Number.isFinite(Number(text)) ? Number(text) : null;
}

function decimalOf(text: string): number {
  return Number(text.replace(",", "."));
}
