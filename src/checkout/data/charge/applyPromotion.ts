/*
 * Puts an offered promotion on an order and records its redemption, in one local transaction, so
 * that neither is stored without the other. The amounts come ready-made with the offer.
 */
import { recordPromotionRedemptionInTransaction } from "#src/customers/data/engagement/orderEngagement.ts";
import { applyOrderDiscountInTransaction } from "#src/orders/data/lines/discounts.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type { PromotionAction } from "../../rules/charge/chargeActions.ts";

export function applyPromotion(
  db: LocalDatabase,
  offer: PromotionAction,
  authorizedByUserId: string,
): Promise<void> {
  // Two amounts travel separately: `amount` goes to the order's discount, `discountAmount` is what
  // the redemption records for this promotion.
  const { orderId, promotionId, amount, promotionDiscount: discountAmount } = offer;
  return withLocalTransaction(db, async (tx) => {
    const reason = `Promocion: ${offer.promotionName}`;
    await applyOrderDiscountInTransaction(tx, { orderId, amount, reason, authorizedByUserId });
    await recordPromotionRedemptionInTransaction(tx, {
      promotionId,
      orderId,
      discountAmount,
      authorizedByUserId,
    });
  });
}
