/*
 * Runs the charge screen's state transitions against orders in a test database, so that amounts
 * come from stored lines, discounts and payments. Each test builds its own restaurant, applies
 * transitions to the state that openCharge holds, and reads back the state or the main button
 * derived from it. The state never sees a database write by itself: a test has to reload before a
 * change made elsewhere counts. The table that serveTable sets up owes 15000 cents, 10000 for
 * tacos and 5000 for a beer. Later tests skip the state and check selections, editors and outdated
 * actions directly on a loaded order.
 */
import { expect, test } from "vitest";
import { orderDetails, sendOrder, takeOrder } from "#dev/testing/testOrders.ts";
import {
  createChargingRestaurant,
  pay,
  seedGiftCard,
  seedTerminals,
  serveTable,
} from "#dev/testing/testPayments.ts";
import { markOrderLineServed, markOrderServed } from "#src/orders/data/kitchen/serving.ts";
import { applyOrderDiscount, applyOrderLineDiscount } from "#src/orders/data/lines/discounts.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { loadChargeBill } from "../../data/charge/loadChargeBill.ts";
import { takePayment } from "../../data/charge/takePayment.ts";
import { MaybeChargedError } from "../terminalCharges.ts";
import { getOutdatedActionReason } from "./chargeActions.ts";
import {
  controlledEditor,
  lineCancelEditor,
  lineDiscountEditor,
  orderDiscountEditor,
  submitEditor,
  withDiscountText,
} from "./chargeEditors.ts";
import { countUnsentDishes, describeSelection } from "./chargeSelection.ts";
import {
  actionFailed,
  billLoaded,
  billSettled,
  type ChargeTransition,
  cardApproved,
  checkoutNoticeShown,
  formChanged,
  INITIAL_CHARGE_STATE,
  lineToggled,
  noticesCleared,
  paymentOpened,
  paymentStarted,
  paymentTaken,
} from "./chargeState.ts";
import { type PaymentForm, typedTip } from "./paymentForm.ts";
import { primaryStep } from "./primaryStep.ts";

/**
 * Spread into every discount below. The reason comes back in the editors' test, where the line's
 * editor starts with the stored "Ajuste".
 */
const BY_MANAGER = { reason: "Ajuste", authorizedByUserId: "user_manager" };

/** The screen's model over a real bill, without the screen. */
async function openCharge(db: LocalDatabase, orderId: string) {
  // The one variable that all the closures below read and replace. Transitions return new states,
  // so an object that a test took earlier keeps its old values.
  let state = INITIAL_CHARGE_STATE;
  // Runs the transitions from left to right, each on the result of the one before, so their order
  // in a call matters.
  const apply = (...transitions: ChargeTransition[]) => {
    for (const transition of transitions) state = transition(state);
  };
  // Replaces the bill but keeps the step, the notices and the change due. Chosen lines stay as
  // long as they are active, even if they have been paid.
  const reload = async () => apply(billLoaded(await loadChargeBill(db, orderId)));

  // Throws while no bill is loaded, which also lets the type narrow to a ready bill.
  const shownBill = () => (state.load.status === "ready" ? state.load.bill : expect.unreachable());
  // Worked out anew on each call, so a selection kept in a variable remains what was on screen at
  // that moment. The test with two tills depends on this.
  const selection = () => describeSelection(shownBill(), state.chosenLineIds);
  const button = () => primaryStep(state, shownBill(), selection());

  async function confirm(form: Partial<PaymentForm>) {
    // Starting the payment first clears the change due from the previous one, as the screen does
    // when its payment step opens.
    apply(paymentStarted, formChanged(form));
    const { action } = button();
    // Read before the reload, because the payment must be the one figured on the bill that was
    // shown. Afterwards the balance would already be lower.
    const payment = action?.kind === "payment" ? action : expect.unreachable();
    const taken = await takePayment(db, payment, "user_cashier");
    // The bill is loaded before the step changes, so the review never opens on the balance from
    // before the payment.
    await reload();
    apply(paymentTaken(payment, taken));
  }

  await reload();
  // The state is handed out as a function, since a plain property would stay at the first loaded
  // value.
  return { apply, reload, selection, button, confirm, state: () => state };
}

