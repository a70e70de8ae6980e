// No screen leads here.

import { parseTypedAmount, withDecimalPoint } from "#src/lib/money.ts";
import { roundHalfUp } from "#src/lib/numbers.ts";
import { digitsOf, singleSpaced, withoutAccents } from "#src/lib/text.ts";

// The parsers of the local profile forms never fail: what they cannot read is 0, and a minus sign
// gives a negative value for the validators to refuse. The online forms use those of menuNumbers.ts.

const GROUPED_IN_THOUSANDS = /^\d{1,3}(,\d{3})+(\.\d+)?$/;
const NEGATIVE = -1;

/** Cents from a text of pesos. */
export function parseMoneyAmount(text: string): number {
  if (/^[$\s]*-/.test(text)) return NEGATIVE;
  return roundHalfUp((parseTypedAmount(text) ?? 0) * 100);
}

/** A comma groups thousands where it can ("1,250.75"), and is the decimal point elsewhere ("0,5"). */
export function parseDecimalQuantity(text: string): number {
  const bare = text.replace(/[^\d.,]/g, "");
  return leadingNumber(GROUPED_IN_THOUSANDS.test(bare) ? bare.replaceAll(",", "") : bare.replace(",", "."));
}

export function parsePercent(text: string): number {
  return isNegative(text) ? NEGATIVE : leadingNumber(withDecimalPoint(text).replace(/[^\d.]/g, ""));
}

/** All the digits, wherever they stand: "12 min" is 12, and "1.5" is 15. */
export function parseInteger(text: string): number {
  return isNegative(text) ? NEGATIVE : leadingNumber(digitsOf(text));
}

/** One spelling for each allergen: " LÁCTEOS " is "Lacteos". */
export function normalizeAllergenName(text: string): string {
  const name = withoutAccents(singleSpaced(text));
  return name.charAt(0).toUpperCase() + name.slice(1).toLowerCase();
}

export function splitAllergenList(text: string): string[] {
  return [...new Set(text.split(",").map(normalizeAllergenName))].filter(Boolean);
}

function isNegative(text: string): boolean {
  return text.trim().startsWith("-");
}

function leadingNumber(text: string): number {
  const value = Number.parseFloat(text);
  return Number.isFinite(value) ? value : 0;
}
