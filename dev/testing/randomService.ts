/*
 * A collection of things that staff can do on a device, each driven by one whole number, so that a
 * random run can be repeated from its numbers. Most actions are built by `onOneOf`, which finds
 * the rows that an action could apply to, picks one and hands on what is left of the number. The
 * three exported groups separate daily service, guests' benefits and orders without a table. An
 * action may well be refused for the state that a bill is in; `ignoreRefusal` tells such a refusal
 * from a real fault.
 */
import { cancelOrderPayment } from "#src/checkout/data/payments/cancelPayment.ts";
import { closeCoveredOrder } from "#src/checkout/data/payments/closeCoveredOrder.ts";
import { reopenPaidOrder } from "#src/checkout/data/payments/reopenOrder.ts";
import type { PaymentRegistration } from "#src/checkout/rules/payments/paymentRecords.ts";
import { BillChangedError } from "#src/checkout/rules/payments/paymentRules.ts";
import { advanceDeliveryOrder } from "#src/customers/data/deliveryOrders.ts";
import { assignCustomerToOrder } from "#src/customers/data/engagement/orderEngagement.ts";
import { startDeliveryForNewCustomer } from "#src/customers/data/newDelivery.ts";
import {
  markPlatformOrderDelivered,
  recallKitchenTicket,
  updateKitchenTicketStatus,
} from "#src/orders/data/kitchen/kitchenTickets.ts";
import { sendOrderToKitchen } from "#src/orders/data/kitchen/sendToKitchen.ts";
import { markOrderServed } from "#src/orders/data/kitchen/serving.ts";
import { addMenuItemToOrder } from "#src/orders/data/lines/addMenuItem.ts";
import { applyOrderDiscount, applyOrderLineDiscount } from "#src/orders/data/lines/discounts.ts";
import { cancelOrderLineWithReason } from "#src/orders/data/lines/lineCancellation.ts";
import { correctOrderLine } from "#src/orders/data/lines/lineCorrection.ts";
import { loadOrderLineRow } from "#src/orders/data/lines/lineRows.ts";
import { updateOrderLineQuantity } from "#src/orders/data/orderEdits.ts";
import { mergeOrderIntoTable } from "#src/orders/data/tables/mergeOrders.ts";
import { moveOrderToTable } from "#src/orders/data/tables/moveOrder.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { DEMO, DEMO_STAFF, demoId } from "../demo/demoRestaurant.ts";
import { orderDetails } from "./testOrders.ts";
import { pay } from "./testPayments.ts";

/** Something the staff does on one device. `roll` is any whole number, and decides on what and how. */
type StaffAction = (db: LocalDatabase, roll: number) => Promise<unknown>;

const BY_MANAGER = { authorizedByUserId: DEMO_STAFF.manager.id, reason: "Prueba" };

/** Few tables, so that the devices keep getting in each other's way. */
const TABLES = ["1", "2", "3"].map((number) => demoId("table", number));
const REGULAR_CUSTOMER = demoId("customer", "Ana Torres");

const comboChoice = (group: string, option: string) => ({
  groupId: demoId("combo", `Combo taquero ${group}`),
  optionId: demoId("option", `Combo taquero ${option}`),
});

const PRODUCTS = [
  { menuItemId: demoId("item", "Tacos al pastor") },
  { menuItemId: demoId("item", "Agua de horchata") },
  { menuItemId: demoId("item", "Refresco"), quantity: 2 },
  {
    menuItemId: demoId("item", "Tacos de bistec"),
    modifierIds: [demoId("modifier", "Tacos de bistec Con queso")],
  },
  {
    menuItemId: demoId("item", "Combo taquero"),
    comboSelections: [comboChoice("Tacos", "Tacos de carnitas"), comboChoice("Bebida", "Refresco")],
  },
];

/**
 * Fixed amounts, chosen without looking at what the bill owes, so one of them may be more than is
 * due.
 */
const PART_PAYMENTS: Partial<PaymentRegistration>[] = [
  { method: "cash", amount: 2000, tipAmount: 500 },
  { method: "transfer", amount: 1500, externalReference: "SPEI" },
  { method: "gift_card", amount: 1000, giftCardCode: DEMO.giftCardCode },
];

const PAID_ORDERS = "SELECT id FROM orders WHERE status = 'paid'";
const SERVED_LINES = "SELECT id FROM order_lines WHERE status = 'served'";
const COUNTED_PAYMENTS = "SELECT id FROM payments WHERE status <> 'cancelled'";
/**
 * A query here has to end in its WHERE clause, because `onOneOf` appends an ORDER BY and other
 * queries append further conditions.
 */