// Each case changes the form for a bill of 15000. A tip of 15 % adds 2250, and one typed as 250 %
// stops at 100 %, which makes 30000. A typed amount includes the tip and is used for it first: of
// 1000 paid with a tip of 3000, all 1000 is tip. Text typed for another method is ignored, so the
// transfer gives no change and the gift card carries no reference.
test.for<[string, Partial<PaymentForm>, object]>([
  ["a tip", { tipPercent: 15 }, { amount: 17250, enabled: true, action: { tipAmount: 2250 } }],
  ["a typed tip above 100 %", typedTip("250"), { amount: 30000 }],
  ["a typed tip with a decimal", typedTip("12.5"), { amount: 16875 }],
  ["a typed tip with a decimal comma", typedTip("12,5"), { amount: 16875 }],
  [
    "pesos and cents",
    { amountText: "90.50", cashReceivedText: "100.5" },
    { action: { amount: 9050, change: 1000 } },
  ],
  ["more than is due", { amountText: "500" }, { amount: 15000, action: { isPartial: false } }],
  ["less than the tip", { tipPercent: 20, amountText: "10" }, { action: { amount: 1000, tipAmount: 1000 } }],
  ["nothing", { amountText: "0" }, { enabled: false }],
  ["change", { cashReceivedText: "200" }, { enabled: true, action: { change: 5000 } }],
  ["too little cash", { cashReceivedText: "100" }, { enabled: false }],
  ["a transfer without reference", { method: "transfer", referenceText: " " }, { enabled: false }],
  [
    "a transfer, after cash was typed",
    { method: "transfer", referenceText: " SPEI 1 ", cashReceivedText: "1" },
    { enabled: true, action: { externalReference: "SPEI 1", change: 0 } },
  ],
  [
    "a small gift card, after a voucher was typed",
    { method: "gift_card", giftCardId: "gift_1", referenceText: "voucher" },
    { amount: 3000, enabled: true, action: { externalReference: "" } },
  ],
  [
    "the first terminal",
    { method: "integrated_card" },
    { action: { integratedTerminal: { provider: "clip" } } },
  ],
  ["no terminal", { method: "integrated_card", integratedTerminalId: null }, { enabled: false }],
])("confirming with %s", async ([, form, button]) => {
  const db = await createChargingRestaurant();
  await seedGiftCard(db, 3000);
  // Seeded for every case, so that a card finds a terminal without one being picked. Only the last
  // case takes it away, with an explicit null.
  await seedTerminals(db);
  const charge = await openCharge(db, (await serveTable(db)).orderId);
  // The form changes after the last load, so keepValidChoices does not touch these entries and the
  // button has to cope with them as they are.
  charge.apply(paymentStarted, formChanged(form));
  // Compares just the fields that a case names, which lets each row state only what it is about.
  expect(charge.button()).toMatchObject(button);
});

test("the cash received stays as typed when the tip or the amount changes, and other dishes start anew", async () => {
  const db = await createChargingRestaurant();
  const { orderId, beer } = await serveTable(db);
  const charge = await openCharge(db, orderId);
  const type = (changes: Partial<PaymentForm>) => {
    charge.apply(formChanged(changes));
    return charge.button().action;
  };
  charge.apply(paymentStarted);

  type({ tipPercent: 10 });
  // The bill of 15000 with 10 % makes 16500, exactly the cash received.
  expect(type({ cashReceivedText: "165" })).toMatchObject({ amount: 16500, change: 0 });
  // Without the tip the same 165 pesos leave 1500 to hand back. The cash was counted by hand, so
  // it must not follow the amount.
  expect(type({ tipPercent: 0 })).toMatchObject({ amount: 15000, change: 1500 });
  expect(type({ amountText: "50", cashReceivedText: "200" })).toMatchObject({ amount: 5000, change: 15000 });
  // The typed 50 pesos already include the tip. A higher tip changes how they are split, not what
  // is taken, so the change stays 15000.
  expect(type({ tipPercent: 10 })).toMatchObject({ change: 15000 });
  // Choosing a line empties both texts, because they were typed for other dishes.
  charge.apply(lineToggled(beer));
  expect(charge.state().form).toMatchObject({ amountText: "", cashReceivedText: "" });
});

