import { loadChargeEngagementOptions } from "#src/customers/data/engagement/orderEngagement.ts";
import { loadOrderDetails } from "#src/orders/data/orderDetails.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { readTogether } from "#src/store/database/queue.ts";
import type { ChargeBill } from "../../rules/charge/chargeBill.ts";
import { loadActivePaymentTerminalsForBranch } from "../terminals/paymentTerminalRepository.ts";

/** The options list every customer. After an edit that cannot have changed them, pass those in hand. */
export function loadChargeBill(
  db: SqlHandle,
  orderId: string,
  knownOptions?: ChargeBill["engagementOptions"],
): Promise<ChargeBill | null> {
  return readTogether(db, async (db) => {
    const [order, engagementOptions, promotionShares] = await Promise.all([
      loadOrderDetails(db, { orderId }),
      knownOptions ?? loadChargeEngagementOptions(db, orderId),
      loadPromotionShares(db, orderId),
    ]);
    if (!order) return null;
    const paymentTerminals = await loadActivePaymentTerminalsForBranch(db, order.order.branch_id);
    return { order, paymentTerminals, engagementOptions, promotionShares };
  });
}

async function loadPromotionShares(db: SqlHandle, orderId: string): Promise<Map<string, number>> {
  const redemptions = await db.getAllAsync<{ promotion_id: string; discount_amount: number }>(
    "SELECT promotion_id, discount_amount FROM promotion_redemptions WHERE order_id = ?",
    orderId,
  );
  return new Map(redemptions.map((row) => [row.promotion_id, row.discount_amount]));
}
