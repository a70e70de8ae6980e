/*
 * Runs payments against a local database created for each test, from registering and terminal
 * approval to annulment and closing with nothing owed. Each case calls the real operations, then
 * reads the tables back to check the order, cash, stock, loyalty and gift card effects. Most
 * amounts follow from a served table with tacos at 10000 and a beer at 5000. The charging
 * restaurant has an open cash shift and the ordering one has none, which decides whether money can
 * be booked.
 */
import { describe, expect, test } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import { march, setClock } from "#dev/testing/testCash.ts";
import {
  auditTrail,
  createOrderingRestaurant,
  expectNoChange,
  expectRefusal,
  orderDetails,
  rowsOf,
  sendOrder,
  stockOf,
  tableStatus,
  takeOrder,
} from "#dev/testing/testOrders.ts";
import {
  assignCustomer,
  createChargingRestaurant,
  pay,
  seedGiftCard,
  serveTable,
} from "#dev/testing/testPayments.ts";
import { markOrderLineServed } from "#src/orders/data/kitchen/serving.ts";
import { applyOrderDiscount } from "#src/orders/data/lines/discounts.ts";
import { cancelOrderLineWithReason } from "#src/orders/data/lines/lineCancellation.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { updateById } from "#src/store/database/sql.ts";
import type { PaymentRegistration } from "../../rules/payments/paymentRecords.ts";
import { cancelOrderPayment } from "./cancelPayment.ts";
import { closeCoveredOrder } from "./closeCoveredOrder.ts";
import { approvePendingIntegratedPayment, closeOrderWithPayment } from "./registerPayment.ts";

const BY_MANAGER = { reason: "Ajuste", authorizedByUserId: "user_manager" };
/**
 * The spaces around the reference matter: approve looks the payment up by the bare mp_1, so each
 * test that approves also depends on the reference being trimmed.
 */
const ON_TERMINAL = { method: "integrated_card", externalReference: " mp_1 " } as const;

const approve = (db: LocalDatabase, orderId: string) =>
  approvePendingIntegratedPayment(db, {
    orderId,
    externalReference: "mp_1",
    authorizedByUserId: "user_cashier",
  });

/**
 * Amounts come in the order of the bill's lines, tacos first and beer second on a served table.
 */
const paidPerLine = async (db: LocalDatabase, orderId: string) =>
  (await orderDetails(db, orderId)).lines.map((line) => line.paidAmount);