test("a dish that is ordered while the whole bill is paid is not tipped unasked", async () => {
  const db = await createChargingRestaurant();
  const { orderId } = await serveTable(db);
  const charge = await openCharge(db, orderId);
  // Added after the till loaded its bill. The payment is still figured on 15000 plus 1500 tip, and
  // the beer shows up only with the reload inside confirm.
  await sendOrder(db, { orderId }, "item_beer");
  await markOrderServed(db, orderId);
  await charge.confirm({ tipPercent: 10 });
  // The beer's 5000 remain, so the step is the review and not the end. If the 10 % stayed in the
  // form, they would be tipped although nobody asked for it.
  expect(charge.state()).toMatchObject({ step: { name: "review" }, form: { tipPercent: 0 } });
});

test("a card leaves its tip to the next one if it is declined, but to no later dish once it has paid", async () => {
  const db = await createChargingRestaurant();
  await seedTerminals(db);
  const charge = await openCharge(db, (await serveTable(db)).orderId);
  charge.apply(paymentStarted, formChanged({ method: "integrated_card", tipPercent: 10 }));
  const { action } = charge.button();
  const payment = action?.kind === "payment" ? action : expect.unreachable();
  // Stands for a terminal that has not answered yet. Nothing is stored, so the loaded bill still
  // owes 15000 throughout.
  const pending = { paymentId: "pay_1", status: "pending_integrated", balanceDue: 15000 } as const;
  // The payment names no lines, so its pending state also marks the tip as waiting for the card.
  // Starting again keeps the 10 %, since a declined card leaves the whole 16500 to be paid another
  // way.
  charge.apply(paymentTaken(payment, { ...payment, ...pending }), paymentStarted);
  expect(charge.button()).toMatchObject({ amount: 16500, action: { tipAmount: 1500 } });
  // Now the tip counts as paid and goes back to the default. The amount falls to 15000 and not to
  // zero because the bill was not reloaded.
  charge.apply(cardApproved);
  expect(charge.button()).toMatchObject({ amount: 15000, action: { tipAmount: 0 } });
});

test("a guest whose card goes through while he is charged anew pays for nobody else's dishes", async () => {
  const db = await createChargingRestaurant();
  const { orderId, tacos } = await serveTable(db);
  const charge = await openCharge(db, orderId);
  const warning = new MaybeChargedError("La terminal pudo haber cobrado otra vez.");
  // The guest's tacos are being charged a second time when the terminal fails to say whether it
  // charged the first time.
  charge.apply(lineToggled(tacos), paymentStarted, actionFailed(warning, ""));
  await pay(db, orderId, { lineIds: [tacos], amount: 10000 });
  // The tacos are paid but still active, so their id stays among the chosen ones. The selection
  // leaves it out, though, and an empty selection means the whole bill.
  await charge.reload();
  charge.apply(cardApproved);
  // Staying in the payment step would now charge the beer's 5000 to this guest. The choice is
  // dropped and the review shown, with the terminal's warning kept in front of the new message.
  expect(charge.state()).toMatchObject({
    step: { name: "review" },
    chosenLineIds: [],
    actionError: `${warning.message} La cuenta cambio. Revisa el saldo antes de cobrar.`,
  });
});

test("another amount ends what was refused, but not the warning that a terminal may have charged", async () => {
  const db = await createChargingRestaurant();
  const charge = await openCharge(db, (await serveTable(db)).orderId);
  const errorAfter = (error: Error) => {
    // Clearing the notices first also resets mayHaveCharged, so neither call is affected by the
    // one before.
    charge.apply(noticesCleared, actionFailed(error, ""), formChanged({ amountText: "5" }));
    return charge.state().actionError;
  };
  expect(errorAfter(new Error("El monto es mayor que el saldo."))).toBeNull();
  expect(errorAfter(new MaybeChargedError("La terminal pudo haber cobrado."))).not.toBeNull();
});

