import type { CustomerChoice } from "#src/customers/rules/engagement/engagementRecords.ts";
import { digitsOf } from "#src/lib/text.ts";

const NAMES = new Intl.Collator("es-MX", { sensitivity: "base" });

/** His points and, among namesakes, the end of his phone number. In a list by name, those stand beside him. */
export function describeCustomer(
  { name, phone, pointsBalance }: CustomerChoice,
  beside: readonly (CustomerChoice | null | undefined)[],
): string {
  const hasNamesake = beside.some((other) => other && NAMES.compare(other.name, name) === 0);
  const phoneEnd = hasNamesake && digitsOf(phone).slice(-4);
  return `${pointsBalance} pts${phoneEnd ? ` · ${phoneEnd}` : ""}`;
}
