/*
 * Takes test orders through to payment: a restaurant with an open cash shift, a table already
 * served, and the rows that particular ways of paying need. A test normally creates the charging
 * restaurant, calls `serveTable`, and passes the order id it returns to `pay`. The gift card,
 * customer and terminal helpers write their rows directly instead of going through the app's
 * operations.
 */
import { openCashShift } from "#src/checkout/data/cash/cashShifts.ts";
import { registerOrderPayment } from "#src/checkout/data/payments/registerPayment.ts";
import type { PaymentRegistration } from "#src/checkout/rules/payments/paymentRecords.ts";
import { markOrderServed } from "#src/orders/data/kitchen/serving.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { type SqlRow, updateById } from "#src/store/database/sql.ts";
import { seedRows } from "./seedRows.ts";
import type { TestDatabase } from "./testDatabase.ts";
import { createOrderingRestaurant, sendOrder } from "./testOrders.ts";

/** The ordering restaurant with its register open. */
export async function createChargingRestaurant(): Promise<TestDatabase> {
  const db = await createOrderingRestaurant();
  // The test workspace lists its register as closed, so a shift has to be opened on it. The
  // opening amount is text, unlike the numeric prices.
  await openCashShift(db, {
    cashRegisterId: "register_main",
    openingAmount: "1000",
    authorizedByUserId: "user_cashier",
  });
  return db;
}

/** A table that has been served tacos (10000) and a beer (5000). */
export async function serveTable(db: LocalDatabase, tableId = "table_1") {
  const { orderId, lineIds } = await sendOrder(db, { tableId }, "item_tacos", "item_beer");
  await markOrderServed(db, orderId);
  // Relies on the line ids coming back in the order the products were passed above. The two lines
  // add up to 15000.
  const [tacos = "", beer = ""] = lineIds;
  return { orderId, tacos, beer };
}

/** The cashier takes the whole balance in cash, unless told otherwise. */
export function pay(db: LocalDatabase, orderId: string, payment: Partial<PaymentRegistration> = {}) {
  // The payment is spread last, so it can replace the method or the cashier, or add fields such as
  // an amount.
  return registerOrderPayment(db, {
    orderId,
    method: "cash",
    authorizedByUserId: "user_cashier",
    ...payment,
  });
}

/** The card `gift_1`, code AB12CD, good in every branch. */
export async function seedGiftCard(db: SqlHandle, balance: number, columns: SqlRow = {}): Promise<void> {
  // A null branch is what leaves the card unbound. `columns` is spread after the balances below,
  // so a test can make the current balance differ from the initial one.
  const card = { id: "gift_1", code: "AB12CD", branch_id: null, status: "active" };
  await seedRows(db, "gift_cards", {
    ...card,
    initial_balance: balance,
    current_balance: balance,
    ...columns,
  });
}

/** Makes `customer_1` the order's customer. */
export async function assignCustomer(db: SqlHandle, orderId: string): Promise<void> {
  // The customer's id is fixed, so a second call on the same database would seed the same id
  // again.
  await seedRows(db, "customers", { id: "customer_1", name: "Ana", active: 1 });
  await updateById(db, "orders", orderId, { customer_id: "customer_1" });
}

/** The branch's integrated terminals, `terminal_clip` and `terminal_mercado_pago`. */
export async function seedTerminals(db: SqlHandle): Promise<void> {
  for (const provider of ["clip", "mercado_pago"]) {
    const terminal = { provider, provider_label: provider, integration_type: "integrated", status: "active" };
    await seedRows(db, "payment_terminals", { id: `terminal_${provider}`, ...terminal });
  }
}
