import { centsToDecimalText } from "#src/lib/money.ts";
import { wholeAmount } from "#src/lib/numbers.ts";
import { parseCashAmount } from "../cash/cashForms.ts";

/** Cents; null when no digit was typed. */
export function parsePesos(text: string): number | null {
  return /\d/.test(text) ? wholeAmount(parseCashAmount(text)) : null;
}

/** As a cashier would type it: "85", "93.50". */
export function toPesosText(cents: number): string {
  return cents % 100 === 0 ? String(cents / 100) : centsToDecimalText(cents);
}

/** With up to two decimals, like an amount, and at most 100. */
export function parsePercent(text: string): number {
  return Math.min(100, wholeAmount(parseCashAmount(text)) / 100);
}
