/*
 * Follows takeout orders that are paid before they are cooked, and checks that the kitchen display
 * still shows what is to be cooked. Each case is a list of steps run in order on one order of
 * tacos and beer, with the clock set before each step. The steps share a signature so that they
 * can be combined freely, and the display is read once at the end.
 */
import { expect, test } from "vitest";
import { march, setClock } from "#dev/testing/testCash.ts";
import { orderDetails, sendOrder } from "#dev/testing/testOrders.ts";
import { createChargingRestaurant, pay } from "#dev/testing/testPayments.ts";
import { cancelOrderPayment } from "#src/checkout/data/payments/cancelPayment.ts";
import { closeCoveredOrder } from "#src/checkout/data/payments/closeCoveredOrder.ts";
import { approvePendingIntegratedPayment } from "#src/checkout/data/payments/registerPayment.ts";
import { reopenPaidOrder } from "#src/checkout/data/payments/reopenOrder.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { applyOrderDiscount, applyOrderLineDiscount } from "../lines/discounts.ts";
import { loadKdsDashboard } from "./kdsQueries.ts";
import { markOrderServed } from "./serving.ts";

const BY_MANAGER = { reason: "Ajuste", authorizedByUserId: "user_manager" };
/**
 * Request and approval use the same reference, so both concern the same card payment.
 */
const CARD = { method: "integrated_card", externalReference: "mp_1" } as const;

type Step = (db: LocalDatabase, orderId: string, lineId: string) => Promise<unknown>;

// Of tacos (10000) and a beer (5000) to go.
const giveTacos: Step = (db, _, lineId) =>
  applyOrderLineDiscount(db, { lineId, amount: 10000, ...BY_MANAGER });
const takeDeposit: Step = (db, orderId) => pay(db, orderId, { amount: 10000 });
const payAll: Step = (db, orderId) => pay(db, orderId);
/**
 * Pays for the last line by its id rather than by amount alone. After a deposit of 10000 its 5000
 * completes the 15000.
 */
const payBeer: Step = async (db, orderId) => {
  const beer = (await orderDetails(db, orderId)).lines.at(-1)?.id ?? "";
  await pay(db, orderId, { amount: 5000, lineIds: [beer] });
};
/** As in a kitchen that cooks from paper. */
const markNothing: Step = async () => setClock(march("10 18:00"));
const askForDeposit: Step = (db, orderId) => pay(db, orderId, { amount: 10000, ...CARD });
const askForCard: Step = (db, orderId) => pay(db, orderId, CARD);
const approveCard: Step = (db, orderId) =>
  approvePendingIntegratedPayment(db, { orderId, ...CARD, ...BY_MANAGER });
/**
 * Annuls only the latest payment: after a deposit and a card, the card goes and the deposit stays.
 */
const annulLast: Step = async (db, orderId) => {
  const paymentId = (await orderDetails(db, orderId)).payments.at(-1)?.id ?? "";
  await cancelOrderPayment(db, { paymentId, ...BY_MANAGER });
};
/**
 * Covers exactly what a deposit of 10000 leaves of 15000, so the order can be closed without
 * another payment.
 */
const discountRest: Step = (db, orderId) => applyOrderDiscount(db, { orderId, amount: 5000, ...BY_MANAGER });
const close: Step = (db, orderId) => closeCoveredOrder(db, { orderId, ...BY_MANAGER });
const reopen: Step = (db, orderId) => reopenPaidOrder(db, { orderId, ...BY_MANAGER });
const handOver: Step = (db, orderId) => markOrderServed(db, orderId);

// The last two cases take the same payments and differ only in the hour at which the display is
// read: paid dishes that nobody marked drop off it after some hours.
test.each<[string, Step[], shown: string[]]>([
  ["with a free dish, whose payment is annulled", [giveTacos, payAll, annulLast], ["Tacos", "Cerveza"]],
  [
    "with a deposit, whose card is annulled",
    [takeDeposit, askForCard, approveCard, annulLast],
    ["Tacos", "Cerveza"],
  ],
  [
    "with a deposit, closed by a discount and reopened",
    [takeDeposit, discountRest, close, reopen],
    ["Tacos", "Cerveza"],
  ],
  [
    "with a card as deposit, closed by a discount and reopened",
    [askForDeposit, approveCard, discountRest, close, reopen],
    ["Tacos", "Cerveza"],
  ],
  ["handed over by a clock that is ahead, then paid", [handOver, payAll], []],
  ["with a deposit, whose rest is paid by dishes", [takeDeposit, payBeer], ["Tacos", "Cerveza"]],
  ["with a deposit, whose rest was paid by dishes hours ago", [takeDeposit, payBeer, markNothing], []],
])("a takeout %s: the display has what is to be cooked", async (_, steps, shown) => {
  setClock(march("10 14:00"));
  const db = await createChargingRestaurant();
  const { orderId, lineId } = await sendOrder(db, { serviceType: "takeout" }, "item_tacos", "item_beer");
  for (const [index, step] of steps.entries()) {
    // Steps run a minute apart, at 14:01, 14:02 and so on. Handing over is stamped 14:30, so the
    // payment after it, at 14:02, seems to come before it.
    setClock(march(step === handOver ? "10 14:30" : `10 14:0${index + 1}`));
    await step(db, orderId, lineId);
  }
  const { tickets } = await loadKdsDashboard(db);
  expect(tickets.flatMap(({ lines }) => lines.map(({ name }) => name))).toEqual(shown);
});
