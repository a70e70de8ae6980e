/*
 * Builds a restaurant database for order tests, drives orders through the app's own functions, and
 * reads back what was stored. The ordering restaurant comes first, because the product constants
 * name rows that it seeds. `takeOrder` then adds products one after another, and `sendOrder`
 * carries on from its result to the kitchen. The remaining helpers seed a payment, query tables
 * directly, or compare whole dumps of the database around an action. What changes lives in the
 * database handle passed from helper to helper, not in this module.
 */
import { expect } from "vitest";
import { createLocalId } from "#src/lib/ids.ts";
import { sendOrderToKitchen } from "#src/orders/data/kitchen/sendToKitchen.ts";
import { type AddMenuItemInput, addMenuItemToOrder } from "#src/orders/data/lines/addMenuItem.ts";
import { loadDetailsOfOrder } from "#src/orders/data/orderDetails.ts";
import { loadOrderRow } from "#src/orders/data/orderRows.ts";
import type { OrderDetails } from "#src/orders/rules/orderRecords.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { selectValue, updateById } from "#src/store/database/sql.ts";
import type { PaymentStatus } from "#src/store/rules/orderVocabulary.ts";
import { seedRows } from "./seedRows.ts";
import { dumpDatabase, type TestDatabase } from "./testDatabase.ts";
import { buildWorkspace, createTestRestaurant, testMenuItem } from "./testRestaurant.ts";

/** A product's id, or all of an addition. */
type Ordered = string | AddMenuItemInput;

/**
 * What an addition may carry besides its product, so that one placement can be spread under
 * several products.
 */
type Placement = Omit<AddMenuItemInput, "menuItemId">;

/**
 * With the seeded prices, 10000 for the tacos and 1500 for the cheese add up to 11500.
 */
export const TACOS_WITH_CHEESE = { menuItemId: "item_tacos", modifierIds: ["mod_cheese"] };

/**
 * The combo's 9900 and the beer option's extra 2000 add up to 11900. The drink is required, since
 * its group has a minimum and a maximum of 1.
 */
export const COMBO_WITH_BEER = {
  menuItemId: "item_combo",
  comboSelections: [{ groupId: "combo_drink", optionId: "option_beer" }],
};

/**
 * The test restaurant with more on its menu: extras for the tacos, a combo with one drink, a flan for
 * dessert, a soup in two sizes, and 10 kg of meat (`ing_meat`), of which an order of tacos takes 0.25.
 */
export async function createOrderingRestaurant(): Promise<TestDatabase> {
  // An override replaces the whole `menuItems` list, so the three basic products have to be spread
  // in again before the new ones.
  const db = await createTestRestaurant({
    menuItems: [
      ...buildWorkspace().menuItems,
      testMenuItem("item_combo", { name: "Combo", price: 9900, prepTimeMinutes: 15 }),
      testMenuItem("item_flan", { name: "Flan", price: 4000, defaultCourse: "dessert" }),
      testMenuItem("item_soup_small", { name: "Sopa chica", price: 6000 }),
      testMenuItem("item_soup_large", { name: "Sopa grande", price: 8000 }),
    ],
  });
  // The two sizes are separate products with their own prices. The shared `variant_group_id` ties
  // them together and the label tells them apart.
  const soup = { variant_group_id: "soup" };
  await updateById(db, "menu_items", "item_soup_small", { ...soup, variant_label: "Chica" });
  await updateById(db, "menu_items", "item_soup_large", { ...soup, variant_label: "Grande" });
  // These rows refer to products by id, so they are seeded once the products are stored.
  await seedExtras(db);
  await seedCombo(db);
  await seedMeat(db);
  return db;
}

async function seedExtras(db: SqlHandle): Promise<void> {
  // The group allows two choices but is given three modifiers, so a test can go over the limit by
  // picking them all.
  const group = {
    id: "group_extras",
    menu_item_id: "item_tacos",
    name: "Extras",
    max_selected: 2,
    active: 1,
  };
  const extra = { modifier_group_id: group.id, active: 1 };
  await seedRows(db, "modifier_groups", group);
  // The deltas cover a surcharge, no change, and a discount larger than the product itself: 10000
  // - 20000 is -10000, so the plain sum falls below zero.
  await seedRows(
    db,
    "modifiers",
    { ...extra, id: "mod_cheese", name: "Queso", price_delta: 1500, sort_order: 1 },
    { ...extra, id: "mod_salsa", name: "Salsa", price_delta: 0, sort_order: 2 },
    { ...extra, id: "mod_free", name: "Cortesía", price_delta: -20000, sort_order: 3 },
  );
}

async function seedCombo(db: SqlHandle): Promise<void> {
  const group = { id: "combo_drink", combo_menu_item_id: "item_combo", name: "Bebida", active: 1 };
  const option = { combo_group_id: group.id, active: 1 };
  await seedRows(db, "menu_combo_groups", { ...group, min_selected: 1, max_selected: 1 });
  await seedRows(
    db,
    "menu_combo_options",
    { ...option, id: "option_beer", menu_item_id: "item_beer", extra_price: 2000, sort_order: 1 },
    { ...option, id: "option_water", menu_item_id: "item_water", sort_order: 2 },
  );
}

async function seedMeat(db: SqlHandle): Promise<void> {
  await seedRows(db, "ingredients", {
    id: "ing_meat",
    name: "Carne",
    unit: "kg",
    stock_quantity: 10,
    active: 1,
  });
  const recipe = { id: "recipe_tacos", menu_item_id: "item_tacos", ingredient_id: "ing_meat" };
  // Ten kilos at 0.25 are enough for exactly 40 orders of tacos. Quarters have an exact binary
  // form, so sums of them can be compared without rounding.
  await seedRows(db, "menu_item_ingredients", { ...recipe, quantity: 0.25, unit: "kg", unit_cost: 12000 });
}

