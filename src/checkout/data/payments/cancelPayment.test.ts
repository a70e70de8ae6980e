/*
 * Checks that undoing money on a bill, by annulling a payment, reopening a settled bill or closing
 * a covered one, leaves the order, cash movements, gift card, points and table in agreement. A
 * test builds its own restaurant database, serves a table whose bill comes to 15000, drives the
 * data functions and reads the rows back. Fixed scenarios come first, and the last test runs
 * random till work on one bill and compares the books afterwards. Order matters throughout: a
 * payment has to exist before it can be annulled, and a bill has to be settled before it can be
 * reopened.
 */
import * as fc from "fast-check";
import { expect, test } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import { march, setClock } from "#dev/testing/testCash.ts";
import {
  auditTrail,
  expectRefusal,
  orderDetails,
  rowsOf,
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
import { localDayBounds } from "#src/lib/dates.ts";
import { MXN } from "#src/lib/money.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { applyOrderDiscount } from "#src/orders/data/lines/discounts.ts";
import { cancelOrderLineWithReason } from "#src/orders/data/lines/lineCancellation.ts";
import { loadClosedTableOrderSummaries } from "#src/orders/data/lists/closedOrders.ts";
import { countOverpaidBills } from "#src/orders/data/lists/overpaidBills.ts";
import { loadPrintOrder } from "#src/printing/data/printOrder.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { selectValue, updateById } from "#src/store/database/sql.ts";
import { isCountedPayment } from "#src/store/rules/orderVocabulary.ts";
import { describeOpenPayments, describeOverpaidBills } from "../../rules/charge/chargeNotices.ts";
import { overpaidAmount } from "../../rules/payments/paymentRules.ts";
import { cancelOrderPayment } from "./cancelPayment.ts";
import { closeCoveredOrder } from "./closeCoveredOrder.ts";
import { approvePendingIntegratedPayment } from "./registerPayment.ts";
import { reopenPaidOrder } from "./reopenOrder.ts";

/**
 * The spaces around the reason matter: the gift card movement must store it trimmed, which the
 * first test compares with "Pago duplicado".
 */
const BY_MANAGER = { reason: " Pago duplicado ", authorizedByUserId: "user_manager" };
/**
 * Annulling and reopening must both refuse a cashier with this same sentence.
 */
const MANAGERS_ONLY = "Esta acción requiere autorización de Propietario, Administrador o Gerente.";
const WITH_GIFT_CARD = { method: "gift_card", giftCardId: "gift_1" } as const;
/**
 * Such a payment does not count as money received, yet its tip of 1000 stays in the order's tip
 * until the payment is cancelled.
 */
const DECLINED = { method: "integrated_card", tipAmount: 1000 } as const;
/**
 * Net money in the register's books: sales add, every other type of movement subtracts. TOTAL
 * gives 0 when there are no rows, where SUM would give NULL, so a bill without any booked money
 * still compares as a number.
 */
const BOOKED = "SELECT TOTAL(CASE type WHEN 'sale' THEN amount ELSE -amount END) FROM cash_movements";

/**
 * The changes are spread last, so a case can replace the reason or the authorizing user and keep
 * the rest.
 */
const annul = (db: LocalDatabase, paymentId: string, changes = {}) =>
  cancelOrderPayment(db, { paymentId, ...BY_MANAGER, ...changes });

test("annulling returns the money, the tip, the card's balance and the points, and paying again earns once", async () => {
  const db = await createChargingRestaurant();
  const { orderId } = await serveTable(db);
  await assignCustomer(db, orderId);
  // Exactly the bill plus its tip, 15000 + 1500, so the payment empties the card and the annulment
  // has to bring back both parts.
  await seedGiftCard(db, 16500);
  const { paymentId } = await pay(db, orderId, { ...WITH_GIFT_CARD, tipAmount: 1500 });
  // Marked as synced so that the later "pending" proves the annulment queued the changed row for
  // sync again.
  await db.runAsync("UPDATE loyalty_ledger SET sync_status = 'synced'");

  const result = await expectAllOrNothing(db, () => annul(db, paymentId));

  expect(result).toEqual({ orderId, orderStatus: "ready_for_payment", balanceDue: 15000 });
  expect(await rowsOf(db, "orders")).toMatchObject([{ tip: 0, total: 15000, closed_at: null }]);
  expect(await tableStatus(db, "table_1")).toBe("bill");
  // Row 0 is the sale. The refund is a second movement beside it, so the books keep both and net
  // to zero.
  expect((await rowsOf(db, "cash_movements"))[1]).toMatchObject({
    type: "refund",
    method: "gift_card",
    amount: 16500,
  });
  expect(await rowsOf(db, "gift_cards")).toMatchObject([{ current_balance: 16500, status: "active" }]);
  expect((await rowsOf(db, "gift_card_movements"))[1]).toMatchObject({
    type: "adjust",
    amount: 16500,
    reason: "Pago duplicado",
  });
  // One expected row means that the points were taken back in the existing ledger entry and no
  // second entry was added. The balance falls to 0 while the lifetime points stay at 1500.
  expect(await rowsOf(db, "loyalty_ledger")).toMatchObject([{ points_delta: 0, sync_status: "pending" }]);
  expect(await rowsOf(db, "customer_loyalty_accounts")).toMatchObject([
    { points_balance: 0, lifetime_points: 1500 },
  ]);
  expect((await auditTrail(db)).at(-1)).toMatchObject({
    action: "order.payment.cancelled",
    metadata: { previousStatus: "approved", orderStatus: "ready_for_payment" },
  });

  // Paying, reopening and closing again passes through settlement twice for the same order. The
  // ledger must still hold one entry of 1500, not 3000.
  await pay(db, orderId);
  await reopenPaidOrder(db, { orderId, ...BY_MANAGER });
  await closeCoveredOrder(db, { orderId, ...BY_MANAGER });
  expect(await rowsOf(db, "loyalty_ledger")).toMatchObject([{ points_delta: 1500 }]);
  expect(await rowsOf(db, "customer_loyalty_accounts")).toMatchObject([{ points_balance: 1500 }]);
});

test("money given back to a gift card can be spent, though the card was voided meanwhile", async () => {
  const db = await createChargingRestaurant();
  await seedGiftCard(db, 20000);
  const { paymentId } = await pay(db, (await serveTable(db)).orderId, WITH_GIFT_CARD);
  // Paying left 5000 on the card before it was voided. Restoring the balance without the status
  // would leave the customer 20000 that cannot be spent.
  await updateById(db, "gift_cards", "gift_1", { status: "void" });

  await annul(db, paymentId);

  expect(await rowsOf(db, "gift_cards")).toMatchObject([{ current_balance: 20000, status: "active" }]);
});

test("a declined card is listed first on any closed bill, however old, until it is annulled", async () => {
  const db = await createChargingRestaurant();
  const closed_at = "2020-01-01T18:00:00.000Z";
  const declined = new Map<string, string>();
  for (const kind of ["takeout", "delivery", "cancelled", "table"]) {
    const { orderId, tacos, beer } = await serveTable(db);
    declined.set(orderId, (await pay(db, orderId, DECLINED)).paymentId);
    if (kind !== "cancelled") await pay(db, orderId);
    // With both dishes cancelled nothing is left to charge, so this bill ends as cancelled with a
    // total of 0 while the declined card still hangs on it.
    for (const lineId of kind === "cancelled" ? [tacos, beer] : [])
      await cancelOrderLineWithReason(db, { lineId, wasPrepared: true, ...BY_MANAGER });
    // The other two kinds keep the table and service type they were served with.
    const toGo = kind === "takeout" || kind === "delivery" ? { service_type: kind, table_id: null } : {};
    await updateById(db, "orders", orderId, { closed_at, ...toGo });
  }
  const recent = await serveTable(db);
  await pay(db, recent.orderId);
  // This bill is still open, so despite its declined card it must not appear among the closed
  // ones.
  await pay(db, (await serveTable(db)).orderId, DECLINED);
  const listed = async (limit: number) =>
    (await loadClosedTableOrderSummaries(db, { limit })).map(({ id }) => id);

  // The limit does not cut off bills with a declined card: with a limit of 1 the list still holds
  // those four, newest first, and then the one recent bill.
  for (const limit of [1, 60])
    expect(await listed(limit)).toEqual([...[...declined.keys()].reverse(), recent.orderId]);

  // Annulling a declined card moves no cash, so it has to work without an open register. An
  // approved payment is refused in that state.
  await db.runAsync("UPDATE cash_shifts SET status = 'closed'");
  for (const paymentId of declined.values()) await annul(db, paymentId);
  expect(await listed(1)).toEqual([recent.orderId]);
  // The declined tip of 1000 is gone from the amounts, while the status and the old closing date
  // stay as they were.
  const paid = { status: "paid", closed_at, tip: 0, total: 15000 };
  const cancelled = { status: "cancelled", closed_at, tip: 0, total: 0 };
  expect((await rowsOf(db, "orders")).slice(0, 4)).toMatchObject([paid, paid, cancelled, paid]);
});

test("an open bill that the other payments cover is closed with its date and points", async () => {
  const db = await createChargingRestaurant();
  const { orderId } = await serveTable(db);
  await assignCustomer(db, orderId);
  const { paymentId } = await pay(db, orderId, DECLINED);
  await pay(db, orderId, { amount: 12000 });
  // 15000 less 3000 leaves 12000, which the second payment already covers. Annulling the declined
  // card must therefore close the bill by itself.
  await applyOrderDiscount(db, { orderId, amount: 3000, ...BY_MANAGER });

  expect(await annul(db, paymentId)).toMatchObject({ orderStatus: "paid" });
  expect(await rowsOf(db, "orders")).toMatchObject([{ closed_at: expect.any(String) }]);
  // Points follow the discounted 12000, so 1200 are earned where the full bill gives 1500.
  expect(await rowsOf(db, "loyalty_ledger")).toMatchObject([{ points_delta: 1200 }]);
});

test.for([
  ["customer_2", [0, 1500]],
  [null, [0]],
] as const)(
  "a reopened bill closed for %s takes its points from the first",
  async ([customer_id, points]) => {
    const db = await createChargingRestaurant();
    const { orderId } = await serveTable(db);
    await assignCustomer(db, orderId);
    await seedRows(db, "customers", { id: "customer_2" });
    await pay(db, orderId);
    await reopenPaidOrder(db, { orderId, ...BY_MANAGER });
    // Changing the customer while the bill is open makes the second closing earn for someone else.
    // The first customer's 1500 must drop to 0, or the same sale would be rewarded twice; without
    // a customer nobody gains them.
    await updateById(db, "orders", orderId, { customer_id });

    await closeCoveredOrder(db, { orderId, ...BY_MANAGER });

    expect((await rowsOf(db, "customer_loyalty_accounts")).map((row) => row.points_balance)).toEqual(points);
    expect((await rowsOf(db, "loyalty_ledger")).map((row) => row.points_delta)).toEqual(points);
  },
);

test("last night's bill, corrected today, stays a sale of last night", async () => {
  const db = await createChargingRestaurant();
  const paidAt = march("10 22:00");
  setClock(paidAt);
  const { orderId } = await serveTable(db);
  await pay(db, orderId);
  // The clock moves past midnight, so a closing date taken from the moment of correction would
  // shift the sale to the 11th.
  setClock(march("11 01:00"));

  await reopenPaidOrder(db, { orderId, ...BY_MANAGER });
  await closeCoveredOrder(db, { orderId, ...BY_MANAGER });
  expect(await rowsOf(db, "orders")).toMatchObject([{ status: "paid", closed_at: paidAt }]);

  await reopenPaidOrder(db, { orderId, ...BY_MANAGER });
  // The declined payment is made at 01:00 but brings no money, so the closing date must still come
  // from the counted payment of 22:00.
  await annul(db, (await pay(db, orderId, DECLINED)).paymentId);
  expect(await rowsOf(db, "orders")).toMatchObject([{ status: "paid", closed_at: paidAt }]);
});

// A case holds its title, the steps that lead to too much money, the surplus expected and whether
// the bill is still open afterwards.
test.for<[string, (db: LocalDatabase, orderId: string) => Promise<unknown>, number, boolean]>([
  [
    "a card that goes through after all, once the bill was paid in cash",
    async (db, orderId) => {
      // The card does not count yet, so the bill can be paid in full again. Approving it by its
      // reference then brings in a second 15000; the tips are no part of the surplus.
      await pay(db, orderId, { ...DECLINED, externalReference: "ref" });
      await pay(db, orderId, { tipAmount: 500 });
      await approvePendingIntegratedPayment(db, { orderId, externalReference: "ref", ...BY_MANAGER });
    },
    15000,
    false,
  ],
  [
    "a forgotten discount on an old bill, reopened",
    async (db, orderId) => {
      await pay(db, orderId, { tipAmount: 500 });
      // The old date checks that a surplus on a reopened bill is reported today, although the
      // money came in long before.
      await db.runAsync("UPDATE payments SET created_at = '2020-03-10T22:00:00.000Z'");
      await reopenPaidOrder(db, { orderId, ...BY_MANAGER });
      await applyOrderDiscount(db, { orderId, amount: 1500, ...BY_MANAGER });
    },
    1500,
    true,
  ],
  [
    "a courtesy after a part payment",
    async (db, orderId) => {
      // The discount takes the whole 15000 off, so all 3000 already received is surplus.
      await pay(db, orderId, { amount: 3000 });
      await applyOrderDiscount(db, { orderId, amount: 15000, ...BY_MANAGER });
    },
    3000,
    true,
  ],
])("%s leaves money to give back, and the bill says so until it is", async ([, overpay, amount, isOpen]) => {
  const db = await createChargingRestaurant();
  const { orderId } = await serveTable(db);
  const today = { branchId: "branch_centro", since: localDayBounds(new Date()).startIso };
  await updateById(db, "orders", orderId, { service_type: "takeout", table_id: null });

  await overpay(db, orderId);

  // The bill's own notice, the day's count and the closed list must report the same surplus. The
  // list includes the bill even while it is open.
  const shown = MXN(amount);
  expect(describeOpenPayments(await orderDetails(db, orderId))).toContain(`Se recibieron ${shown} de más.`);
  expect(describeOverpaidBills(await countOverpaidBills(db, today))).toContain(`recibió ${shown} de más.`);
  expect(await loadClosedTableOrderSummaries(db)).toMatchObject([{ id: orderId, overpaidAmount: amount }]);
  // Closing such a bill without giving the money back would hide the surplus, so it is refused
  // until a payment is annulled.
  if (isOpen)
    await expectRefusal(
      db,
      () => closeCoveredOrder(db, { orderId, ...BY_MANAGER }),
      "La cuenta cambio. Revisa el saldo antes de cobrar.",
    );

  const { payments } = await orderDetails(db, orderId);
  // In the first case the cash still covers the bill once the card is annulled. In the second the
  // whole payment of the old bill goes back and 13500 is paid anew. In the third nothing is due
  // after the refund.
  if ((await annul(db, payments[0]?.id ?? "")).balanceDue > 0) await pay(db, orderId);
  const { order, totals } = await orderDetails(db, orderId);
  expect(order.status).toBe("paid");
  expect(describeOpenPayments(await orderDetails(db, orderId))).toBe("");
  expect(await countOverpaidBills(db, today)).toEqual({ count: 0, amount: 0 });
  // Refunds and new payments have to net to the final total, tip included: 13500 for the
  // discounted bill, 0 for the courtesy.
  expect(await selectValue(db, BOOKED)).toBe(totals.total);
});

test("a bill that came without the tip it was paid has received nothing too much, and its ticket holds the tip", async () => {
  const db = await createChargingRestaurant();
  const { orderId } = await serveTable(db);
  await pay(db, orderId, { amount: 16000, tipAmount: 2000 });
  // Overwrites the order as if it arrived without its tip. The 16000 received now looks like 1000
  // too much, but 2000 of it is tip, so 17000 is owed and 1000 is still missing.
  await updateById(db, "orders", orderId, { tip: 0, total: 15000 });

  const today = { branchId: "branch_centro", since: localDayBounds(new Date()).startIso };
  expect(await countOverpaidBills(db, today)).toEqual({ count: 0, amount: 0 });
  const printed = await loadPrintOrder(db, orderId, "customer_ticket");
  expect(printed).toMatchObject({ tip: 2000, total: 17000, paid: 16000 });
});

test("correcting an old bill leaves the table to the party that sits there now", async () => {
  const db = await createChargingRestaurant();
  const { orderId } = await serveTable(db);
  const { paymentId } = await pay(db, orderId);
  // A second order on the same table, which has to decide the table's status from here on.
  await takeOrder(db, { tableId: "table_1" }, "item_beer");

  const corrections = [
    () => reopenPaidOrder(db, { orderId, ...BY_MANAGER }),
    () => annul(db, paymentId),
    () => pay(db, orderId),
  ];
  // Checked after each step, since a wrong status in between could be repaired by the next one.
  // Looking at the old bill alone would show "bill" after reopening and "free" after paying.
  for (const correct of corrections) {
    await correct();
    expect(await tableStatus(db, "table_1")).toBe("occupied");
  }
});

test("annulling and reopening need a reason, a manager and something to undo", async () => {
  const db = await createChargingRestaurant();
  const { orderId } = await serveTable(db);
  // Leaves one cancelled payment behind, needed below for the refusal to cancel twice.
  const first = await pay(db, orderId, { amount: 100 });
  await annul(db, first.paymentId);
  const reopen = (changes = {}) => reopenPaidOrder(db, { orderId, ...BY_MANAGER, ...changes });
  await expectRefusal(db, reopen, "Solo se pueden reabrir cuentas liquidadas.");
  const { paymentId } = await pay(db, orderId);
  // The register is closed before the refusals, so those that name another cause also show that
  // this cause is checked before the register.
  await db.runAsync("UPDATE cash_shifts SET status = 'closed'");

  // The first case has both a blank reason and an unknown payment, which fixes that the reason is
  // checked first.
  const refusals: [() => Promise<unknown>, string][] = [
    [() => annul(db, "gone", { reason: " " }), "Captura el motivo para anular el pago."],
    [() => annul(db, "gone"), "El pago no existe."],
    [() => annul(db, paymentId, { authorizedByUserId: "user_cashier" }), MANAGERS_ONLY],
    [() => annul(db, first.paymentId), "El pago ya esta cancelado."],
    [() => annul(db, paymentId), "Abre caja antes de registrar cobros."],
    [() => reopen({ reason: "" }), "Captura el motivo para reabrir la cuenta."],
    [() => reopen({ authorizedByUserId: "user_cashier" }), MANAGERS_ONLY],
  ];
  for (const [action, message] of refusals) await expectRefusal(db, action, message);

  // Reopening moves no money, so it succeeds with the register closed. It also shows that the
  // refused attempts left the bill settled.
  await reopen();
  expect(await rowsOf(db, "orders")).toMatchObject([{ status: "ready_for_payment", closed_at: null }]);
  expect(await tableStatus(db, "table_1")).toBe("bill");
});

/**
 * Less than the bill of 15000 and less than the largest random amount, so runs also meet a gift
 * card that cannot cover what is asked.
 */
const CARD_BALANCE = 9000;

/**
 * Paying is listed three times to make it three of seven draws, so that there is usually something
 * to approve, annul or reopen. An amount of at most 12000 cannot settle the undiscounted bill in
 * one payment.
 */
const tillStep = fc.record({
  kind: fc.constantFrom("pay", "pay", "pay", "approve", "annul", "discount", "reopen"),
  method: fc.constantFrom("cash", "transfer", "gift_card", "integrated_card"),
  amount: fc.integer({ min: 1, max: 12_000 }),
  tipPercent: fc.constantFrom(0, 10, 15),
  pick: fc.nat(20),
});

/**
 * Derived from the generator, so a field added there reaches the work function without a second
 * declaration.
 */
type TillStep = typeof tillStep extends fc.Arbitrary<infer Step> ? Step : never;

async function work(
  db: LocalDatabase,
  orderId: string,
  { kind, method, amount, tipPercent, pick }: TillStep,
) {
  const { lines, payments } = await orderDetails(db, orderId);
  // The remainder turns any pick into a valid index: 7 with three payments gives index 1. With no
  // payments it is NaN and the result undefined, so the empty strings below lead to a refusal, not
  // a crash.
  const earlier = payments[pick % payments.length];
  const externalReference = earlier?.externalReference ?? "";
  if (kind === "approve")
    return approvePendingIntegratedPayment(db, { orderId, externalReference, ...BY_MANAGER });
  if (kind === "annul") return annul(db, earlier?.id ?? "");
  if (kind === "discount") return applyOrderDiscount(db, { orderId, amount, ...BY_MANAGER });
  if (kind === "reopen") return reopenPaidOrder(db, { orderId, ...BY_MANAGER });
  // The method overrides the gift card's, while the card's id is passed along whatever the method.
  // Cancelled payments stay in the list, so its length gives a new reference each time. A tip is
  // rounded to a whole amount: 15 percent of 3333 is 499.95, stored as 500. A pick past the last
  // line sends an empty line id.
  return pay(db, orderId, {
    ...WITH_GIFT_CARD,
    method,
    amount,
    tipAmount: Math.round((amount * tipPercent) / 100),
    externalReference: `ref_${payments.length}`,
    lineIds: [lines[pick % 4]?.id ?? ""],
  });
}

test("after any splits, discounts, tips and annulments the books agree", async () => {
  const booksAgree = fc.asyncProperty(fc.array(tillStep, { minLength: 8, maxLength: 25 }), async (steps) => {
    const db = await createChargingRestaurant();
    const { orderId } = await serveTable(db);
    await seedGiftCard(db, CARD_BALANCE);
    for (const step of steps) {
      // The staff is told no in a sentence; anything else is a fault.
      await work(db, orderId, step).catch((error: Error) => expect(error.message).toMatch(/^[A-Z].+\.$/));
    }

    const { order, payments, totals } = await orderDetails(db, orderId);
    const counted = payments.filter(isCountedPayment);
    const onCard = counted.filter((payment) => payment.method === "gift_card");
    const standing = payments.filter((payment) => payment.status !== "cancelled");
    // An annulled payment leaves a sale and a refund that cancel out, so the books must equal the
    // payments that still count.
    expect(await selectValue(db, BOOKED)).toBe(sumBy(counted, (payment) => payment.amount));
    expect(await selectValue(db, "SELECT current_balance FROM gift_cards")).toBe(
      CARD_BALANCE - sumBy(onCard, (payment) => payment.amount),
    );
    // The tip is summed over all payments not cancelled, a wider group than the counted ones,
    // because a card without an answer keeps its tip on the order.
    expect(order).toMatchObject({
      total: totals.total,
      tip: sumBy(standing, (payment) => payment.tipAmount),
    });
    expect(await tableStatus(db, "table_1")).toMatch(order.status === "paid" ? "free" : /bill|occupied/);
    if (order.status === "paid") expect(totals.balanceDue).toBe(0);
    // A bill missing from the list counts as having no surplus. The list's figure and the one
    // worked out from the loaded payments must agree.
    const [listed] = await loadClosedTableOrderSummaries(db);
    expect(listed?.overpaidAmount ?? 0).toBe(overpaidAmount({ totals, payments }));
  });
  // Up to 40 runs of at most 25 steps, each on a fresh database. On failure fast-check shrinks the
  // steps and reports the seed that replays them.
  await fc.assert(booksAgree, { numRuns: 40 });
});
