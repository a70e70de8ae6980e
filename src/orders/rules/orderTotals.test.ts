/*
 * Checks the arithmetic of an order's totals with worked examples in cents, then with random input
 * that must keep the sums consistent. The examples build their lines with a small helper and state
 * only what differs. A last table pins the status in which a new payment starts, which decides
 * whether it counts as received.
 */
import * as fc from "fast-check";
import { describe, expect, it } from "vitest";
import { calculateOrderTotals, getPaymentStatusForMethod, type OrderTotalsLine } from "./orderTotals.ts";

/**
 * One sent unit without a tax rate, so the default rate applies unless a case overrides it.
 */
function line(unitPrice: number, overrides: Partial<OrderTotalsLine> = {}): OrderTotalsLine {
  return { id: "line", quantity: 1, unitPrice, status: "sent", ...overrides };
}

describe("calculateOrderTotals", () => {
  // Gross is 10000 + 2 × 2500 = 15000, and the line discount leaves 14000. The order's 2000 is
  // split 9000 to 5000, leaving about 7714 and 4286 to tax, which hold 1064 and 591: 1655
  // together. Only 10000 + 2000 of the payments count, so 1500 of 13500 is still due.
  it("spreads the order discount before taking each line's tax, and counts only settled payments", () => {
    const lines = [line(10000, { discountAmount: 1000 }), line(2500, { quantity: 2 })];
    const payments = [
      { amount: 10000, status: "approved" },
      { amount: 2000, status: "registered_external" },
      { amount: 8000, status: "pending_integrated" },
      { amount: 8000, status: "cancelled" },
    ] as const;

    expect(calculateOrderTotals(lines, 1500, { orderDiscountAmount: 2000, payments })).toEqual({
      grossSubtotal: 15000,
      discount: 3000,
      subtotal: 12000,
      taxIncluded: 1655,
      tip: 1500,
      total: 13500,
      paid: 12000,
      balanceDue: 1500,
    });
  });

  // The tips of counted payments are the least the tip can be. It is 1000 in the three rounds, so
  // the total is 11000 and 6000 received leaves 5000.
  it("lets no tip pay for dishes, whatever the order still says of it", () => {
    const payments = [{ amount: 6000, tipAmount: 1000, status: "approved" }] as const;
    for (const tip of [0, 400, 1000]) {
      expect(calculateOrderTotals([line(10000)], tip, { payments }).balanceDue).toBe(5000);
    }
  });

  // The first line bears no tax. The second holds 10000 × 800 / 10800 = 740.74, rounded to 741.
  it("taxes each line at its own rate", () => {
    const lines = [line(10000, { taxRateBps: 0 }), line(10000, { taxRateBps: 800 })];
    expect(calculateOrderTotals(lines).taxIncluded).toBe(741);
  });

  // The 15000 is capped at its own line's 10000, so the 3000 line stays whole. The cancelled
  // line's 500 disappears with it.
  it("never lets one line's discount reach another line, and ignores cancelled lines", () => {
    const lines = [
      line(10000, { discountAmount: 15000 }),
      line(3000),
      line(7000, { status: "cancelled", discountAmount: 500 }),
    ];
    expect(calculateOrderTotals(lines)).toMatchObject({ grossSubtotal: 13000, discount: 10000, total: 3000 });
  });

  it("gives whole cents that add up, whatever it is given", () => {
    const anyAmount = fc.oneof(fc.integer({ min: -5000, max: 200_000 }), fc.double({ min: -1e6, max: 1e6 }));
    const anyLine = fc.record({
      id: fc.constant("line"),
      quantity: fc.integer({ min: 0, max: 20 }),
      unitPrice: fc.integer({ min: -5000, max: 100_000 }),
      taxRateBps: fc.constantFrom(0, 800, 1600, undefined),
      status: fc.constantFrom("draft", "served", "cancelled"),
      discountAmount: anyAmount,
    });
    // No payment here brings a pending tip. One that did would be left out of balanceDue, and the
    // last sum below would no longer hold.
    const anyPayment = fc.record({ amount: anyAmount, status: fc.constantFrom("approved", "cancelled") });

    fc.assert(
      fc.property(
        fc.array(anyLine),
        anyAmount,
        anyAmount,
        fc.array(anyPayment),
        (lines, tip, off, payments) => {
          const totals = calculateOrderTotals(lines, tip, { orderDiscountAmount: off, payments });
          expect(Object.values(totals).every((cents) => Number.isInteger(cents) && cents >= 0)).toBe(true);
          expect(totals.discount).toBeLessThanOrEqual(totals.grossSubtotal);
          expect(totals.taxIncluded).toBeLessThanOrEqual(totals.subtotal);
          expect(totals.paid + totals.balanceDue).toBe(totals.grossSubtotal - totals.discount + totals.tip);
        },
      ),
    );
  });
});

it.each([
  ["cash", "approved"],
  ["gift_card", "approved"],
  ["integrated_card", "pending_integrated"],
  ["transfer", "registered_external"],
] as const)("a new %s payment starts %s", (method, status) => {
  expect(getPaymentStatusForMethod(method)).toBe(status);
});
