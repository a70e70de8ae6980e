/*
 * Takes charging a bill through what can go wrong at a till: a bill that changed since it was
 * shown, a card terminal that answers late, not at all or with a refusal, local writes that fail
 * after the card was charged, and two devices handling one bill. Most tests begin with startTill,
 * which gives a paired device with an open shift, `sell` to make a bill and `poll` to ask about
 * pending cards. A payment is built by prepare and sent by takePayment; then the provider's
 * charges are compared with the local rows. Stored amounts are in cents.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { cardTerminals } from "#dev/server/routes/cardTerminals.ts";
import { captureConsole } from "#dev/testing/captureConsole.ts";
import { pairDevice, settle, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { expectRefusal, orderDetails, rowsOf, takeOrder } from "#dev/testing/testOrders.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { createChargingRestaurant, pay, seedGiftCard, serveTable } from "#dev/testing/testPayments.ts";
import { applyOrderDiscount } from "#src/orders/data/lines/discounts.ts";
import { loadClosedTableOrderSummaries } from "#src/orders/data/lists/closedOrders.ts";
import { loadOrderRow } from "#src/orders/data/orderRows.ts";
import { mergeOrderIntoTable } from "#src/orders/data/tables/mergeOrders.ts";
import { loadPrintOrder } from "#src/printing/data/printOrder.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { clearCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { StaleCashShiftError } from "../../rules/cash/staleShift.ts";
import type { ChargeBill } from "../../rules/charge/chargeBill.ts";
import { describeSelection } from "../../rules/charge/chargeSelection.ts";
import { INITIAL_PAYMENT_FORM, type PaymentForm, quotePayment } from "../../rules/charge/paymentForm.ts";
import { BillChangedError } from "../../rules/payments/paymentRules.ts";
import { openCashShift } from "../cash/cashShifts.ts";
import { cancelOrderPayment } from "../payments/cancelPayment.ts";
import { approvePendingIntegratedPayment } from "../payments/registerPayment.ts";
import { syncPendingIntegratedPayments } from "../terminals/syncPendingIntegratedPayments.ts";
import { loadChargeBill } from "./loadChargeBill.ts";
import { assertPaymentCanStart, revalidatePayment, takePayment } from "./takePayment.ts";

const CASHIER = DEMO_STAFF.cashier.id;
const OPENING = { cashRegisterId: DEMO.cashRegisterId, openingAmount: "0", authorizedByUserId: CASHIER };
/**
 * With this tip a sale of 8500 is charged as 9350, of which 850 is the tip.
 */
const CLIP = {
  method: "integrated_card",
  integratedTerminalId: demoId("terminal", "clip"),
  tipPercent: 10,
} as const;
const MERCADO_PAGO = { ...CLIP, integratedTerminalId: demoId("terminal", "mercado_pago") };

const CLIP_CHARGE = "POST /v1/clip/pinpad/orders";

type Faults = Awaited<ReturnType<typeof startDemoServer>>["faults"];
/**
 * `on` picks the device that polls, and `shown` passes a bill loaded earlier, like a screen that
 * has not been refreshed. The provider lookup can be replaced to keep it from answering.
 */
type PollOptions = { on?: LocalDatabase; shown?: ChargeBill } & Pick<
  Parameters<typeof syncPendingIntegratedPayments>[0],
  "getClipPinpadPayment"
>;

async function loadBill(db: LocalDatabase, orderId: string) {
  return (await loadChargeBill(db, orderId)) ?? expect.unreachable();
}

/** The payment that the screen would send for this form. */
async function prepare(
  db: LocalDatabase,
  orderId: string,
  form: Partial<PaymentForm> = {},
  lineIds: string[] = [],
) {
  // The payment reflects the bill at this moment. Tests that need an outdated payment call this
  // first and change the bill afterwards.
  const bill = await loadBill(db, orderId);
  return quotePayment(bill, describeSelection(bill, lineIds), { ...INITIAL_PAYMENT_FORM, ...form }).payment;
}

