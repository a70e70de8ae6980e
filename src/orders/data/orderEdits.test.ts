/*
 * Checks which edits an order accepts and what they leave behind: quantities, guests and
 * discounts. Each test builds an order with the helpers, brings a line, payment or order into some
 * state, and then runs the edit. A refusal is matched by the exact message staff would see. The
 * totals rest on tacos at 10000 and a beer at 5000.
 */
import { beforeEach, describe, expect, it } from "vitest";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import {
  auditTrail,
  COMBO_WITH_BEER,
  createOrderingRestaurant,
  expectNoChange,
  expectRefusal,
  orderDetails,
  rowsOf,
  seedLinePayment,
  sendOrder,
  TACOS_WITH_CHEESE,
  tableStatus,
  takeOrder,
} from "#dev/testing/testOrders.ts";
import { updateById } from "#src/store/database/sql.ts";
import { applyOrderDiscount, applyOrderLineDiscount } from "./lines/discounts.ts";
import { loadOrderDetails } from "./orderDetails.ts";
import { updateOrderGuestCount, updateOrderLineQuantity } from "./orderEdits.ts";

let db: TestDatabase;

beforeEach(async () => {
  db = await createOrderingRestaurant();
});

/**
 * The spaces around the reason are deliberate: it must be stored trimmed, as "Promo".
 */
const promo = { reason: " Promo ", authorizedByUserId: "user_cashier" };

describe("changing a quantity", () => {
  it("deletes a line with all its parts, and cancels an order left empty", async () => {
    // Between them the two lines have modifiers, combo components, a discount and a payment, the
    // rows that deleting a line could leave orphaned.
    const order = await takeOrder(db, { tableId: "table_1" }, TACOS_WITH_CHEESE, COMBO_WITH_BEER);
    await applyOrderLineDiscount(db, { ...promo, lineId: order.lineId, amount: 500 });
    // A cancelled payment doesn't protect the line, unlike the counted one in the next test.
    await seedLinePayment(db, order, 100, "cancelled");

    // Half a unit is cut to 0, and 0 deletes the line. Removing the second line empties the order
    // and so cancels it.
    for (const lineId of order.lineIds) await updateOrderLineQuantity(db, lineId, 0.5);

    // Lists rows that point to a missing parent, so an empty result proves that no part outlived
    // its line.
    expect(await db.getAllAsync("PRAGMA foreign_key_check")).toEqual([]);
    expect(await orderDetails(db, order.orderId)).toMatchObject({
      order: { status: "cancelled", total: 0, closed_at: expect.any(String) },
      lines: [],
    });
    expect(await tableStatus(db, "table_1")).toBe("free");
    expect(await loadOrderDetails(db, { tableId: "table_1" })).toBeNull();
    // The line is gone by now, and editing it changes nothing.
    await expectNoChange(db, () => updateOrderLineQuantity(db, order.lineId, 2));
  });

  it("raises, but never lowers, a line that a payment covers", async () => {
    const order = await takeOrder(db, {}, "item_tacos");
    await seedLinePayment(db, order, 4000);

    // 3.7 is cut to 3, hence the total of 30000.
    await updateOrderLineQuantity(db, order.lineId, 3.7);

    expect((await orderDetails(db, order.orderId)).order.total).toBe(30000);
    // Neither a smaller quantity nor removal is allowed once money has been applied to the line.
    for (const quantity of [2, 0]) {
      const lower = () => updateOrderLineQuantity(db, order.lineId, quantity);
      await expectRefusal(db, lower, "No se puede cancelar una línea con pagos aplicados.");
    }
  });

  it("refuses a sent line", async () => {
    const { lineId } = await sendOrder(db, {}, "item_tacos");
    const raise = () => updateOrderLineQuantity(db, lineId, 2);
    await expectRefusal(db, raise, "Solo se pueden editar líneas antes de enviarlas.");
  });
});

