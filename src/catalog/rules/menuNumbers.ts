/*
 * Reads the numbers typed in the menu forms and writes cents back as text. Prices, modifier deltas
 * and tax rates share one reader of amounts, and their parsers throw the message to show, while a
 * recipe quantity that cannot be read gives null. The validators rest on the same checks as the
 * parsers, so a change to one side has to keep the other in step.
 */
import { centsToDecimalText, parseTypedAmount } from "#src/lib/money.ts";
import { roundHalfUp } from "#src/lib/numbers.ts";
import { couldGroupThousands } from "#src/stock/rules/typedNumbers.ts";

export const INVALID_TAX_RATE_MESSAGE = "Captura un IVA valido.";
export const INVALID_PREP_TIME_MESSAGE = "Captura minutos de preparación entre 1 y 240.";
const INVALID_PRICE_MESSAGE = "Captura un precio valido.";
const MAX_PREP_MINUTES = 240;

export function isMenuItemPriceValid(text: string): boolean {
  return parseTypedAmount(text) !== null;
}

/**
 * Rounding is needed because the product may miss the whole cent: 19.99 * 100 is slightly under
 * 1999.
 */
export function menuPriceToCents(text: string): number {
  const pesos = parseTypedAmount(text);
  if (pesos === null) throw new Error(INVALID_PRICE_MESSAGE);
  return roundHalfUp(pesos * 100);
}

export function isModifierDeltaValid(text: string): boolean {
  return isMenuItemPriceValid(withoutMinus(text));
}

/** A modifier may lower the price, so one leading minus sign is accepted. */
export function modifierDeltaToCents(text: string): number {
  const cents = menuPriceToCents(withoutMinus(text));
  // The test for a positive amount keeps "-0" from becoming negative zero. "-5" is read as 500 and
  // returned as -500.
  return cents > 0 && text.trim().startsWith("-") ? -cents : cents;
}

function withoutMinus(text: string): string {
  // Only one minus sign is removed, so "--5" still has one left and is refused. Spaces may follow
  // the sign, as in "- 5".
  return text.trim().replace(/^-/, "");
}

export function isTaxRateValid(text: string): boolean {
  const percent = parseTypedAmount(text);
  // Exactly 100 is still accepted.
  return percent !== null && percent <= 100;
}

export function taxRateToBps(text: string): number {
  const percent = parseTypedAmount(text);
  if (percent === null || !isTaxRateValid(text)) throw new Error(INVALID_TAX_RATE_MESSAGE);
  // Hundredths of a percent: "16" becomes 1600.
  return roundHalfUp(percent * 100);
}

/** Stricter than `prepTimeMinutesToNumber`: "012" and "12 min" are refused. */
export function isPrepTimeValid(text: string): boolean {
  // A text that is not a plain whole number counts as 0, which lies outside the range.
  return isWithinPrepTime(parseWholeNumber(text) ?? 0);
}

export function prepTimeMinutesToNumber(text: string): number {
  // Reading stops at the first character that is not a digit, so "12abc" is 12. An empty text
  // gives NaN, which fails both comparisons and so throws.
  const minutes = Number.parseInt(text, 10);
  if (!isWithinPrepTime(minutes)) throw new Error(INVALID_PREP_TIME_MESSAGE);
  return minutes;
}

function isWithinPrepTime(minutes: number): boolean {
  return minutes >= 1 && minutes <= MAX_PREP_MINUTES;
}

/** A whole number written plainly, without sign, point or leading zero; otherwise null. */
export function parseWholeNumber(text: string): number | null {
  const value = Number(text);
  // Comparing with the number written out again refuses "012", "12.0" and "1e1", and also the
  // empty text, which Number reads as 0.
  return Number.isSafeInteger(value) && value >= 0 && String(value) === text.trim() ? value : null;
}

/** A positive quantity, or null. Unlike in a price, the comma is a decimal separator here: "1,5" is 1.5. */
export function parseRecipeQuantity(text: string): number | null {
  if (couldGroupThousands(text)) return null;
  // Only the first comma is replaced, so a second one stays and fails the pattern below.
  const decimal = text.trim().replace(",", ".");
  const quantity = Number(decimal);
  // The pattern refuses forms that Number would accept, such as ".5", "1." and "1e3". The finite
  // check stops a run of digits too long for a number.
  return /^\d+(\.\d+)?$/.test(decimal) && quantity > 0 && Number.isFinite(quantity) ? quantity : null;
}

export function centsToMenuPriceInput(cents: number): string {
  // A price field takes no minus sign, so a negative amount is written as zero.
  return centsToDecimalText(Math.max(0, cents));
}

export function centsToModifierDeltaInput(cents: number): string {
  return centsToDecimalText(cents);
}
