/*
 * Searches the customers of the operating branch in the local database and narrows them with the
 * picker's own filter.
 */
import { searchActiveCustomers } from "#src/customers/data/deliveryOptions.ts";
import type { CustomerOption } from "#src/customers/rules/customerRecords.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { loadOperatingWorkspace } from "../../data/operatingWorkspace.ts";
import { filterCustomerOptions } from "../../rules/pedidos/customerSearch.ts";

const MAX_MATCHES = 80;

/** Among all the branch's customers, of whom the picker lists only the first by name. */
export async function findCustomers(query: string): Promise<readonly CustomerOption[]> {
  const db = await getLocalDatabase();
  const operating = await loadOperatingWorkspace(db);
  // Without an operating workspace the search finds nobody and does not fail.
  if (!operating) return [];
  const { workspace, branchId } = operating;
  const candidates = await searchActiveCustomers(db, {
    organizationId: workspace.organization.id,
    branchId,
    query,
  });
  // The cut comes after the filter, so that candidates which do not match take up no places: 200
  // candidates with 95 matches give the first 80 of those 95.
  return filterCustomerOptions(candidates, query).slice(0, MAX_MATCHES);
}