async function startTill() {
  const server = await startDemoServer();
  const device = await pairDevice(server, "device_a");
  const { db, session } = device;
  // Payments need an open shift, so this comes before anything is sold.
  await openCashShift(db, OPENING);
  const terminals = cardTerminals(server.organization(DEMO.organizationId));

  /** Tacos to take out, for 8500. */
  async function sell(): Promise<string> {
    const placement = { serviceType: "takeout", openedByUserId: CASHIER } as const;
    return (await takeOrder(db, placement, demoId("item", "Tacos al pastor"))).orderId;
  }

  async function poll(orderId: string, { on = db, shown, ...clients }: PollOptions = {}) {
    // Loading the bill at each poll brings in the payments that have become pending since the last
    // one.
    const bill = shown ?? (await loadBill(on, orderId));
    return syncPendingIntegratedPayments({
      ...clients,
      order: bill,
      paymentTerminals: bill.paymentTerminals,
      db: on,
      apiBaseUrl: server.url,
      accessToken: session.accessToken,
      authorizedByUserId: CASHIER,
      approvePayment: approvePendingIntegratedPayment,
    });
  }
  return { server, device, db, terminals, sell, poll };
}

test("a payment is checked against the bill as it is now", async () => {
  const db = await createChargingRestaurant();
  const { orderId, tacos, beer } = await serveTable(db);
  // This payment and the next cover the same goods, once as the whole bill and once as picked
  // lines. Both are made before the discount, so both must be refused after it.
  const whole = await prepare(db, orderId);
  const bothLines = await prepare(db, orderId, {}, [tacos, beer]);
  const balanceChanged = "La cuenta cambio. Revisa el saldo antes de cobrar.";
  const onlyTheBeer = await prepare(db, orderId, {}, [beer]);

  await applyOrderDiscount(db, {
    orderId,
    amount: 3000,
    reason: "Vecino",
    authorizedByUserId: "user_manager",
  });
  await expectRefusal(db, () => revalidatePayment(db, whole), balanceChanged);
  await expectRefusal(db, () => revalidatePayment(db, bothLines), balanceChanged);
  const discounted = await prepare(db, orderId, { tipPercent: 10 }, [tacos, beer]);
  // The amount includes the tip. The discount of 3000 leaves 12000 of 15000, and the 10 percent is
  // taken from the full 15000: 12000 + 1500 = 13500.
  expect(discounted).toMatchObject({ amount: 13500, tipAmount: 1500 });
  await revalidatePayment(db, discounted);

  await seedGiftCard(db, 6000);
  const withCard = await prepare(db, orderId, { method: "gift_card", giftCardId: "gift_1" });
  await revalidatePayment(db, withCard);
  // One cent less than the card held when the payment was made is enough to refuse it.
  await db.runAsync("UPDATE gift_cards SET current_balance = 5999");
  await expectRefusal(db, () => revalidatePayment(db, withCard), balanceChanged);

  // Once the beer is paid, a selection that contains it no longer holds, and the message speaks of
  // the products instead of the balance.
  await pay(db, orderId, { amount: 5000, lineIds: [beer] });
  await expectRefusal(
    db,
    () => revalidatePayment(db, discounted),
    "La cuenta cambio. Revisa de nuevo los productos seleccionados.",
  );
  await expect(revalidatePayment(db, onlyTheBeer)).rejects.toThrow(BillChangedError);
  // `whole` is outdated as well, yet the stale shift is what gets reported: the shift is checked
  // before the balance.
  await db.runAsync("UPDATE cash_shifts SET opened_at = '2020-01-01T18:00:00.000Z'");
  await expect(revalidatePayment(db, whole)).rejects.toThrow(StaleCashShiftError);
  // The shift is still stale here, so a bill that is already paid is reported ahead of that.
  await db.runAsync("UPDATE orders SET status = 'paid', service_type = 'delivery'");
  await expect(revalidatePayment(db, whole)).rejects.toThrow(BillChangedError);
});