describe("a payment", () => {
  test("that settles the bill books the sale, closes the order and frees the table, or does none of it", async () => {
    const db = await createChargingRestaurant();
    const { orderId } = await serveTable(db);
    await assignCustomer(db, orderId);

    // Far more is offered than is owed: 15000 of products plus the 1500 tip make 16500, and the
    // payment is cut to that.
    const result = await expectAllOrNothing(db, () => pay(db, orderId, { amount: 99_000, tipAmount: 1500 }));

    expect(result).toMatchObject({ status: "paid", balanceDue: 0 });
    const { order, payments } = await orderDetails(db, orderId);
    expect(order).toMatchObject({
      status: "paid",
      subtotal: 15000,
      tip: 1500,
      total: 16500,
      closed_at: payments[0]?.createdAt,
    });
    expect(payments).toMatchObject([
      { amount: 16500, tipAmount: 1500, status: "approved", syncStatus: "pending" },
    ]);
    expect(await paidPerLine(db, orderId)).toEqual([10000, 5000]);
    expect(await rowsOf(db, "cash_movements")).toMatchObject([
      { type: "sale", method: "cash", amount: 16500, order_id: orderId },
    ]);
    // The points come from the 15000 subtotal, so the 1500 tip earns nothing.
    expect(await rowsOf(db, "customer_loyalty_accounts")).toMatchObject([
      { points_balance: 1500, lifetime_points: 1500 },
    ]);
    expect(await tableStatus(db, "table_1")).toBe("free");
    expect((await auditTrail(db)).at(-1)).toMatchObject({
      action: "order.payment.registered",
      reason: "Efectivo",
      metadata: { amount: 16500, tipAmount: 1500, selectedLines: 0, giftCardId: null, status: "approved" },
    });
  });

  test("keeps its tip off the lines", async () => {
    const db = await createChargingRestaurant();
    const { orderId } = await serveTable(db);
    // Of the 11000, 1500 is tip and 9500 is left for products. The tacos at 10000 take all of it,
    // and the beer gets nothing.
    await pay(db, orderId, { amount: 11000, tipAmount: 1500 });
    expect(await paidPerLine(db, orderId)).toEqual([9500, 0]);
  });

  test.for([{ method: "cash" }, ON_TERMINAL] as const)(
    "is stored as it was taken, though the order comes from elsewhere without a $method payment's tip",
    async (earlier) => {
      const db = await createChargingRestaurant();
      const { orderId } = await serveTable(db);
      await pay(db, orderId, { ...earlier, amount: 2000, tipAmount: 2000 });
      // Imitates an order row that arrives without the earlier tip. That first payment was all
      // tip, so it must not count towards the products: taking its 2000 off 15000 plus the new
      // 1500 would leave 14500 and cut the second payment short.
      await updateById(db, "orders", orderId, { tip: 0, total: 15000 });

      const result = await pay(db, orderId, { amount: 16500, tipAmount: 1500 });
      expect(result).toMatchObject({ status: "paid", balanceDue: 0 });
      const { payments } = await orderDetails(db, orderId);
      expect(payments.map(({ amount }) => amount)).toEqual([2000, 16500]);
    },
  );

  test("goes to the chosen lines, else to the oldest, and an order discount leaves the last ones short", async () => {
    const db = await createChargingRestaurant();
    const { orderId, beer } = await serveTable(db);
    await applyOrderDiscount(db, { orderId, amount: 3000, ...BY_MANAGER });

    // The empty id is ignored and the beer takes the full 5000. The discount brings the bill from
    // 15000 to 12000, so 7000 remains due.
    const first = await pay(db, orderId, { method: "transfer", amount: 5000, lineIds: ["", beer] });
    expect(first).toMatchObject({ status: "partial", balanceDue: 7000 });
    expect(await paidPerLine(db, orderId)).toEqual([0, 5000]);
    expect(await tableStatus(db, "table_1")).toBe("bill");

    // Without an amount, the whole balance of 7000 is charged. The tacos end 3000 short of their
    // 10000 price, which is exactly the discount, and the bill is closed all the same.
    await closeOrderWithPayment(db, { orderId, method: "cash", authorizedByUserId: "user_cashier" });
    expect(await paidPerLine(db, orderId)).toEqual([7000, 5000]);
    expect(await rowsOf(db, "payments")).toMatchObject([{ status: "registered_external" }, { amount: 7000 }]);
    await expectRefusal(db, () => pay(db, orderId), "La cuenta no tiene saldo pendiente.");
  });

  test("in advance serves a takeout order's lines and tickets and deducts their stock", async () => {
    const db = await createChargingRestaurant();
    const { orderId } = await sendOrder(db, { serviceType: "takeout" }, "item_tacos");
    // A partial payment of 4000 on a bill of 10000 leaves the line in the kitchen. Only the next
    // one, which covers the rest, marks line and ticket as served.
    await pay(db, orderId, { amount: 4000 });
    expect(await rowsOf(db, "order_lines")).toMatchObject([{ status: "sent" }]);

    await pay(db, orderId);
    expect(await rowsOf(db, "order_lines")).toMatchObject([{ status: "served" }]);
    expect(await rowsOf(db, "kitchen_tickets")).toMatchObject([{ status: "served" }]);
    expect(await stockOf(db, "ing_meat")).toBe(9.75);
  });

  test("takes what a gift card has, found by a loosely typed code", async () => {
    const db = await createChargingRestaurant();
    const { orderId } = await serveTable(db);
    await seedGiftCard(db, 3000);

    // An amount of 0 is no refusal for a gift card: the card's whole 3000 is taken, leaving 12000
    // of the 15000. The typed code is stored without spaces or hyphen and in capitals.
    const result = await pay(db, orderId, { method: "gift_card", giftCardCode: " ab-12 cd ", amount: 0 });

    expect(result).toMatchObject({ status: "partial", balanceDue: 12000 });
    expect(await rowsOf(db, "payments")).toMatchObject([{ amount: 3000, external_reference: "AB12CD" }]);
    expect(await rowsOf(db, "gift_cards")).toMatchObject([
      { current_balance: 0, status: "redeemed", sync_status: "pending" },
    ]);
    expect(await rowsOf(db, "gift_card_movements")).toMatchObject([
      { type: "redemption", amount: 3000, balance_after: 0 },
    ]);
  });

  test("of a delivery waits for the hand-over and earns for the customer it went to", async () => {
    const db = await createChargingRestaurant();
    const { orderId } = await sendOrder(db, { serviceType: "takeout" }, "item_tacos");
    await updateById(db, "orders", orderId, { service_type: "delivery" });
    await seedRows(db, "customers", { id: "customer_1" });
    // The customer is set on the delivery details, so the points checked at the end must reach
    // them from there.
    await seedRows(db, "order_delivery_details", {
      order_id: orderId,
      customer_id: "customer_1",
      delivery_status: "delivered",
    });
    // At one point per 3000 spent, the bill of 10000 earns 3, with the fraction dropped.
    await db.runAsync("UPDATE loyalty_programs SET spend_amount_per_point = 3000");
    // The delivery details already say delivered, yet the charge is refused: what lets it through
    // is the order's own status, changed next.
    await expectRefusal(db, () => pay(db, orderId), "Marca la entrega como entregada antes de cobrar.");

    await updateById(db, "orders", orderId, { status: "ready_for_payment" });
    // A dish that another device added meanwhile is sent without undoing the hand-over.
    await db.runAsync("UPDATE order_lines SET status = 'draft'");
    await sendOrder(db, { orderId });
    await pay(db, orderId);
    expect(await rowsOf(db, "loyalty_ledger")).toMatchObject([
      { customer_id: "customer_1", points_delta: 3, amount_basis: 10000 },
    ]);
  });

  test("that is refused writes nothing", async () => {
    // No shift is open here, so a case that fails with another message shows that its check comes
    // before the one for the shift.
    const db = await createOrderingRestaurant();
    const { orderId } = await serveTable(db);
    const unserved = await sendOrder(db, { tableId: "table_2" }, "item_tacos");
    await seedRows(db, "branches", { id: "branch_other" });
    await seedGiftCard(db, 100, { id: "void", code: "A", status: "void" });
    await seedGiftCard(db, 100, { id: "foreign", code: "B", branch_id: "branch_other" });
    await seedGiftCard(db, 0, { id: "empty", code: "C" });

    // Each entry overrides part of a payment that is otherwise valid. The empty override comes
    // last and gets as far as the missing shift. In the case with both an id and a code, the code
    // belongs to another branch's card, and the message proves that the id was used.
    const refusals: [Partial<PaymentRegistration>, string][] = [
      [{ orderId: "gone" }, "La orden no existe."],
      [{ lineIds: ["gone"] }, "Selecciona productos activos para cobrar."],
      [{ orderId: unserved.orderId }, "Marca como servido el producto pendiente antes de cobrar."],
      [
        { method: "external_card", statusOverride: "approved" },
        "El estado de pago no es valido para este método.",
      ],
      [{ method: "gift_card" }, "Selecciona una gift card valida."],
      [{ method: "gift_card", giftCardId: "void", giftCardCode: "B" }, "La gift card no esta activa."],
      [{ method: "gift_card", giftCardId: "foreign" }, "La gift card pertenece a otra sucursal."],
      [{ method: "gift_card", giftCardId: "empty" }, "La gift card no tiene saldo disponible."],
      [{ amount: 0 }, "La cuenta no tiene saldo pendiente."],
      [
        { authorizedByUserId: "user_kitchen" },
        "Esta acción requiere autorización de Propietario, Administrador, Gerente, Cajero o Mesero.",
      ],
      [{}, "Abre caja antes de registrar cobros."],
    ];
    for (const [payment, message] of refusals)
      await expectRefusal(db, () => pay(db, orderId, payment), message);
  });
});

