/*
 * Opens a delivery for somebody who has no customer record yet, in one transaction that gives back
 * the order's id.
 */
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { deliveryContactId } from "#src/store/database/orderContact.ts";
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
    // The id is made before either row exists, because the customer's id is derived from it.
    const newOrderId = createLocalId("order");
    const contact = { ...input, id: deliveryContactId(newOrderId), name: input.customerName };
    const customerId = await createCustomerInTransaction(tx, contact);
    // Both ids come after the spread, so a newOrderId that the input carries gives way to the one
    // the customer was written for.
    return startDeliveryOrderInTransaction(tx, { ...input, newOrderId, customerId });
  });
}