test("a cashier hears at which table the bill is that a waiter has merged", async () => {
  const db = await createChargingRestaurant();
  const { orderId } = await serveTable(db);
  const payment = await prepare(db, orderId);
  // Gives table 2 a bill for the other one to be merged into.
  await takeOrder(db, { tableId: "table_2" }, "item_beer");
  const merge = { sourceOrderId: orderId, targetTableId: "table_2", authorizedByUserId: "user_manager" };
  await mergeOrderIntoTable(db, merge);

  const movedTo = "La cuenta ya está en la Mesa 2.";
  await expect(revalidatePayment(db, payment)).rejects.toThrow(new BillChangedError(movedTo));
  // The reloaded bill carries the same sentence as the refusal, so the cashier reads the same
  // thing either way.
  expect(await loadBill(db, orderId)).toMatchObject({ movedTo });
});

test("a register that another device has just opened is found by asking the server", async () => {
  const server = await startDemoServer();
  const [other, device] = [await pairDevice(server, "device_a"), await pairDevice(server, "device_b")];
  const { orderId } = await takeOrder(
    device.db,
    { serviceType: "takeout", openedByUserId: CASHIER },
    demoId("item", "Refresco"),
  );
  const start = async () => assertPaymentCanStart(device.db, await loadOrderRow(device.db, orderId));
  // Faking just these two leaves the other timing functions real while the test moves the waiting
  // time forward by hand.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const silence = server.faults.hang("GET /v1/sync/materialized-records");
  // The expectation is attached before the clock moves, so the rejection finds a handler when it
  // comes.
  const refusal = expect(start()).rejects.toThrow("Abre caja antes de registrar cobros.");
  await silence.reached;
  // After three seconds without an answer the till stops waiting and refuses as it would with no
  // register open.
  vi.advanceTimersByTime(3000);
  await refusal;
  vi.useRealTimers();
  silence.release();

  // The device itself is not synced. Its second start succeeds because the question to the server
  // now finds the other device's shift.
  await openCashShift(other.db, OPENING);
  await settle(other);
  await start();
});

test("one question about a card that is never answered does not keep its approval from being noticed", async () => {
  const { db, terminals, sell, poll } = await startTill();
  terminals.customer = "waits";
  const orderId = await sell();
  await takePayment(db, await prepare(db, orderId, CLIP), CASHIER);
  // The provider now reports the charge as paid, but the local payment stays pending until a poll
  // asks.
  for (const charge of terminals.charges) charge.status = "paid";

  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  // Signals that the lookup has been called. Running the timers before that could miss the time
  // limit that ends the wait.
  const asked = Promise.withResolvers<void>();
  const silent = poll(orderId, {
    getClipPinpadPayment: () => {
      asked.resolve();
      return new Promise(() => {});
    },
  });
  await asked.promise;
  vi.runAllTimers();
  // A lookup without an answer counts as checked but not approved, and the poll still finishes,
  // which leaves the next one free to ask again.
  expect(await silent).toMatchObject({ checkedCount: 1, approvedCount: 0 });
  vi.useRealTimers();
  expect(await poll(orderId)).toMatchObject({ approvedCount: 1 });
});

// In both cases the till cannot tell whether the terminal charged the card, so the refusal must
// not sound like a plain failure.
test.for([
  ["lost", (faults: Faults) => faults.loseReply(CLIP_CHARGE)],
  ["a proxy's", (faults: Faults) => faults.fail(CLIP_CHARGE, { status: 502 })],
] as const)(
  "when the reply to a terminal's charge is %s, the till says where to look",
  async ([, breakIt]) => {
    const { server, db, terminals, sell } = await startTill();
    terminals.customer = "waits";
    const orderId = await sell();
    // This pending payment is at the other terminal, so it explains nothing about the Clip charge
    // that is about to lose its reply.
    await takePayment(db, await prepare(db, orderId, MERCADO_PAGO), CASHIER);
    const payment = await prepare(db, orderId, CLIP);
    breakIt(server.faults);
    await expectRefusal(
      db,
      () => takePayment(db, payment, CASHIER),
      expect.stringMatching(/^La terminal pudo haber cobrado. Revísala antes de intentar otra vez/),
    );

    // The warning is given once: confirming again goes through. It leaves a Clip payment pending
    // on the bill, and the next broken reply is then reported with the hint that the pending
    // charge is confirmed here.
    await takePayment(db, payment, CASHIER);
    const again = await prepare(db, orderId, CLIP);
    breakIt(server.faults);
    await expectRefusal(
      db,
      () => takePayment(db, again, CASHIER),
      expect.stringContaining("el cobro pendiente se confirma aquí"),
    );
  },
);