describe("a terminal payment", () => {
  test("waits without a shift, and its approval needs one", async () => {
    const db = await createOrderingRestaurant();
    const { orderId } = await serveTable(db);

    // The terminal is asked for 15000 plus the 1000 tip. The balance stays at 16000, because a
    // pending payment covers nothing yet, but its tip is already on the order.
    const result = await pay(db, orderId, { ...ON_TERMINAL, tipAmount: 1000 });

    expect(result).toMatchObject({ status: "pending_integrated", balanceDue: 16000 });
    expect(await rowsOf(db, "orders")).toMatchObject([{ status: "ready_for_payment", tip: 1000 }]);
    expect(await rowsOf(db, "cash_movements")).toEqual([]);
    await expectRefusal(db, () => approve(db, orderId), "Abre caja antes de registrar cobros.");
  });

  test("is completed in place and in full, although the balance has fallen below it", async () => {
    const db = await createChargingRestaurant();
    const { orderId } = await serveTable(db);
    const { paymentId } = await pay(db, orderId, { ...ON_TERMINAL, tipAmount: 1000 });
    // The cash lowers the balance from 16000 to 11000 while the terminal still holds a request for
    // 16000. Approval must book the amount the terminal took, not the smaller balance.
    await pay(db, orderId, { amount: 5000 });

    // Two approvals started together must complete the payment once: the first gives the result,
    // the second finds nothing pending and gives null. The cash movements below hold a single
    // 16000.
    const results = await Promise.all([approve(db, orderId), approve(db, orderId)]);

    expect(results).toEqual([{ paymentId, status: "paid", balanceDue: 0 }, null]);
    expect(await rowsOf(db, "payments")).toMatchObject([
      { amount: 16000, tip_amount: 1000, status: "approved" },
      { amount: 5000 },
    ]);
    expect(await rowsOf(db, "cash_movements")).toMatchObject([
      { amount: 5000 },
      { amount: 16000, method: "integrated_card" },
    ]);
    expect(await rowsOf(db, "orders")).toMatchObject([{ status: "paid", tip: 1000 }]);
  });

  test("that comes through a day after the bill was paid in cash leaves the sale on its day", async () => {
    const db = await createChargingRestaurant();
    setClock(march("10 22:00"));
    const { orderId } = await serveTable(db);
    await pay(db, orderId, ON_TERMINAL);
    await pay(db, orderId);
    // The cash payment closed the order at 22:00, and the approval comes three hours later on the
    // next date. Closing again would move the sale to the 11th.
    setClock(march("11 01:00"));

    await approve(db, orderId);

    expect(await rowsOf(db, "orders")).toMatchObject([{ status: "paid", closed_at: march("10 22:00") }]);
  });

  test("is booked even when the bill lost all its lines meanwhile", async () => {
    const db = await createChargingRestaurant();
    const { orderId, tacos, beer } = await serveTable(db);
    await pay(db, orderId, ON_TERMINAL);
    for (const lineId of [tacos, beer])
      await cancelOrderLineWithReason(db, { lineId, wasPrepared: true, ...BY_MANAGER });

    // The terminal has taken 15000, so the money must be booked even with no line left to carry
    // it. The order stays cancelled and is not turned into a paid one.
    await approve(db, orderId);

    expect(await rowsOf(db, "cash_movements")).toMatchObject([{ amount: 15000 }]);
    expect(await rowsOf(db, "orders")).toMatchObject([{ status: "cancelled" }]);
  });

  test("keeps its lines until it is approved, while others are still in the kitchen", async () => {
    const db = await createChargingRestaurant();
    const { orderId, lineIds } = await sendOrder(db, { tableId: "table_1" }, "item_tacos", "item_beer");
    const beer = lineIds[1] ?? "";
    await markOrderLineServed(db, beer);
    // Only the chosen beer has to be served, so the tacos still in the kitchen do not block this
    // charge.
    await pay(db, orderId, { ...ON_TERMINAL, amount: 5000, lineIds: [beer] });

    expect(await approve(db, orderId)).toMatchObject({ status: "partial", balanceDue: 10000 });
    expect(await paidPerLine(db, orderId)).toEqual([0, 5000]);
    // The approval used up the remembered selection: the 5000 went to the beer, and no key for it
    // is left behind.
    expect(await rowsOf(db, "schema_meta WHERE key LIKE 'pending_payment%'")).toEqual([]);
  });

  test("that was annulled is not approved", async () => {
    const db = await createOrderingRestaurant();
    const { orderId } = await serveTable(db);
    const { paymentId } = await pay(db, orderId, { ...ON_TERMINAL, tipAmount: 1000 });
    // This works without an open shift, because a pending payment has no cash to refund. The tip
    // of 1000 leaves the order as well, which brings the total back from 16000 to 15000.
    await cancelOrderPayment(db, { paymentId, ...BY_MANAGER });

    expect(await expectNoChange(db, () => approve(db, orderId))).toBeNull();
    expect(await rowsOf(db, "orders")).toMatchObject([{ tip: 0, total: 15000 }]);
  });
});