const OPEN_ORDERS = "SELECT id FROM orders WHERE status IN ('open', 'sent', 'ready_for_payment')";
const DRAFT_LINES = "SELECT id FROM order_lines WHERE status = 'draft'";
/** No screen opens a platform's order. */
const SENT_LINES = `SELECT id FROM order_lines WHERE status IN ('sent', 'in_preparation', 'ready')
  AND order_id IN (SELECT id FROM orders WHERE source IS NULL)`;
const OPEN_TICKETS = "SELECT id FROM kitchen_tickets WHERE status <> 'served'";
const SERVED_TICKETS = "SELECT id FROM kitchen_tickets WHERE status = 'served'";

/**
 * Wraps around, so a whole number from 0 up fits a list of any length but zero: 7 among three
 * choices gives index 1.
 */
function pick<T>(choices: readonly T[], roll: number): T {
  return choices[roll % choices.length] as T;
}

/** An action on one of the rows that the query finds; nothing when it finds none. */
function onOneOf(
  query: string,
  act: (db: LocalDatabase, id: string, roll: number) => Promise<unknown>,
): StaffAction {
  // The row uses up the remainder and `act` gets the quotient, so the row doesn't dictate the rest
  // of the choices. With 5 rows, 17 picks index 2 and hands on 3. Using 17 again would tie each
  // row to a few variants.
  return async (db, roll) => {
    // Without a fixed order the same number could pick another row on the next run.
    const rows = await db.getAllAsync<{ id: string }>(`${query} ORDER BY rowid`);
    if (rows.length > 0) await act(db, pick(rows, roll).id, Math.floor(roll / rows.length));
  };
}

/**
 * One number decides on table, customer and product alike. 7 gives the second table, the regular
 * customer and the third product, two of them.
 */
const addProduct: StaffAction = (db, roll) =>
  addMenuItemToOrder(db, {
    tableId: pick(TABLES, roll),
    customerId: roll % 2 ? REGULAR_CUSTOMER : null,
    ...pick(PRODUCTS, roll),
  });

export const STAFF_ACTIONS = {
  addProduct,
  async addAndSend(db, roll) {
    // What an action returns is typed as unknown, hence the conversion of the order's id.
    await sendOrderToKitchen(db, String(await addProduct(db, roll)));
  },
  send: onOneOf(OPEN_ORDERS, (db, orderId) => sendOrderToKitchen(db, orderId)),
  changeDraft: onOneOf(DRAFT_LINES, (db, lineId, roll) => updateOrderLineQuantity(db, lineId, roll % 3)),
  discountOrder: onOneOf(OPEN_ORDERS, (db, orderId, roll) =>
    applyOrderDiscount(db, { orderId, amount: (roll % 3) * 500, ...BY_MANAGER }),
  ),
  discountLine: onOneOf(SENT_LINES, (db, lineId, roll) =>
    applyOrderLineDiscount(db, { lineId, amount: (roll % 3) * 300, ...BY_MANAGER }),
  ),
  correctLine: onOneOf(SENT_LINES, (db, lineId, roll) =>
    correctOrderLine(db, { lineId, quantity: 1 + (roll % 4), ...BY_MANAGER }),
  ),
  cancelLine: onOneOf(SENT_LINES, (db, lineId) =>
    cancelOrderLineWithReason(db, { lineId, wasPrepared: false, ...BY_MANAGER }),
  ),
  move: onOneOf(OPEN_ORDERS, (db, orderId, roll) =>
    moveOrderToTable(db, { orderId, targetTableId: pick(TABLES, roll), ...BY_MANAGER }),
  ),
  merge: onOneOf(OPEN_ORDERS, (db, sourceOrderId, roll) =>
    mergeOrderIntoTable(db, { sourceOrderId, targetTableId: pick(TABLES, roll), ...BY_MANAGER }),
  ),
  cook: onOneOf(OPEN_TICKETS, (db, ticketId, roll) =>
    updateKitchenTicketStatus(db, ticketId, pick(["cooking", "ready", "served"] as const, roll)),
  ),
  recall: onOneOf(SERVED_TICKETS, (db, ticketId) => recallKitchenTicket(db, ticketId)),
  charge: onOneOf(OPEN_ORDERS, (db, orderId) => serveAndPay(db, orderId, {})),
  chargePart: onOneOf(OPEN_ORDERS, (db, orderId, roll) =>
    serveAndPay(db, orderId, pick(PART_PAYMENTS, roll)),
  ),
  chargeLine: onOneOf(SERVED_LINES, async (db, lineId) => {
    // A served line is picked without its bill, so the bill is looked up here. The payment then
    // covers this line alone.
    const line = await loadOrderLineRow(db, lineId);
    await pay(db, line.order_id, { lineIds: [lineId] });
  }),
  cancelPayment: onOneOf(COUNTED_PAYMENTS, (db, paymentId) =>
    cancelOrderPayment(db, { paymentId, ...BY_MANAGER }),
  ),
  reopen: onOneOf(PAID_ORDERS, (db, orderId) => reopenPaidOrder(db, { orderId, ...BY_MANAGER })),
} satisfies Record<string, StaffAction>;