test("the remainder of a part payment is not tipped again, but the next guest's lines are", async () => {
  const db = await createChargingRestaurant();
  const { orderId, beer } = await serveTable(db);
  const charge = await openCharge(db, orderId);

  // The beer with 10 % comes to 5500, of which 500 is tip.
  charge.apply(lineToggled(beer));
  await charge.confirm({ tipPercent: 10 });
  expect(charge.state()).toMatchObject({
    step: { name: "review" },
    chosenLineIds: [],
    form: { tipPercent: 10 },
  });
  // The rest is 10000 plus 1000 tip. The 5000 paid here cover the tip first and 4000 of the bill,
  // which leaves 6000 without any tip, and 7000 in cash gives 2000 change.
  await charge.confirm({ amountText: "50", cashReceivedText: "70" });
  charge.apply(checkoutNoticeShown("No se pudo abrir el cajón."));
  // A load can come unasked while the cashier still counts the change, so neither the change nor
  // the notice may vanish with it.
  await charge.reload();
  expect(charge.state()).toMatchObject({ changeDue: 2000, checkoutNotice: "No se pudo abrir el cajón." });
  charge.apply(paymentStarted);
  expect(charge.state()).toMatchObject({ changeDue: 0 });
  await charge.confirm({ cashReceivedText: "100" });
  // A late answer from a terminal for a bill that is already done. It must not replace the receipt
  // whose change is being handed back.
  charge.apply(billSettled({ amount: 100, method: "integrated_card" }));

  expect(charge.state().step).toEqual({
    name: "done",
    receipt: { amount: 6000, method: "cash", change: 4000 },
  });
  // The tip is 500 and 1000 from the first two payments, and the three payments of 5500, 5000 and
  // 6000 add up to 16500.
  expect((await orderDetails(db, orderId)).order).toMatchObject({ tip: 1500, total: 16500 });
});

test("what a colleague charged meanwhile is read before the payment step opens", async () => {
  const db = await createChargingRestaurant();
  const coldBeer = { menuItemId: "item_beer", notes: "Fría" };
  const { orderId, lineId } = await sendOrder(db, { tableId: "table_1" }, "item_beer", coldBeer);
  await markOrderServed(db, orderId);
  const [till, other] = [await openCharge(db, orderId), await openCharge(db, orderId)];
  async function openPayment() {
    // Taken before the reload, as this is what the cashier has read. Taken afterwards, it would
    // match the new bill every time.
    const read = till.selection();
    // Removes the message of the previous attempt, so each error seen below comes from this one.
    till.apply(noticesCleared);
    await till.reload();
    till.apply(paymentOpened(read));
    return till.state();
  }
  const changed = {
    step: { name: "review" },
    actionError: "La cuenta cambio. Revisa el saldo antes de cobrar.",
  };

  for (const { apply } of [till, other]) apply(lineToggled(lineId));
  // Pays the one beer that both tills had chosen. The first till learns of it only when
  // openPayment reloads.
  await other.confirm({});
  // The other beer costs as much as the chosen one did.
  expect(await openPayment()).toMatchObject(changed);
  await other.confirm({ amountText: "20" });
  // This time no line is selected before or after, and the amount gives it away: 5000 was read and
  // 3000 is left.
  expect(await openPayment()).toMatchObject(changed);
  await sendOrder(db, { orderId }, "item_tacos");
  // The unserved tacos block the charge. That reason is checked before the comparison, so the
  // review stays without an error even though the amount has changed too.
  expect(await openPayment()).toMatchObject({ step: { name: "review" }, actionError: null });
  await markOrderServed(db, orderId);
  await till.reload();
  expect(await openPayment()).toMatchObject({ step: { name: "pay" }, actionError: null });
});

test("a gift card that runs out is not replaced by somebody else's", async () => {
  const db = await createChargingRestaurant();
  await seedGiftCard(db, 3000);
  // Holds more than the 12000 that will be left, so it would do as a replacement if the form
  // simply took the next card with money on it.
  await seedGiftCard(db, 50000, { id: "gift_2", code: "AJENA" });
  const charge = await openCharge(db, (await serveTable(db)).orderId);

  await charge.confirm({ method: "gift_card", giftCardId: "gift_1" });
  await charge.reload();
  charge.apply(paymentStarted);

  // The method stays on gift card with none selected, and the cashier has to pick one.
  expect(charge.button()).toMatchObject({ enabled: false, action: { giftCard: null } });
});

