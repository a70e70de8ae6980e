/*
 * Reads the open counter orders of the operating branch, along with the customers and drivers that
 * can be chosen for them.
 */
import { loadActiveCustomerOptions, loadDeliveryDriverOptions } from "#src/customers/data/deliveryOptions.ts";
import type { CustomerOption, DeliveryDriverOption } from "#src/customers/rules/customerRecords.ts";
import { nowIso } from "#src/lib/dates.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { loadOperatingWorkspace } from "../../data/operatingWorkspace.ts";
import { loadPosTableOverview } from "../../data/tables/tableOverview.ts";
import type { PosTableOverview } from "../../rules/orderSummaries.ts";

export type CounterOrders = Pick<PosTableOverview, "takeoutOrders" | "deliveryOrders" | "platformOrders"> & {
  takeoutCustomers: CustomerOption[];
  driverOptions: DeliveryDriverOption[];
};

/** All that the orders tab takes from this device; null when it has no restaurant. */
export async function loadCounterOrders(): Promise<CounterOrders | null> {
  const db = await getLocalDatabase();
  const operating = await loadOperatingWorkspace(db);
  // The overview is read only when there is a workspace, and a null from either step ends in null
  // below.
  const overview = operating && (await loadPosTableOverview(db, nowIso(), operating));
  if (!operating || !overview) return null;

  const { workspace, branchId } = operating;
  // The overview is spread whole, so further fields it has are present at run time although the
  // type does not show them. The customers and then the drivers are read one after the other, and
  // a failure in either rejects the whole load.
  return {
    ...overview,
    takeoutCustomers: await loadActiveCustomerOptions(db, {
      organizationId: workspace.organization.id,
      branchId,
    }),
    driverOptions: await loadDeliveryDriverOptions(db, { branchId }),
  };
}
