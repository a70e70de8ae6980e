import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type { DeliveryOrderInput } from "../rules/customerRecords.ts";
import { createCustomerInTransaction } from "./customers.ts";
import { startDeliveryOrderInTransaction } from "./deliveryOrders.ts";

/** A delivery taken by phone: its customer and its order are written together or not at all. */
export function startDeliveryForNewCustomer(
  db: LocalDatabase,
  input: Omit<DeliveryOrderInput, "customerId">,
): Promise<string> {
  return withLocalTransaction(db, async (tx) => {
    const customerId = await createCustomerInTransaction(tx, { ...input, name: input.customerName });
    return startDeliveryOrderInTransaction(tx, { ...input, customerId });
  });
}