test("the review's button follows what is served, chosen and owed", async () => {
  const db = await createChargingRestaurant();
  const { orderId, lineIds } = await sendOrder(db, { tableId: "table_1" }, "item_tacos", "item_beer");
  const [tacos = "", beer = ""] = lineIds;
  await markOrderLineServed(db, beer);
  const charge = await openCharge(db, orderId);
  // The tacos are not served yet, which blocks the whole bill but not the beer alone.
  expect(charge.button()).toMatchObject({ label: "Cobrar saldo", amount: 15000, enabled: false });
  charge.apply(lineToggled(beer));
  expect(charge.button()).toMatchObject({ label: "Cobrar selección", amount: 5000, enabled: true });
  await applyOrderDiscount(db, { orderId, amount: 12000, ...BY_MANAGER });
  await charge.reload();
  // The discount leaves 3000 on the bill, and the beer cannot be charged for more than that,
  // although its own balance is 5000.
  expect(charge.button()).toMatchObject({ label: "Cobrar selección", amount: 3000 });

  await applyOrderDiscount(db, { orderId, amount: 15000, ...BY_MANAGER });
  await charge.reload();
  // With nothing owed, no line counts as selected any more. The button turns to the whole bill,
  // where the unserved tacos block it again.
  expect(charge.button()).toMatchObject({ label: "Cerrar cuenta", enabled: false });
  await markOrderLineServed(db, tacos);
  await charge.reload();
  // Nothing is left to take, so the button closes the order instead of making a payment.
  expect(charge.button()).toMatchObject({ enabled: true, action: { kind: "orderClose" } });
});

test("charging one dish asks about the other unsent ones only when it closes their bill", async () => {
  const db = await createChargingRestaurant();
  const { orderId, lineId } = await takeOrder(db, {}, "item_tacos", "item_beer", "item_beer");
  const unsentWhenCharging = async (...lineIds: string[]) => {
    const bill = await orderDetails(db, orderId);
    return countUnsentDishes(bill, describeSelection(bill, lineIds));
  };
  // The tacos owe 10000 of 20000, so the bill stays open and only they are counted. Without a
  // choice all three dishes are.
  expect([await unsentWhenCharging(lineId), await unsentWhenCharging()]).toEqual([1, 3]);
  await applyOrderDiscount(db, { orderId, amount: 10000, ...BY_MANAGER });
  // After the discount the bill owes 10000, exactly the price of the tacos. Paying them closes it,
  // so the two beers that were never sent count as well.
  expect(await unsentWhenCharging(lineId)).toBe(3);
});

test("no line of a paid bill can be chosen, although the bill's discount left one uncovered", async () => {
  const db = await createChargingRestaurant();
  const { orderId, tacos, beer } = await serveTable(db);
  await applyOrderDiscount(db, { orderId, amount: 3000, ...BY_MANAGER });
  await pay(db, orderId);
  // The payment covers 12000 of the lines' 15000. The open 3000 belong to the discount, so the
  // bill's balance of zero has to overrule what the lines still show.
  expect(describeSelection(await orderDetails(db, orderId), [tacos, beer]).lineIds).toEqual([]);
});

test("what is eaten less the discount is what is owed, for the whole bill as for each guest's dishes", async () => {
  const db = await createChargingRestaurant();
  const { orderId, tacos, beer } = await serveTable(db);
  await applyOrderLineDiscount(db, { lineId: tacos, amount: 2000, ...BY_MANAGER });
  await applyOrderDiscount(db, { orderId, amount: 1000, ...BY_MANAGER });
  const selected = async (...ids: string[]) => describeSelection(await orderDetails(db, orderId), ids);
  // The tacos' own 2000 are already out of the base: 8000 and 5000 make 13000, and the bill's
  // discount brings that to 12000.
  expect(await selected()).toMatchObject({ chargeBase: 13000, discount: 1000, owed: 12000 });
  // The balance of 12000 is enough for the tacos, so none of the bill's discount shows here. It
  // falls to whoever pays last, as the beer shows below: 5000 less 1000.
  expect(await selected(tacos)).toMatchObject({ chargeBase: 8000, discount: 0, owed: 8000 });
  await pay(db, orderId, { lineIds: [tacos], amount: 8000 });
  expect(await selected(beer)).toMatchObject({ chargeBase: 5000, discount: 1000, owed: 4000 });
});