test("a card that is still unanswered is not charged twice, and undoes no payment in cash when its answer comes", async () => {
  const { server, device, db, terminals, sell } = await startTill();
  terminals.customer = "waits";
  const orderId = await sell();
  const payment = await prepare(db, orderId, CLIP);
  const silence = server.faults.hang(CLIP_CHARGE);
  const unanswered = takePayment(db, payment, CASHIER);
  // The charge must be on its way before the second attempt, or there would be nothing unanswered
  // to protect.
  await silence.reached;

  await expectRefusal(
    db,
    () => takePayment(db, payment, CASHIER),
    expect.stringContaining("aún no contesta"),
  );
  // An unanswered card blocks a further card charge but not cash, so the guest can still pay and
  // leave.
  expect(await takePayment(db, await prepare(db, orderId), CASHIER)).toMatchObject({ status: "paid" });
  silence.release();

  // The late answer is stored as a pending payment, on a bill that is already paid.
  expect(await unanswered).toMatchObject({ status: "pending_integrated" });
  expect(terminals.charges).toHaveLength(1);
  await settle(device);
  // Checked after syncing too: the pending card neither reopens the bill nor removes its closing
  // time.
  expect(await loadOrderRow(db, orderId)).toMatchObject({ status: "paid", closed_at: expect.any(String) });
});

const silence = (faults: Faults) => faults.holdReply(CLIP_CHARGE);
const cutOff = (faults: Faults) => faults.loseReply(CLIP_CHARGE);
const refuse = (faults: Faults) => faults.fail(CLIP_CHARGE, { status: 409 });

// The last column is a cash payment by another guest before the restart, with 0 for none. An
// unanswered charge is still warned about after such a payment. For a reply that was cut off, the
// payment ends the warning, and a refusal leaves none, because it is certain that nothing was
// charged.
test.for([
  ["is silent", "told", silence, 0],
  ["is silent, while another guest pays", "told", silence, 3000],
  ["is cut off", "told", cutOff, 0],
  ["was cut off before another guest paid", "not told", cutOff, 3000],
  ["has refused", "not told", refuse, 0],
] as const)(
  "when Tolmar ends while the terminal %s, whoever charges the bill next is %s to look there",
  async ([, verdict, breakIt, amount]) => {
    const { server, db, sell } = await startTill();
    installTestPage(db);
    const orderId = await sell();
    const hold = breakIt(server.faults);
    const failed = takePayment(db, await prepare(db, orderId, CLIP), CASHIER).catch(() => {});
    // A held reply keeps takePayment from finishing, so the test waits for the request to arrive.
    // The other faults return no hold and let the attempt end.
    await (hold ? hold.reached : failed);
    if (amount > 0) await takePayment(db, { ...(await prepare(db, orderId)), amount, tipAmount: 0 }, CASHIER);

    // Importing the module afresh drops what it kept in memory, while the database and the test
    // page remain. A warning after this point must come from something stored outside the module.
    vi.resetModules();
    const restarted = await import("./takePayment.ts");
    const inCash = await prepare(db, orderId);
    const charge = () => restarted.takePayment(db, inCash, CASHIER);
    if (verdict === "told") {
      await expectRefusal(db, charge, expect.stringMatching(/^La terminal pudo haber cobrado. Revísala/));
    }
    // Where a warning was due, it has now been given, so the same payment goes through on the
    // second try.
    expect(await charge()).toMatchObject({ method: "cash", status: "paid" });
  },
);

