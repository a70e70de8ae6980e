/*
 * Turns a promotion picked for a bill into the action that carries the order's new total discount.
 */
import type { EngagementPromotion } from "#src/customers/rules/engagement/engagementRecords.ts";
import { calculatePromotionDiscount } from "#src/customers/rules/engagement/promotions.ts";
import type { OrderDetails } from "#src/orders/rules/orderRecords.ts";
import type { PromotionAction } from "./chargeActions.ts";

/** A promotion adds to the order's discount, also when it is applied again. */
export function offerPromotion(bill: OrderDetails, promotion: EngagementPromotion): PromotionAction {
  const existingDiscount = bill.orderDiscountAmount;
  const promotionDiscount = calculatePromotionDiscount({
    promotion,
    subtotal: bill.totals.grossSubtotal,
    existingDiscount,
  });
  // `amount` is the whole discount and `promotionDiscount` only the part this promotion adds: with
  // 500 already discounted and 300 calculated, they are 800 and 300.
  return {
    kind: "promotion",
    orderId: bill.order.id,
    promotionId: promotion.id,
    promotionName: promotion.name,
    amount: existingDiscount + promotionDiscount,
    promotionDiscount,
  };
}