test("a guest's tip is figured on what is left to pay, also when two tills took money for the same dish", async () => {
  const db = await createChargingRestaurant();
  const { orderId, tacos, beer } = await serveTable(db);
  await applyOrderDiscount(db, { orderId, amount: 1000, ...BY_MANAGER });
  for (const amount of [6000, 6000]) await pay(db, orderId, { amount });
  // Books both payments on the tacos, as if two tills had charged them at once. They then hold
  // 12000 for a dish of 10000, while the beer looks wholly unpaid.
  await db.runAsync("UPDATE payment_lines SET order_line_id = ?", tacos);
  for (const chosen of [[], [beer]]) {
    const selection = describeSelection(await orderDetails(db, orderId), chosen);
    // The beer alone would give a base of 5000. It is limited to the balance plus the discount,
    // 2000 and 1000, so no tip is figured on money that has already been paid.
    expect(selection).toMatchObject({ chargeBase: 3000, discount: 1000, owed: 2000 });
  }
});

test("editors keep a discount to the cent and say what is missing", async () => {
  const db = await createChargingRestaurant();
  const { orderId, tacos } = await serveTable(db);
  await applyOrderDiscount(db, { orderId, amount: 1235, ...BY_MANAGER });
  await applyOrderLineDiscount(db, { lineId: tacos, amount: 2050, ...BY_MANAGER });
  const bill = await orderDetails(db, orderId);
  const line = bill.lines[0] ?? expect.unreachable();
  const onOrder = orderDiscountEditor(bill);
  // Has a reason but no answer on whether the dish was prepared. Leaving that open is refused,
  // while an explicit false is accepted.
  const cancellation = { ...lineCancelEditor(line), reason: "Frío" };

  // Typing the same text again keeps 1235 to the cent. In percent mode, 10 % is taken of what the
  // lines cost after their own discounts: 12950, so 1295. An empty discount needs no reason
  // because it takes one away. For a line, 1000 pesos are cut to its full price of 10000, not to
  // what its present discount leaves.
  const submissions: [Parameters<typeof submitEditor>[0], object][] = [
    [onOrder, { action: { amount: 1235 } }],
    [withDiscountText(onOrder, onOrder.text), { action: { amount: 1235 } }],
    [withDiscountText({ ...onOrder, mode: "percent" }, "10"), { action: { amount: 1295 } }],
    [{ ...onOrder, reason: " " }, { error: "Captura el motivo del descuento." }],
    [withDiscountText({ ...onOrder, reason: "" }, ""), { action: { amount: 0 } }],
    [lineDiscountEditor(line), { action: { amount: 2050, reason: "Ajuste" } }],
    [withDiscountText(lineDiscountEditor(line), "9.50"), { action: { amount: 950 } }],
    [withDiscountText(lineDiscountEditor(line), "1000"), { action: { amount: 10000 } }],
    [lineCancelEditor(line), { error: "Captura el motivo de la cancelacion." }],
    [cancellation, { error: "Indica si el producto ya se había preparado." }],
    [{ ...cancellation, wasPrepared: false }, { action: { amount: 10000, wasPrepared: false } }],
    [controlledEditor("reprintTicket"), { error: "Captura el motivo para reimprimir." }],
  ];
  for (const [editor, submission] of submissions)
    expect(submitEditor(editor, bill)).toMatchObject(submission);
});

test("an action that the reloaded bill no longer offers is refused", async () => {
  const db = await createChargingRestaurant();
  const { orderId } = await serveTable(db);
  const { paymentId } = await pay(db, orderId, { amount: 100 });
  // Cancels the payment behind the back of the actions prepared below, so the order that is loaded
  // next no longer offers to annul it.
  await db.runAsync("UPDATE payments SET status = 'cancelled'");
  const bill = await orderDetails(db, orderId);
  // Carries the fields of all four kinds at once, so that one object serves each of them. The line
  // id matches no line of the bill.
  const fields = { orderId, paymentId, lineId: "gone", amount: 1, reason: "" };

  const kinds = ["lineDiscount", "paymentCancel", "orderReopen", "ticketReprint"] as const;
  // The null means that the action is still on offer: a ticket can be printed again, while an
  // order that was never closed cannot be reopened.
  expect(kinds.map((kind) => getOutdatedActionReason({ kind, ...fields }, bill))).toEqual([
    "La línea seleccionada ya no esta disponible.",
    "El pago seleccionado ya no se puede anular.",
    "Esta cuenta ya no se puede reabrir.",
    null,
  ]);
});
