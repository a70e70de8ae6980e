import { signedWhole } from "./numbers.ts";

// Building a number format is far slower than using one, and every list row formats amounts.
const WHOLE_PESOS = new Intl.NumberFormat("es-MX", { maximumFractionDigits: 0 });
const PESOS_AND_CENTS = new Intl.NumberFormat("es-MX", {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});
const CURRENCY = new Intl.NumberFormat("es-MX", { style: "currency", currency: "MXN" });

const PLAIN_DECIMAL = /^(\d+\.?\d*|\.\d+)$/;
const GROUPED_DECIMAL = /^\d{1,3}(,\d{3})+(\.\d+)?$/;

/** An amount as the selling screens show it: "$12", "$12,345.60", "$-5.50". */
export function MXN(amountInCents: number | null | undefined): string {
  const cents = signedWhole(amountInCents);
  const format = cents % 100 === 0 ? WHOLE_PESOS : PESOS_AND_CENTS;
  return `$${format.format(cents / 100)}`;
}

/** An amount as the menu and inventory administration show it, always with cents: "$1,234.00", "-$5.50". */
export function formatCurrency(amountInCents: number): string {
  return CURRENCY.format(amountInCents / 100);
}

/** Pesos with two decimals and neither "$" nor grouping, for fields and tickets: "1234.50", "-5.00". */
export function centsToDecimalText(amountInCents: number): string {
  return (amountInCents / 100).toFixed(2);
}

/**
 * The text with a point for a comma that can only be a decimal one, as in "800,50" and "12,5". No amount may be
 * read without this or a refusal: dropping that comma makes it a hundred times as much.
 */
export function withDecimalPoint(text: string): string {
  return text.includes(".") ? text : text.replace(/,(?=\d{1,2}\D*$)/, ".");
}

/**
 * The number in a typed amount such as "$ 1,234.50", or null when it is not exactly one.
 * Only "$" and spaces are dropped; a comma must group thousands, and no sign is accepted.
 */
export function parseTypedAmount(text: string): number | null {
  const bare = text.replace(/[$\s]/g, "");
  if (!PLAIN_DECIMAL.test(bare) && !GROUPED_DECIMAL.test(bare)) return null;
  const value = Number(bare.replaceAll(",", ""));
  // Some hundreds of digits overflow to infinity, here or once they are turned into cents.
  return Number.isFinite(value * 100) ? value : null;
}