test("a bill closes without a payment only when nothing is owed or awaited", async () => {
  const db = await createOrderingRestaurant();
  const { orderId } = await takeOrder(db, { serviceType: "takeout" }, "item_tacos");
  const close = () => closeCoveredOrder(db, { orderId, authorizedByUserId: "user_cashier" });
  const changed = "La cuenta cambio. Revisa el saldo antes de cobrar.";
  // Nothing has been paid or discounted yet, so the full 10000 is owed.
  await expectRefusal(db, close, changed);
  const { paymentId } = await pay(db, orderId, ON_TERMINAL);
  await applyOrderDiscount(db, { orderId, amount: 10000, ...BY_MANAGER });
  // The discount brings the total to 0, but the terminal may still take money, so the close is
  // refused with the same message.
  await expectRefusal(db, close, changed);
  // Deleting the row directly removes the awaited payment without going through a cancellation, so
  // the close that follows is judged on the zero balance alone.
  await db.runAsync("DELETE FROM payments WHERE id = ?", paymentId);

  await expectAllOrNothing(db, close);

  expect(await rowsOf(db, "orders")).toMatchObject([
    { status: "paid", total: 0, closed_at: expect.any(String) },
  ]);
  // Settling without a payment still deducts the stock, while the check below finds no payment and
  // no cash movement.
  expect(await stockOf(db, "ing_meat")).toBe(9.75);
  expect([...(await rowsOf(db, "payments")), ...(await rowsOf(db, "cash_movements"))]).toEqual([]);
});