test.for(["waits", "paysAtOnce"] as const)(
  "a guest's card whose answer came behind the screen is shown before it is charged again (%s)",
  async (customer) => {
    const { db, terminals, sell } = await startTill();
    terminals.customer = customer;
    const orderId = await sell();
    // Paying 3000 of the 8500 leaves a balance, so a second identical charge would be possible.
    const payment = { ...(await prepare(db, orderId, CLIP)), amount: 3000, tipAmount: 0 };
    await takePayment(db, payment, CASHIER);
    // The same payment is refused because the bill it was made from did not show the first card.
    // One made from the reloaded bill passes, whether the card is pending or already approved.
    await expect(revalidatePayment(db, payment)).rejects.toThrow(BillChangedError);
    await revalidatePayment(db, await prepare(db, orderId, CLIP));
  },
);

test("the poll approves what the provider reports paid, past failures of any kind", async () => {
  const { server, db, terminals, sell, poll } = await startTill();
  terminals.customer = "waits";
  const orderId = await sell();
  // Three charges of 20.00 stay below the 8500 due, so the bill is still open after all of them
  // are approved.
  for (const terminal of [MERCADO_PAGO, CLIP, CLIP]) {
    await takePayment(
      db,
      await prepare(db, orderId, { ...terminal, tipPercent: 0, amountText: "20" }),
      CASHIER,
    );
  }
  expect(await poll(orderId)).toMatchObject({ checkedCount: 3, approvedCount: 0, lastResult: null });

  for (const charge of terminals.charges) charge.status = "paid";
  // One charge fails when the provider is asked and another when its cash movement is written. The
  // third must still be approved, which makes one approval of 2000 and one approval error.
  server.faults.fail(`GET /v1/mercadopago/point/orders/provider/${terminals.charges[0]?.providerId}`);
  db.failStatement(/INSERT INTO cash_movements/);
  expect(await poll(orderId)).toMatchObject({
    approvedCount: 1,
    approvedAmount: 2000,
    approvalErrors: [expect.any(Error)],
  });

  await db.runAsync("UPDATE payment_terminals SET status = 'disabled' WHERE provider = 'clip'");
  // Two of the three charges are approved by now: 8500 - 2 × 2000 = 4500.
  expect(await poll(orderId)).toMatchObject({
    checkedCount: 1,
    lastResult: { status: "partial", balanceDue: 4500 },
  });
});

test("the tips of declined cards are asked of nobody, and the bill stays paid while they are annulled", async () => {
  const { device, db, terminals, sell } = await startTill();
  terminals.customer = "waits";
  const orderId = await sell();
  const take = async (form: Partial<PaymentForm>) =>
    takePayment(db, await prepare(db, orderId, form), CASHIER);
  const declined = [await take(CLIP), await take(CLIP), await take(MERCADO_PAGO)];
  // Pending cards do not reduce what is due, so each of the three asks for the full 8500 plus a
  // tip of 850.
  expect(terminals.charges.map((charge) => charge.amountCents)).toEqual([9350, 9350, 9350]);

  // In cash with a tip of 20 percent: 8500 + 1700 = 10200.
  expect(await take({ tipPercent: 20 })).toMatchObject({ amount: 10200, status: "paid" });

  for (const { paymentId } of declined) {
    // Counting the three unapproved tips of 850 would raise the tip from 1700 to 4250. The ticket
    // must show just the tip that was paid, also while cards remain to be annulled.
    expect(await loadPrintOrder(db, orderId, "customer_ticket")).toMatchObject({ tip: 1700, total: 10200 });
    await cancelOrderPayment(db, {
      paymentId,
      reason: "Rechazada",
      authorizedByUserId: DEMO_STAFF.manager.id,
    });
    await settle(device);
    expect(await loadOrderRow(db, orderId)).toMatchObject({ status: "paid" });
  }
  expect(await loadOrderRow(db, orderId)).toMatchObject({ tip: 1700, total: 10200 });
  expect(await rowsOf(db, "cash_movements")).toMatchObject([{ amount: 10200 }]);
});

