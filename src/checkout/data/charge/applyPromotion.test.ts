/*
 * Applies a percentage, a fixed amount and the percentage again to one bill, and checks the
 * order's discount after each. Every step reloads the bill and makes a new offer from it, because
 * an offer carries amounts worked out for the bill as it stood.
 */
import { expect, test } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import { createOrderingRestaurant, orderDetails } from "#dev/testing/testOrders.ts";
import { serveTable } from "#dev/testing/testPayments.ts";
import { offerPromotion } from "../../rules/charge/promotionOffer.ts";
import { applyPromotion } from "./applyPromotion.ts";
import { loadChargeBill } from "./loadChargeBill.ts";

test("promotions add up, also one that is applied again", async () => {
  const db = await createOrderingRestaurant();
  const { orderId } = await serveTable(db);
  await seedRows(
    db,
    "promotions",
    { id: "tenth", name: "Vecinos", type: "percent_order", value: 10, active: 1 },
    { id: "fixed", name: "Martes", type: "fixed_order", value: 2000, active: 1 },
  );

  async function discountAfter(promotionId: string): Promise<number> {
    const bill = (await loadChargeBill(db, orderId)) ?? expect.unreachable();
    const promotion =
      bill.engagementOptions.promotions.find(({ id }) => id === promotionId) ?? expect.unreachable();
    // Besides applying the promotion, the helper checks that a failure part way leaves nothing
    // behind.
    await expectAllOrNothing(db, () => applyPromotion(db, offerPromotion(bill, promotion), "user_cashier"));
    return (await orderDetails(db, orderId)).orderDiscountAmount;
  }

  expect(await discountAfter("tenth")).toBe(1500);
  expect(await discountAfter("fixed")).toBe(3500);
  // The percentage gives 1500 both times, so it is taken from the 15000 before discounts: 1500 +
  // 2000 + 1500 = 5000.
  expect(await discountAfter("tenth")).toBe(5000);
  // The reason names the promotion applied last; the earlier names are not collected.
  expect((await orderDetails(db, orderId)).orderDiscountReason).toBe("Promocion: Vecinos");
});