it("a paid order keeps its total and its guests", async () => {
  const { orderId, lineId } = await takeOrder(db, { tableId: "table_1" }, "item_tacos");
  // 4.8 guests are kept as 4, the figure that must survive the later attempt.
  await updateOrderGuestCount(db, orderId, 4.8);
  await updateById(db, "orders", orderId, { status: "paid" });

  const closed = "La orden ya esta cerrada.";
  await expectRefusal(db, () => updateOrderLineQuantity(db, lineId, 2), closed);
  await expectRefusal(db, () => applyOrderDiscount(db, { ...promo, orderId, amount: 100 }), closed);
  await expectRefusal(db, () => applyOrderLineDiscount(db, { ...promo, lineId, amount: 100 }), closed);
  // Unlike the edits above, a new guest count on a closed order is ignored without an error.
  await updateOrderGuestCount(db, orderId, 9);
  expect((await orderDetails(db, orderId)).order.guest_count).toBe(4);
});

describe("discounts", () => {
  it("replace the earlier one of the order or of the line, and 0 removes it", async () => {
    const { orderId, lineId } = await takeOrder(db, {}, "item_tacos", "item_beer");
    await applyOrderLineDiscount(db, { ...promo, lineId, amount: 900 });
    // The fraction is dropped, so 250 takes the place of the earlier 900.
    await applyOrderLineDiscount(db, { ...promo, lineId, amount: 250.4 });
    await applyOrderDiscount(db, { ...promo, orderId, amount: 1000 });
    await applyOrderDiscount(db, { ...promo, orderId, amount: 500 });

    // 10000 + 5000 - 250 - 500 = 14250. Had the earlier discounts stayed, the total would be
    // lower.
    expect(await orderDetails(db, orderId)).toMatchObject({
      order: { total: 14250 },
      lines: [{ discountAmount: 250, discountReason: "Promo" }, { discountAmount: 0 }],
      orderDiscountAmount: 500,
      orderDiscountReason: "Promo",
    });

    // A negative amount works as 0. Removing a discount needs no reason, and the audit event gets
    // a standard one.
    await applyOrderDiscount(db, { ...promo, orderId, amount: -1, reason: "" });

    // Only the line's discount is left; removing the order's doesn't touch it.
    expect(await rowsOf(db, "order_adjustments")).toMatchObject([{ order_line_id: lineId }]);
    // Each application leaves its own event, replacements and the removal included: five in all,
    // in the order they were made.
    expect(await auditTrail(db)).toMatchObject([
      { action: "order.line.discount.applied", metadata: { orderId, amount: 900, scope: "line" } },
      { reason: "Promo", metadata: { amount: 250 } },
      { action: "order.discount.applied", actor: "user_cashier" },
      { metadata: { amount: 500, scope: "order" } },
      { reason: "Descuento de cuenta actualizado", metadata: { amount: 0 } },
    ]);
  });

  it("need a reason, and a manager above 100 pesos", async () => {
    const { orderId, lineId } = await takeOrder(db, {}, "item_tacos");
    // Exactly 10000, which is 100 pesos in centavos, still passes without a manager. One centavo
    // more doesn't.
    await applyOrderDiscount(db, { ...promo, orderId, amount: 10000 });

    const needsManager = "Esta acción requiere autorización de Propietario, Administrador o Gerente.";
    await expectRefusal(db, () => applyOrderDiscount(db, { ...promo, orderId, amount: 10001 }), needsManager);
    await expectRefusal(
      db,
      () => applyOrderLineDiscount(db, { ...promo, lineId, amount: 10001 }),
      needsManager,
    );
    // A reason made only of spaces counts as none, even for the smallest amount.
    const unexplained = () => applyOrderDiscount(db, { ...promo, orderId, amount: 1, reason: " " });
    await expectRefusal(db, unexplained, "Captura el motivo del descuento.");
  });

  it("are refused on a cancelled line, and on one that a counted payment covers", async () => {
    const order = await takeOrder(db, {}, "item_tacos");
    const discount = () => applyOrderLineDiscount(db, { ...promo, lineId: order.lineId, amount: 100 });
    // A pending terminal payment isn't counted yet, so the discount goes through.
    await seedLinePayment(db, order, 1000, "pending_integrated");
    await discount();

    await updateById(db, "order_lines", order.lineId, { status: "cancelled" });
    await expectRefusal(db, discount, "No se puede descontar una línea cancelada.");
    // The line is still cancelled, yet the message is now about payments: that check comes before
    // the one on the line's status.
    await seedLinePayment(db, order, 1000, "registered_external");
    await expectRefusal(db, discount, "No se puede descontar una línea con pagos aplicados.");
  });
});