test("whichever statement fails after the terminal's reply, each charge ends as exactly one payment", async () => {
  const { db, terminals, sell, poll } = await startTill();
  terminals.customer = "paysAtOnce";
  captureConsole();

  // Each round makes a new sale and breaks the next statement in turn: the first, then the second,
  // and so on. The loop ends with the first round in which the payment ran fewer statements than
  // that number, so that nothing broke.
  for (let failing = 1, sabotaged = true; sabotaged; failing += 1) {
    const orderId = await sell();
    const payment = await prepare(db, orderId, failing % 2 ? CLIP : MERCADO_PAGO);
    // Emptied so that the length counts the statements of this payment alone.
    db.statements.length = 0;
    db.failStatement(failing);
    const taken = await takePayment(db, payment, CASHIER);
    db.failStatement(null);
    sabotaged = db.statements.length >= failing;
    // A failure after the card was charged does not reach the cashier as an error: the payment is
    // kept as pending, and the poll below completes it.
    expect(taken.status).toBe(sabotaged ? "pending_integrated" : "paid");
    await poll(orderId);
  }

  // Guards against a loop that ends early and proves little.
  expect(terminals.charges.length).toBeGreaterThan(15);
  // One payment for each charge, in the same order. The stored reference differs by provider: the
  // charge's own id for Clip, the provider's id for Mercado Pago.
  expect(await rowsOf(db, "payments")).toMatchObject(
    terminals.charges.map((charge) => ({
      order_id: charge.posOrderId,
      external_reference: charge.provider === "clip" ? charge.id : charge.providerId,
      amount: charge.amountCents,
      tip_amount: 850,
      status: "approved",
    })),
  );
  expect(await rowsOf(db, "cash_movements")).toHaveLength(terminals.charges.length);
  // The text carries its own WHERE clause, so this lists the orders that are not paid or not at
  // 8500 + 850. There must be none.
  expect(await rowsOf(db, "orders WHERE status <> 'paid' OR total <> 9350")).toEqual([]);
});

test("a charge that could not be stored at all is stored by the next confirmation, not charged again", async () => {
  const { db, terminals, sell } = await startTill();
  terminals.customer = "paysAtOnce";
  const orderId = await sell();
  const payment = await prepare(db, orderId, CLIP);
  const log = captureConsole();
  // Unlike a single failing statement, a missing audit table also defeats storing the payment as
  // pending. The card is charged and no local row tells of it, so the message has to give the
  // amount and reference.
  await db.execAsync("ALTER TABLE audit_events RENAME TO broken");
  const failure = await takePayment(db, payment, CASHIER).catch((error: Error) => error.message);
  expect(failure).toContain(`$93.50 (referencia ${terminals.charges[0]?.id})`);
  expect(log).toContainEqual(expect.stringContaining("no such table: audit_events"));

  await db.execAsync("ALTER TABLE broken RENAME TO audit_events");
  // The discount makes the payment differ from the bill, which would normally be refused. The
  // check below lets it pass, since the next confirmation has to be able to store the earlier
  // charge.
  await applyOrderDiscount(db, { orderId, amount: 500, reason: "Espera", authorizedByUserId: CASHIER });
  const inCash = { ...payment, method: "cash" } as const;
  await revalidatePayment(db, inCash);

  // Cash was confirmed, but the result is the earlier card charge at its original 9350.
  // `isEarlierCharge` tells the caller that no new money was taken.
  expect(await takePayment(db, inCash, CASHIER)).toMatchObject({
    status: "paid",
    method: "integrated_card",
    amount: 9350,
    isEarlierCharge: true,
  });
  expect(terminals.charges).toHaveLength(1);
  expect((await orderDetails(db, orderId)).payments).toMatchObject([{ amount: 9350, status: "approved" }]);
});

