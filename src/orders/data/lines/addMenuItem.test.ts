/*
 * Checks how a product becomes an order line, from the tap on the menu to the stored price, and
 * when it is refused. Each test gets a fresh restaurant, changes its menu or order rows directly,
 * adds products through the public functions and reads the order back. Prices are whole numbers,
 * and lines are compared in the order in which they were added. The last two tests cover the
 * numbering of orders by business day and the catalog that the menu is drawn from.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import {
  COMBO_WITH_BEER,
  createOrderingRestaurant,
  expectRefusal,
  orderDetails,
  sendOrder,
  TACOS_WITH_CHEESE,
  tableStatus,
  takeOrder,
} from "#dev/testing/testOrders.ts";
import { soldOutParts } from "#src/catalog/rules/profiles/productProfile.ts";
import { updateById } from "#src/store/database/sql.ts";
import { activeComboGroups, activeModifierGroups } from "../../rules/order/itemPicks.ts";
import { loadOrderDetails } from "../orderDetails.ts";
import { addMenuItemToOrder, addMenuItemUnlessConfigurable } from "./addMenuItem.ts";
import { loadPosMenuCatalog } from "./menuCatalog.ts";

let db: TestDatabase;

beforeEach(async () => {
  db = await createOrderingRestaurant();
});

// The folio test sets the clock, which would otherwise stay set for the tests after it.
afterEach(() => vi.useRealTimers());

describe("adding a product", () => {
  it("opens the table and copies the menu into its lines", async () => {
    // The kitchen name is stored trimmed, as "TAC", while a blank customer name gives way to the
    // product's own, "Tacos".
    await updateById(db, "menu_items", "item_tacos", { kitchen_name: " TAC ", customer_name: "  " });
    await seedRows(db, "menu_item_details", { menu_item_id: "item_combo", tax_rate_bps: 800 });
    // The blank id and the repeated one are dropped, which leaves salsa and cheese.
    const modifierIds = ["mod_salsa", "", "mod_cheese", "mod_salsa"];
    const tacos = { menuItemId: "item_tacos", quantity: 2.9, modifierIds, notes: " sin cebolla " };
    await takeOrder(db, { tableId: "table_1", guestCount: 3 }, tacos, COMBO_WITH_BEER, "item_water");

    expect(await tableStatus(db, "table_1")).toBe("occupied");
    expect(await loadOrderDetails(db, { tableId: "table_1" })).toMatchObject({
      order: { folio: 1, service_type: "table", status: "open", guest_count: 3, total: 37400 },
      lines: [
        {
          kitchenName: "TAC",
          customerName: "Tacos",
          quantity: 2,
          unitPrice: 11500,
          taxRateBps: 1600,
          notes: "sin cebolla",
          preparationAreaName: "Cocina",
          modifiers: [{ name: "Salsa" }, { name: "Queso", groupName: "Extras", priceDelta: 1500 }],
        },
        {
          unitPrice: 11900,
          taxRateBps: 800,
          comboComponents: [{ groupName: "Bebida", kitchenName: "Cerveza", extraPrice: 2000 }],
        },
        { status: "draft", preparationAreaId: null },
      ],
    });
  });

  it("joins only a plain unsent line, which keeps its price", async () => {
    const { orderId } = await sendOrder(db, { tableId: "table_1" }, "item_tacos");
    const withNote = { menuItemId: "item_tacos", notes: "dorados" };
    // The plain tacos open a line of their own here: the first line is already sent, and the other
    // two carry a modifier or a note.
    await takeOrder(db, { orderId }, TACOS_WITH_CHEESE, withNote, "item_tacos");
    await updateById(db, "menu_items", "item_tacos", { price: 99900 });
    // Found through its table, the order is the same one. The plain draft goes from 1 to 2 and
    // stays at 10000, because joining raises only the quantity and never reads the new price of
    // 99900.
    const sameOrderId = await addMenuItemToOrder(db, { tableId: "table_1", menuItemId: "item_tacos" });

    const { order, lines } = await orderDetails(db, sameOrderId);
    expect(order).toMatchObject({ id: orderId, status: "sent" });
    expect(lines.map(({ quantity, unitPrice }) => [quantity, unitPrice])).toEqual([
      [1, 10000],
      [1, 11500],
      [1, 10000],
      [2, 10000],
    ]);
  });

  it("asks only for what is still on sale", async () => {
    // Sums up a tap: "added", or the choices still to be made. Each group gives its minimum and
    // the names on sale, and each sold-out part follows as "sin" and its name.
    const tap = async (menuItemId: string) => {
      const result = await addMenuItemUnlessConfigurable(db, { menuItemId });
      if ("orderId" in result) return "added";
      const groups = [...activeModifierGroups(result.profile), ...activeComboGroups(result.profile)];
      return [
        ...groups.map(({ minSelected, options }) => [minSelected, ...options.map(({ name }) => name)]),
        ...soldOutParts(result.profile).map(({ name }) => `sin ${name}`),
      ];
    };
    const comboWithBeers = (quantity: number) => ({
      menuItemId: "item_combo",
      comboSelections: [{ groupId: "combo_drink", optionId: "option_beer", quantity }],
    });
    // Both groups now ask for two, so that the test can tell what happens to a minimum when fewer
    // options than that are left.
    await updateById(db, "modifier_groups", "group_extras", { min_selected: 2 });
    await updateById(db, "menu_combo_groups", "combo_drink", { min_selected: 2, max_selected: 2 });

    await db.runAsync("UPDATE modifiers SET active = 0 WHERE id <> 'mod_cheese'");
    await updateById(db, "menu_items", "item_water", { active: false });
    // With only cheese left, the minimum of the extras falls from 2 to 1. The combo's stays at 2
    // with one drink left, because the same drink can be chosen twice.
    expect([await tap("item_tacos"), await tap("item_combo")]).toEqual([[[1, "Queso"]], [[2, "Cerveza"]]]);
    await takeOrder(db, {}, TACOS_WITH_CHEESE, comboWithBeers(2));
    // One beer where two are required: the minimum counts units and not different options.
    const sellOneShort = () => addMenuItemToOrder(db, comboWithBeers(1));
    await expectRefusal(db, sellOneShort, "Selecciona al menos 2 opción en Bebida.");

    await updateById(db, "modifiers", "mod_cheese", { active: false });
    // An option leaves the combo when the product behind it is taken off sale.
    await updateById(db, "menu_items", "item_beer", { active: false });
    // Without any extra left the tacos have nothing to choose and go straight into an order. The
    // combo still gives its profile, for it now lacks a whole part.
    expect([await tap("item_tacos"), await tap("item_combo")]).toEqual(["added", ["sin Bebida"]]);

    await updateById(db, "menu_items", "item_combo", { active: false });
    await expectRefusal(db, () => tap("item_combo"), "El producto no existe o esta inactivo.");
  });

  // The modifier takes off at least as much as the tacos cost. The price stops at 0, and nothing
  // of the reduction turns up as a discount.
  it("never stores a negative price", async () => {
    const { orderId } = await takeOrder(db, {}, { menuItemId: "item_tacos", modifierIds: ["mod_free"] });
    expect(await orderDetails(db, orderId)).toMatchObject({
      lines: [{ unitPrice: 0 }],
      totals: { discount: 0 },
    });
  });

  it.each([
    [{ menuItemId: "item_gone" }, "El producto no existe o esta inactivo."],
    [
      { menuItemId: "item_beer", modifierIds: ["mod_cheese"] },
      "Uno o mas modificadores no existen o no pertenecen al producto.",
    ],
    [
      { menuItemId: "item_tacos", modifierIds: ["mod_cheese", "mod_salsa", "mod_free"] },
      "Selecciona máximo 2 opciones en Extras.",
    ],
    [
      { menuItemId: "item_combo", comboSelections: [{ groupId: "combo_drink", optionId: "option_gone" }] },
      "Una opción del combo ya no esta disponible.\nSelecciona al menos 1 opción en Bebida.",
    ],
    [{ menuItemId: "item_tacos", orderId: "order_gone" }, "La orden no existe."],
    [{ menuItemId: "item_tacos", customerId: "customer_gone" }, "El cliente no existe o esta inactivo."],
  ])("refuses %j", async (input, message) => {
    // The row is spread over the table, so an order id in it takes precedence: an unknown order is
    // refused, and the product does not fall back to the table. The combo row gets two messages,
    // since dropping the unknown option also leaves the drink below its minimum.
    await expectRefusal(db, () => addMenuItemToOrder(db, { tableId: "table_1", ...input }), message);
  });

  const advice = "Cancela con autorización o crea una orden nueva.";
  // Takeout and delivery orders close to new products once they are sent, whereas a table's order
  // goes on taking them. Paid and merged orders share one message.
  it.each([
    [{ service_type: "takeout", status: "sent" }, `La orden para llevar ya fue enviada. ${advice}`],
    [{ service_type: "delivery", status: "sent" }, `La orden delivery ya fue enviada. ${advice}`],
    [{ status: "paid" }, "La orden ya esta cerrada."],
    [{ status: "cancelled", merged_into_order_id: "order_other" }, "La orden ya esta cerrada."],
  ])("refuses an order that is %j", async (columns, message) => {
    const { orderId } = await takeOrder(db, { tableId: "table_1" }, "item_tacos");
    // The state is written straight into the row, so the refusal rests on these columns alone and
    // not on how an order comes to have them.
    await updateById(db, "orders", orderId, columns);
    await expectRefusal(db, () => addMenuItemToOrder(db, { orderId, menuItemId: "item_beer" }), message);
  });
});

it("folios start again at the organization's cutoff hour, and simultaneous orders never share one", async () => {
  // Gives the business day and the folio of a new order, as in "2026-03-09 1". With neither a
  // table nor an order in the input, each call opens an order of its own. A time without a zone is
  // read as local time.
  const folioAt = async (localTime: string) => {
    vi.setSystemTime(new Date(localTime));
    const { order } = await orderDetails(db, await addMenuItemToOrder(db, { menuItemId: "item_beer" }));
    return `${order.folio_date} ${order.folio}`;
  };

  expect(await folioAt("2026-03-09T23:00")).toBe("2026-03-09 1");
  // At 03:59 the day before still runs, so the count goes on to 2. At 04:00 a new one starts from
  // 1.
  expect(await folioAt("2026-03-10T03:59")).toBe("2026-03-09 2");
  // Both calls set the same time, since they share one clock and the second sets it before the
  // first has finished.
  const atOnce = await Promise.all([folioAt("2026-03-10T04:00"), folioAt("2026-03-10T04:00")]);
  expect(atOnce).toEqual(["2026-03-10 1", "2026-03-10 2"]);
  // With the cutoff at 0 the day turns at midnight, where a cutoff at four would still give the
  // 10th.
  await updateById(db, "organizations", "org_test", { business_day_cutoff_hour: 0 });
  expect(await folioAt("2026-03-11T00:00")).toBe("2026-03-11 1");
});

it("the catalog holds what is on sale, and trusts a workspace that it is handed", async () => {
  await db.runAsync("UPDATE menu_items SET active = 0 WHERE id <> 'item_flan'");
  // A category with nothing on sale is still listed, with a count of 0.
  await seedRows(db, "menu_categories", { id: "category_empty", name: "Vacía", sort_order: 9 });

  expect(await loadPosMenuCatalog(db)).toMatchObject({
    categories: [
      { name: "Menú", count: 1 },
      { name: "Vacía", count: 0 },
    ],
    items: [{ id: "item_flan" }],
  });
  // A null workspace counts as an answer, so the result is null, whereas leaving it out above
  // makes the function find one itself.
  expect(await loadPosMenuCatalog(db, { workspace: null })).toBeNull();
});
