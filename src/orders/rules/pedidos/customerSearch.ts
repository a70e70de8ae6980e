import type { CustomerOption } from "#src/customers/rules/customerRecords.ts";
import { digitsOf, singleSpaced, withoutAccents } from "#src/lib/text.ts";

function foldSearchText(text: string): string {
  return singleSpaced(withoutAccents(text)).toLowerCase();
}

/** A phone is also found by its digits alone, however it was written. */
export function filterCustomerOptions(
  customers: readonly CustomerOption[],
  query: string,
): readonly CustomerOption[] {
  const folded = foldSearchText(query);
  if (!folded) return customers;
  const digits = digitsOf(query);
  return customers.filter(
    ({ name, phone, address, branchName }) =>
      foldSearchText([name, phone, address, branchName ?? ""].join(" ")).includes(folded) ||
      (digits !== "" && digitsOf(phone).includes(digits)),
  );
}

export function describeCustomerOption({ phone, address, branchName }: CustomerOption): string {
  return phone || address || branchName || "Cliente";
}
