import { wholeAmount } from "#src/lib/numbers.ts";
import { digitsOf } from "#src/lib/text.ts";

// Money is typed in whole pesos on the charge screen.

/** Cents; null when no digit was typed. */
export function parseWholePesos(text: string): number | null {
  const digits = digitsOf(text);
  return digits === "" ? null : wholeAmount(Number(digits) * 100);
}

/** Rounded up, so that the text always covers the amount. */
export function toWholePesosText(cents: number): string {
  return String(Math.ceil(cents / 100));
}

/** The digits of the text as a percentage, at most 100. */
export function parsePercent(text: string): number {
  return Math.min(100, wholeAmount(Number(digitsOf(text))));
}
