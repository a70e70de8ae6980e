/*
 * Narrows a list of customers to those that match a typed query, and picks a short text to
 * describe one.
 */
import type { CustomerOption } from "#src/customers/rules/customerRecords.ts";
import { digitsOf, foldedText } from "#src/lib/text.ts";

/** A phone is also found by its digits alone, however it was written. */
export function filterCustomerOptions(
  customers: readonly CustomerOption[],
  query: string,
): readonly CustomerOption[] {
  const folded = foldedText(query);
  if (!folded) return customers;
  // Empty for a query without digits, which must then skip the phone test: an empty string is
  // contained in any phone.
  const digits = digitsOf(query);
  return customers.filter(
    ({ name, phone, address, branchName }) =>
      foldedText([name, phone, address, branchName ?? ""].join(" ")).includes(folded) ||
      (digits !== "" && digitsOf(phone).includes(digits)),
  );
}

export function describeCustomerOption({ phone, address, branchName }: CustomerOption): string {
  return phone || address || branchName || "Cliente";
}