/** What a bill's guests get: points and courtesies. */
export const GUEST_ACTIONS = {
  chooseCustomer: onOneOf(OPEN_ORDERS, (db, orderId, roll) =>
    assignCustomerToOrder(db, { orderId, customerId: roll % 3 ? REGULAR_CUSTOMER : null }),
  ),
  giveAway: onOneOf(OPEN_ORDERS, async (db, orderId) => {
    // Sent and served first, as for a charge, and only then read, so that the balance is the one
    // left after those steps.
    await sendOrderToKitchen(db, orderId);
    await markOrderServed(db, orderId);
    const { orderDiscountAmount, totals } = await orderDetails(db, orderId);
    // The discount is given as a whole, not as an addition: with 500 already taken off and 1200
    // still due, it becomes 1700. That leaves nothing to pay, and the bill can be closed without a
    // payment.
    const amount = orderDiscountAmount + totals.balanceDue;
    await applyOrderDiscount(db, { orderId, amount, ...BY_MANAGER });
    await closeCoveredOrder(db, { orderId, ...BY_MANAGER });
  }),
} satisfies Record<string, StaffAction>;

const DELIVERY = {
  organizationId: DEMO.organizationId,
  branchId: DEMO.branchId,
  customerName: "Eva",
  address: "Regina 40",
};
/**
 * Extends the open orders' condition. Orders with a source are left out here; `handOver` takes
 * care of those.
 */
const OPEN_DELIVERIES = `${OPEN_ORDERS} AND service_type = 'delivery' AND source IS NULL`;

/** Orders without a table, and cards that a terminal never confirms. */
export const COUNTER_ACTIONS = {
  // No table is given, so the service type says what kind of order it is.
  takeout: (db, roll) => addMenuItemToOrder(db, { serviceType: "takeout", ...pick(PRODUCTS, roll) }),
  async delivery(db, roll) {
    const orderId = await startDeliveryForNewCustomer(db, {
      ...DELIVERY,
      phone: String(5_500_000_000 + roll),
    });
    // One number in four leaves a delivery without a single line, a state that the other actions
    // then have to cope with.
    const callerHangsUp = roll % 4 === 0;
    if (!callerHangsUp) await addMenuItemToOrder(db, { orderId, ...pick(PRODUCTS, roll) });
  },
  addToDelivery: onOneOf(OPEN_DELIVERIES, (db, orderId, roll) =>
    addMenuItemToOrder(db, { orderId, ...pick(PRODUCTS, roll) }),
  ),
  advanceDelivery: onOneOf(OPEN_DELIVERIES, async (db, orderId, roll) => {
    await sendOrderToKitchen(db, orderId);
    // Advances one to three steps: 5 leaves a remainder of 2, and the loop runs for 0, 1 and 2. A
    // refused step throws and ends the action there.
    for (let step = 0; step <= roll % 3; step += 1) await advanceDeliveryOrder(db, orderId);
  }),
  handOver: onOneOf(`${OPEN_ORDERS} AND source IS NOT NULL`, (db, orderId) =>
    markPlatformOrderDelivered(db, orderId),
  ),
  declineCard: onOneOf(OPEN_ORDERS, async (db, orderId, roll) => {
    // The number makes the reference differ from one attempt to another.
    await serveAndPay(db, orderId, { method: "integrated_card", externalReference: `declined_${roll}` });
    // An odd number goes on to pay the bill again, while the card payment before it is still
    // unconfirmed.
    if (roll % 2) await pay(db, orderId);
  }),
} satisfies Record<string, StaffAction>;

/** The staff is told no in a sentence; anything else is a fault. */
export function ignoreRefusal(error: Error): void {
  // The name is compared because `instanceof Error` would also let through a TypeError or another
  // subclass with a name of its own. `BillChangedError` is let through by its class.
  const isExpected = error.name === "Error" || error instanceof BillChangedError;
  // The full stop matters as well: a message without one counts as a fault and is thrown on. New
  // refusals in the application must therefore be written as sentences, or a random run will stop
  // at them.
  if (!isExpected || !error.message.endsWith(".")) throw error;
}

/**
 * Lines have to be sent before they can be served, and served before they are charged. Each step
 * sees what the one before it stored, so they can't run side by side.
 */
async function serveAndPay(db: LocalDatabase, orderId: string, payment: Partial<PaymentRegistration>) {
  await sendOrderToKitchen(db, orderId);
  await markOrderServed(db, orderId);
  await pay(db, orderId, payment);
}
