/*
 * Collects what is needed to charge one order: its details, who it belongs to, the branch's card
 * terminals and the customer options. The first reads start together, while the terminals and the
 * merge notice wait for the order row, which supplies the branch and the merge target. An order
 * that is not found gives null.
 */
import { loadChargeEngagementOptions } from "#src/customers/data/engagement/orderEngagement.ts";
import { loadCustomerNames } from "#src/orders/data/customerNames.ts";
import { loadOrderDetails } from "#src/orders/data/orderDetails.ts";
import { describeBillMove } from "#src/orders/data/tables/tableActionReads.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { readTogether } from "#src/store/database/queue.ts";
import { selectValue } from "#src/store/database/sql.ts";
import type { ChargeBill } from "../../rules/charge/chargeBill.ts";
import { loadActivePaymentTerminalsForBranch } from "../terminals/paymentTerminalRepository.ts";

/** The options list every customer. After an edit that cannot have changed them, pass those in hand. */
export function loadChargeBill(
  db: SqlHandle,
  orderId: string,
  knownOptions?: ChargeBill["engagementOptions"],
): Promise<ChargeBill | null> {
  // The inner `db` hides the outer one on purpose of scope: all reads below go through the handle
  // that readTogether supplies.
  return readTogether(db, async (db) => {
    const [details, holder, engagementOptions] = await Promise.all([
      loadOrderDetails(db, { orderId }),
      loadHolder(db, orderId),
      knownOptions ?? loadChargeEngagementOptions(db, orderId),
    ]);
    if (!details) return null;
    const { order } = details;
    const paymentTerminals = await loadActivePaymentTerminalsForBranch(db, order.branch_id);
    const movedTo = order.merged_into_order_id ? await describeBillMove(db, order) : undefined;
    return { ...details, holder, movedTo, paymentTerminals, engagementOptions };
  });
}

async function loadHolder(db: SqlHandle, orderId: string): Promise<string> {
  // An order without a table finds no row in the join, so its customer's name is used.
  const [tableNumber, names] = await Promise.all([
    selectValue<string>(
      db,
      "SELECT t.number FROM orders o JOIN dining_tables t ON t.id = o.table_id WHERE o.id = ?",
      [orderId],
    ),
    loadCustomerNames(db, [orderId]),
  ]);
  // The table wins over the name. With neither, the holder is an empty text, not null.
  return tableNumber ? `Mesa ${tableNumber}` : (names.get(orderId) ?? "");
}