test("a terminal payment that two devices approve, then annul, before they sync is booked once each way", async () => {
  const { server, device, db, terminals, poll } = await startTill();
  const other = await pairDevice(server, "device_b");
  const items = [demoId("item", "Tacos al pastor"), demoId("item", "Refresco")];
  const placement = { serviceType: "takeout", openedByUserId: CASHIER } as const;
  const { orderId, lineIds } = await takeOrder(db, placement, ...items);
  terminals.customer = "waits";
  const { paymentId, amount } = await takePayment(
    db,
    await prepare(db, orderId, { ...CLIP, tipPercent: 0 }, lineIds.slice(1)),
    CASHIER,
  );
  await settle(device, other);
  // Loaded while the payment is still pending, and used later as the bill of a screen that has
  // missed the approval.
  const shown = await loadBill(db, orderId);
  const both = [db, other.db];

  for (const charge of terminals.charges) charge.status = "paid";
  // Each device approves on its own, with no sync in between, so both write the same approval.
  for (const on of both) expect(await poll(orderId, { on })).toMatchObject({ approvedCount: 1 });
  await settle(device, other);
  // A payment line that was added twice in the sync would show here as a second row or a doubled
  // amount.
  for (const each of both) expect(await rowsOf(each, "payment_lines")).toMatchObject([{ amount }]);
  // The outdated bill still lists the payment as pending. The poll reports it as resolved and does
  // not approve it again.
  expect(await poll(orderId, { shown })).toMatchObject({ resolvedCount: 1, approvedCount: 0 });

  const annulment = { paymentId, reason: "Duplicado", authorizedByUserId: DEMO_STAFF.manager.id };
  // Both devices annul before either hears of the other, which must still end in a single refund.
  for (const each of both) await cancelOrderPayment(each, annulment);
  await settle(device, other);
  for (const each of both) {
    expect(await rowsOf(each, "cash_movements")).toMatchObject([
      { type: "sale", amount },
      { type: "refund", amount },
    ]);
  }
});

test("a bill that two tills have charged says so on both, until one payment is annulled", async () => {
  const { server, device, db, sell } = await startTill();
  const other = await pairDevice(server, "device_b");
  const orderId = await sell();
  await settle(device, other);
  // Neither till knows of the other's payment, so both accept the full 8500. After syncing, the
  // bill has received 17000 and shows 8500 too much.
  for (const till of [device, other]) await pay(till.db, orderId, { authorizedByUserId: CASHIER });
  await settle(device, other);

  for (const till of [device, other]) {
    expect(await loadClosedTableOrderSummaries(till.db)).toMatchObject([
      { id: orderId, overpaidAmount: 8500 },
    ]);
  }
  const [payment] = (await orderDetails(db, orderId)).payments;
  // The annulment is made on the second device, and after the sync it clears the surplus on both.
  await cancelOrderPayment(other.db, {
    paymentId: payment?.id ?? "",
    reason: "Cobro doble",
    authorizedByUserId: DEMO_STAFF.manager.id,
  });
  await settle(device, other);
  for (const till of [device, other]) expect(await loadClosedTableOrderSummaries(till.db)).toEqual([]);
});

test("a terminal that refuses, or no server session, stores nothing and is not tried again", async () => {
  const { server, db, terminals, sell } = await startTill();
  const payment = await prepare(db, await sell(), CLIP);
  const confirm = () => takePayment(db, payment, CASHIER);

  // A refusal is a definite answer, so the server's message is shown as it is, without the advice
  // to look at the terminal.
  server.faults.fail(CLIP_CHARGE, { status: 409, message: "La terminal está ocupada." });
  await expectRefusal(db, confirm, "La terminal está ocupada.");
  // Without a session the attempt ends before a charge reaches the terminal, as the empty list
  // below confirms.
  clearCurrentBackendSession();
  await expectRefusal(db, confirm, "Vuelve a iniciar con PIN para cobrar con terminal integrada.");
  expect(terminals.charges).toEqual([]);
});
