import { loadChargeEngagementOptions } from "#src/customers/data/engagement/orderEngagement.ts";
import { loadOrderDetails } from "#src/orders/data/orderDetails.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { ChargeBill } from "../../rules/charge/chargeBill.ts";
import { loadActivePaymentTerminalsForBranch } from "../terminals/paymentTerminalRepository.ts";

/** The options list every customer. After an edit that cannot have changed them, pass those in hand. */
export async function loadChargeBill(
  db: SqlHandle,
  orderId: string,
  knownOptions?: ChargeBill["engagementOptions"],
): Promise<ChargeBill | null> {
  const order = await loadOrderDetails(db, { orderId });
  if (!order) return null;
  return {
    order,
    paymentTerminals: await loadActivePaymentTerminalsForBranch(db, order.order.branch_id),
    engagementOptions: knownOptions ?? (await loadChargeEngagementOptions(db, orderId)),
    promotionShares: await loadPromotionShares(db, orderId),
  };
}

async function loadPromotionShares(db: SqlHandle, orderId: string): Promise<Map<string, number>> {
  const redemptions = await db.getAllAsync<{ promotion_id: string; discount_amount: number }>(
    "SELECT promotion_id, discount_amount FROM promotion_redemptions WHERE order_id = ?",
    orderId,
  );
  return new Map(redemptions.map((row) => [row.promotion_id, row.discount_amount]));
}