/** Opens an order as the waiter, at a table or else to take out, with the products still unsent. */
export async function takeOrder(db: LocalDatabase, where: Placement, ...products: Ordered[]) {
  // If the placement names no order, the first addition supplies the id and the later ones join
  // that order.
  let orderId = where.orderId ?? "";
  for (const product of products) {
    const addition = typeof product === "string" ? { menuItemId: product } : product;
    // The order of the spreads matters: the waiter is a default that the placement or the product
    // may replace, while `orderId` comes last so that the running id wins over both. The additions
    // are awaited in turn because each needs the id returned by the one before.
    orderId = await addMenuItemToOrder(db, { openedByUserId: "user_server", ...where, ...addition, orderId });
  }
  const lineIds = (await orderDetails(db, orderId)).lines.map((line) => line.id);
  // `lineId` is a shortcut to the first line, for tests that order a single product.
  return { orderId, lineIds, lineId: lineIds[0] ?? "" };
}

/**
 * Takes an order as `takeOrder` does, sends it to the kitchen, and adds the ids of its kitchen
 * tickets to the result.
 */
export async function sendOrder(db: LocalDatabase, where: Placement, ...products: Ordered[]) {
  const order = await takeOrder(db, where, ...products);
  await sendOrderToKitchen(db, order.orderId);
  const tickets = await rowsOf<{ id: string; order_id: string }>(db, "kitchen_tickets");
  // The table may hold tickets of other orders too, so they are narrowed to this one. They stay in
  // stored order, which makes `ticketId` the first one created for it.
  const ticketIds = tickets.filter((ticket) => ticket.order_id === order.orderId).map((ticket) => ticket.id);
  return { ...order, ticketIds, ticketId: ticketIds[0] ?? "" };
}

/**
 * Reads the order row afresh and hands it to the details loader, so a test that calls this after
 * an action sees what is stored by then.
 */
export async function orderDetails(db: SqlHandle, orderId: string): Promise<OrderDetails> {
  return loadDetailsOfOrder(db, await loadOrderRow(db, orderId));
}

/** A payment for one line, with nothing of what charging it would set off. */
export async function seedLinePayment(
  db: SqlHandle,
  { orderId, lineId }: { orderId: string; lineId: string },
  amount: number,
  status: PaymentStatus = "approved",
): Promise<void> {
  // The id is made here because both rows need it: the payment as its own, and the payment line to
  // point at it.
  const id = createLocalId("pay");
  await seedRows(db, "payments", { id, order_id: orderId, method: "cash", amount, status });
  await seedRows(db, "payment_lines", {
    id: createLocalId("pline"),
    payment_id: id,
    order_line_id: lineId,
    amount,
  });
}

/** The rows of `from` (a table, with any filter), in the order they were stored. */
export function rowsOf<Row = Record<string, unknown>>(db: SqlHandle, from: string, columns = "*") {
  // `from` goes into the statement as text, which is what lets it carry a `WHERE` clause. The
  // ordering is appended after it, so it can't bring an `ORDER BY` or `LIMIT` of its own.
  return db.getAllAsync<Row>(`SELECT ${columns} FROM ${from} ORDER BY rowid`);
}

export function tableStatus(db: SqlHandle, tableId: string): Promise<string | null> {
  return selectValue(db, "SELECT status FROM dining_tables WHERE id = ?", tableId);
}

/**
 * The amount is in the ingredient's own unit. Once two orders of tacos have taken their meat, the
 * seeded 10 is down to 9.5.
 */
export function stockOf(db: SqlHandle, ingredientId: string): Promise<number | null> {
  return selectValue(db, "SELECT stock_quantity FROM ingredients WHERE id = ?", ingredientId);
}

export async function auditTrail(db: SqlHandle) {
  const events = await db.getAllAsync<{ action: string; actor: string; reason: string; metadata: string }>(
    "SELECT action, actor_user_id AS actor, reason, metadata_json AS metadata FROM audit_events ORDER BY rowid",
  );
  // Metadata is stored as JSON text. Parsing it lets tests compare its structure, regardless of
  // spacing or the order of keys.
  return events.map((event) => ({ ...event, metadata: JSON.parse(event.metadata) as unknown }));
}

/**
 * Gives the print jobs in stored order with the payload parsed, while the other columns pass
 * through as they are.
 */
export async function printJobs(db: SqlHandle) {
  const jobs = await rowsOf<Record<string, unknown> & { payload: string }>(db, "print_jobs");
  return jobs.map((job) => ({ ...job, payload: JSON.parse(job.payload) as unknown }));
}

/** The action fails with exactly that message and stores nothing. */
export async function expectRefusal(db: SqlHandle, action: () => Promise<unknown>, message: string) {
  // The action comes as a function so that it can't start before this first dump is taken.
  const before = await dumpDatabase(db);
  // The string has to be equal, not just contained, but other properties of the error are ignored.
  await expect(action()).rejects.toMatchObject({ message });
  expect(await dumpDatabase(db)).toEqual(before);
}

/** The action succeeds and stores nothing. */
export async function expectNoChange<T>(db: SqlHandle, action: () => Promise<T>): Promise<T> {
  const before = await dumpDatabase(db);
  // A failing action rejects here, before the comparison. Its result is handed back so that the
  // test can go on to check it.
  const result = await action();
  expect(await dumpDatabase(db)).toEqual(before);
  return result;
}
