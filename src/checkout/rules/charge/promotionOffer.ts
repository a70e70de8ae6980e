import type { EngagementPromotion } from "#src/customers/rules/engagement/engagementRecords.ts";
import { calculatePromotionDiscount } from "#src/customers/rules/engagement/promotions.ts";
import type { PromotionAction } from "./chargeActions.ts";
import type { ChargeBill } from "./chargeBill.ts";

/** A promotion adds to the order's discount. Applied again, it replaces its own earlier share. */
export function offerPromotion(
  { order: bill, promotionShares }: ChargeBill,
  promotion: EngagementPromotion,
): PromotionAction {
  const existingDiscount = Math.max(0, bill.orderDiscountAmount - (promotionShares.get(promotion.id) ?? 0));
  const promotionDiscount = calculatePromotionDiscount({
    promotion,
    subtotal: bill.totals.grossSubtotal,
    existingDiscount,
  });
  return {
    kind: "promotion",
    orderId: bill.order.id,
    promotionId: promotion.id,
    promotionName: promotion.name,
    amount: existingDiscount + promotionDiscount,
    promotionDiscount,
  };
}
