/*
 * Checks which counts produce an insight, in what order, and which evidence key each suggested
 * action carries.
 */
import { expect, test } from "vitest";
import { buildBusinessAssistantInsights } from "./businessAssistant.ts";

test("each signal gives its insight, the most urgent first, tied to its own count", () => {
  // The counts all differ, so a key built from the wrong signal would show up in the comparison.
  const insights = buildBusinessAssistantInsights({
    pendingIntegratedPaymentCount: 1,
    lowMarginProductCount: 2,
    lowStockCount: 3,
    expiringGiftCardCount: 4,
    customersWithoutVisitCount: 5,
    activePromotionCount: 0,
  });
  expect(insights.map((insight) => [insight.severity, insight.action?.evidenceKey])).toEqual([
    ["critical", undefined],
    ["warning", "low-margin-products:2"],
    ["warning", "low-stock:3"],
    ["warning", "expiring-gift-cards:4"],
    ["info", "customers-without-visit:5"],
    ["info", "active-promotions:0"],
  ]);
});

test("a quiet restaurant with a promotion running gets none", () => {
  // The low margin count is left out here, because that signal is optional and its absence must
  // give no insight.
  const quiet = {
    pendingIntegratedPaymentCount: 0,
    lowStockCount: 0,
    expiringGiftCardCount: 0,
    customersWithoutVisitCount: 0,
  };
  expect(buildBusinessAssistantInsights({ ...quiet, activePromotionCount: 1 })).toEqual([]);
});
