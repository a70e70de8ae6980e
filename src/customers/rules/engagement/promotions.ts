import { nowIso as currentInstant, parseInstant } from "#src/lib/dates.ts";
import { roundHalfUp, wholeAmount } from "#src/lib/numbers.ts";

type PromotionType = "percent_order" | "fixed_order";

export interface PromotionRules {
  active: boolean;
  type: PromotionType;
  /** A percentage or cents, according to the type. */
  value: number;
  startsAt?: string | null;
  endsAt?: string | null;
}

/** Both bounds are inclusive, and one that is missing or unreadable sets no limit. */
export function isPromotionActive(
  promotion: Pick<PromotionRules, "active" | "startsAt" | "endsAt">,
  nowIso = currentInstant(),
): boolean {
  const now = parseInstant(nowIso);
  if (!promotion.active || now === null) return false;
  return now >= (parseInstant(promotion.startsAt) ?? now) && now <= (parseInstant(promotion.endsAt) ?? now);
}

/** A percentage is taken on the whole subtotal, then capped at what earlier discounts left. */
export function calculatePromotionDiscount(order: {
  promotion: PromotionRules;
  subtotal: number;
  existingDiscount?: number;
  nowIso?: string;
}): number {
  const { promotion } = order;
  if (!isPromotionActive(promotion, order.nowIso)) return 0;
  const subtotal = wholeAmount(order.subtotal);
  const value = wholeAmount(promotion.value);
  const room = Math.max(0, subtotal - wholeAmount(order.existingDiscount));
  const discount = promotion.type === "percent_order" ? roundHalfUp((subtotal * value) / 100) : value;
  return Math.min(room, discount);
}
