/*
 * Pins the rules for charging, order and ticket statuses, removing lines, cancelling payments and
 * numbering orders. They are plain functions, so each case passes literal input and compares the
 * result or the error text, with no setup and no state shared between cases.
 */
import { expect, it } from "vitest";
import { deriveKitchenTicketStatus } from "./kitchen/kitchenTicketStatus.ts";
import { formatOrderFolio, nextOrderFolio } from "./orderFolio.ts";
import {
  assertPaymentCanBeCancelled,
  canChargeOrderLines,
  getChargeBlockedByServiceReason,
  getOrderLineRemovalAction,
  getOrderStatusAfterLineChange,
  getOrderStatusAfterPaymentChange,
} from "./orderStatusRules.ts";

// Cancelled lines are dropped first, so an order with nothing else has nothing to charge, takeout
// or not. A table is held back by lines not yet served, drafts included, with a singular and a
// plural text. Takeout may pay while its lines are still drafts.
it.each([
  [["served", "cancelled"], "table", null],
  [["draft", "sent"], "takeout", null],
  [["cancelled"], "takeout", "La cuenta no tiene productos por cobrar."],
  [["served", "ready"], "table", "Marca como servido el producto pendiente antes de cobrar."],
  [["served", "sent", "draft"], "table", "Marca como servidos los 2 productos pendientes antes de cobrar."],
] as const)("charging lines %j of a %s order: %s", (statuses, serviceType, reason) => {
  const lines = statuses.map((status) => ({ status }));
  expect(getChargeBlockedByServiceReason(lines, serviceType)).toBe(reason);
  expect(canChargeOrderLines(lines, serviceType)).toBe(reason === null);
});

// A line change leaves a paid order paid while it has active lines. After a payment change one
// cent of balance is enough for ready_for_payment, and having no active lines outweighs a balance
// of zero.
it("an order's status follows its lines and its balance", () => {
  expect(getOrderStatusAfterLineChange({ currentStatus: "paid", hasActiveLines: true })).toBe("paid");
  expect(getOrderStatusAfterLineChange({ currentStatus: "cancelled", hasActiveLines: true })).toBe("open");
  expect(getOrderStatusAfterLineChange({ currentStatus: "sent", hasActiveLines: false })).toBe("cancelled");
  expect(getOrderStatusAfterPaymentChange({ balanceDue: 0, hasActiveLines: true })).toBe("paid");
  expect(getOrderStatusAfterPaymentChange({ balanceDue: 1, hasActiveLines: true })).toBe("ready_for_payment");
  expect(getOrderStatusAfterPaymentChange({ balanceDue: 0, hasActiveLines: false })).toBe("cancelled");
});

// The first row has no paid amount, which counts as zero. The third shows that a paid amount locks
// even a draft.
it.each([
  [{ status: "draft" }, "delete_draft"],
  [{ status: "sent", paidAmount: 0 }, "cancel_with_authorization"],
  [{ status: "draft", paidAmount: 1 }, "locked"],
  [{ status: "cancelled" }, "locked"],
] as const)("removing line %j is %s", (line, action) => {
  expect(getOrderLineRemovalAction(line)).toBe(action);
});

// The cancelled payment also has amount 0, so its message proves that the status is checked before
// the amount.
it("a payment can be cancelled once, and only if it has an amount", () => {
  expect(() => assertPaymentCanBeCancelled({ status: "approved", amount: 1 })).not.toThrow();
  expect(() => assertPaymentCanBeCancelled({ status: "cancelled", amount: 0 })).toThrow("ya esta cancelado");
  expect(() => assertPaymentCanBeCancelled({ status: "approved", amount: 0 })).toThrow("no tiene importe");
});

// A sent line beside a served one leaves the ticket new, but beside a ready one it makes it
// cooking.
it.each([
  [["draft"], "new"],
  [["served", "sent"], "new"],
  [["in_preparation", "sent"], "cooking"],
  [["ready", "sent"], "cooking"],
  [["ready", "served"], "ready"],
  [["served", "cancelled"], "served"],
] as const)("a ticket with lines %j is %s", (lines, status) => {
  expect(deriveKitchenTicketStatus(lines)).toBe(status);
});

// Before one is added, -3 is raised to 0 and 5.7 cut to 5, which gives 1 and 6. A folio of 0
// counts as none, and 1050 is longer than the padding, so it stays whole.
it("folios count from 1 and show three digits, or the end of the id", () => {
  expect([null, -3, 5.7].map(nextOrderFolio)).toEqual([1, 1, 6]);
  const shown = [7, 12.9, 1050, 0, null].map((folio) => formatOrderFolio(folio, "order_x8f2qa"));
  expect(shown).toEqual(["007", "012", "1050", "F2QA", "F2QA"]);
});
