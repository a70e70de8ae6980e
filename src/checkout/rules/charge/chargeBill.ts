import type { ChargeEngagementOptions } from "#src/customers/rules/engagement/engagementRecords.ts";
import type { OrderDetails } from "#src/orders/rules/orderRecords.ts";
import type { PaymentTerminal } from "../paymentTerminals.ts";

/** An order with all that can be applied to it or can pay for it. */
export interface ChargeBill extends OrderDetails {
  /** Whose bill it is: a table, or the customer of an order to go when he is known. */
  holder: string;
  /** Says where the bill is, once a colleague has joined it to another table's. */
  movedTo: string | undefined;
  paymentTerminals: PaymentTerminal[];
  /** These outlive an edit of the order, so its customer is read from the order itself. */
  engagementOptions: Omit<ChargeEngagementOptions, "selectedCustomerId">;
}
