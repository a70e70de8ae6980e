/*
 * Checks when a promotion is in force and what it takes off, with each case altering one ten
 * percent promotion.
 */
import { expect, test } from "vitest";
import { calculatePromotionDiscount, isPromotionActive, type PromotionRules } from "./promotions.ts";

const nowIso = "2026-03-10T12:00:00.000Z";
const tenPercent: PromotionRules = { active: true, type: "percent_order", value: 10 };

// A bound equal to now still counts, one millisecond beyond does not, and the unreadable "pronto"
// sets no limit.
test.each<[Partial<PromotionRules>, boolean]>([
  [{ startsAt: nowIso, endsAt: nowIso }, true],
  [{ startsAt: "pronto", endsAt: null }, true],
  [{ startsAt: "2026-03-10T12:00:00.001Z" }, false],
  [{ endsAt: "2026-03-10T11:59:59.999Z" }, false],
  [{ active: false }, false],
])("a promotion with %j is in force: %s", (changes, inForce) => {
  expect(isPromotionActive({ ...tenPercent, ...changes }, nowIso)).toBe(inForce);
});

test.each<[Partial<PromotionRules>, number, number, number]>([
  [{}, 1005, 0, 101],
  [{}, 10_000, 5000, 1000],
  [{}, 10_000, 9500, 500],
  [{}, 10_000, 12_000, 0],
  [{ value: 12.5 }, 10_000, 0, 1300],
  [{ type: "fixed_order", value: 2500 }, 10_000, 0, 2500],
  [{ active: false }, 10_000, 0, 0],
])("ten percent with %j, on %i less %i, gives %i", (changes, subtotal, existingDiscount, discount) => {
  const promotion = { ...tenPercent, ...changes };
  expect(calculatePromotionDiscount({ promotion, subtotal, existingDiscount, nowIso })).toBe(discount);
});
