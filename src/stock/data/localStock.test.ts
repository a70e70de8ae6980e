/*
 * Checks how stock changes, both when order lines are served and when ingredients are kept by
 * hand. A new test database is built before each test, so quantities start from the same seeded
 * values, such as 10 of meat. The deduction tests take an order, mark lines as served and read the
 * stock and movements back. The others go through the exported functions and compare the loaded
 * inventory state, or expect a refusal with its exact message.
 */
import { beforeEach, describe, expect, it } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { SEEDED_AT, seedRows } from "#dev/testing/seedRows.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import {
  COMBO_WITH_BEER,
  createOrderingRestaurant,
  expectNoChange,
  expectRefusal,
  rowsOf,
  stockOf,
  TACOS_WITH_CHEESE,
  takeOrder,
} from "#dev/testing/testOrders.ts";
import { TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import { updateById, updateByIds } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { loadInventoryState } from "./inventoryState.ts";
import {
  createInventoryIngredient,
  recordInventoryMovement,
  updateInventoryIngredient,
} from "./localIngredients.ts";
import { deductInventoryForServedLines } from "./stockDeduction.ts";

let db: TestDatabase;

beforeEach(async () => {
  db = await createOrderingRestaurant();
});

describe("the deduction", () => {
  // Ties the cheese modifier to meat. Quantity and unit are left to each test, since they are what
  // differs.
  const cheeseTakesMeat = { id: "r1", modifier_id: "mod_cheese", ingredient_id: "ing_meat", sort_order: 1 };

  // Called without line ids, it marks nothing new and just runs the deduction again for the order.
  async function serve(orderId: string, ...lineIds: string[]) {
    // Must come before the deduction, whose query takes only lines that have a served_at.
    await updateByIds(db, "order_lines", lineIds, { served_at: SEEDED_AT });
    await withLocalTransaction(db, (tx) => deductInventoryForServedLines(tx, orderId, SEEDED_AT));
  }

  it("consumes each served line's product, modifiers and combo components exactly once", async () => {
    await seedRows(db, "modifier_ingredients", { ...cheeseTakesMeat, quantity: 0.125, unit: "kg" });
    // One beer in stock against three to be consumed, so the test also shows that stock may go
    // below zero.
    await seedRows(db, "ingredients", { id: "ing_beer", stock_quantity: 1, active: 1 });
    const bottle = {
      id: "r2",
      menu_item_id: "item_beer",
      ingredient_id: "ing_beer",
      quantity: 1,
      unit: "pz",
    };
    await seedRows(db, "menu_item_ingredients", bottle);
    const products = [{ ...TACOS_WITH_CHEESE, quantity: 2 }, COMBO_WITH_BEER, "item_beer"];
    const { orderId, lineId, lineIds } = await takeOrder(db, {}, ...products);
    // Makes the combo line take two beers, which tells it apart from the single beer line.
    await db.runAsync("UPDATE order_line_combo_components SET quantity = 2");

    // Only the tacos are served, so the beer stays at 1. Each taco takes 0.25 kg and its cheese
    // 0.125 kg: twice 0.375 is 0.75, and 10 becomes 9.25.
    await serve(orderId, lineId);
    expect([await stockOf(db, "ing_meat"), await stockOf(db, "ing_beer")]).toEqual([9.25, 1]);
    // The tacos line is marked again with the rest, yet the meat stays at 9.25 because its sale is
    // already recorded. The beer goes from 1 to -2, by 2 for the combo and 1 for the single
    // bottle.
    await serve(orderId, ...lineIds);
    await expectNoChange(db, () => serve(orderId));

    expect([await stockOf(db, "ing_meat"), await stockOf(db, "ing_beer")]).toEqual([9.25, -2]);
    expect(await rowsOf(db, "inventory_movements")).toMatchObject([
      {
        type: "sale",
        order_line_id: lineId,
        quantity_delta: -0.75,
        unit_cost: 12000,
        reason: "Venta de Tacos",
      },
      { order_id: orderId, quantity_delta: -2, unit: "pz", sync_status: "pending" },
      { quantity_delta: -1 },
    ]);
  });

  // Grams and kilograms of the same meat form two groups in the query. The first by sort order is
  // kept, here the 0.25 kg of the product, and the 50 g are left out, not converted.
  it("takes an ingredient in its first unit only", async () => {
    await seedRows(db, "modifier_ingredients", { ...cheeseTakesMeat, quantity: 50, unit: "g" });
    const { orderId, lineId } = await takeOrder(db, {}, TACOS_WITH_CHEESE);
    await serve(orderId, lineId);
    expect(await rowsOf(db, "inventory_movements")).toMatchObject([{ quantity_delta: -0.25, unit: "kg" }]);
  });

  // Either flag set to 0 is enough to keep the ingredient out of the deduction.
  it.each([{ active: 0 }, { track_stock: 0 }])("leaves alone an ingredient that is %j", async (columns) => {
    await updateById(db, "ingredients", "ing_meat", columns);
    const { orderId, lineId } = await takeOrder(db, {}, "item_tacos");
    await serve(orderId, lineId);
    expect(await stockOf(db, "ing_meat")).toBe(10);
  });
});

describe("ingredients kept by hand", () => {
  // Typed as a person would: the name needs trimming, the unit becomes "kg" and "$15" becomes 1500
  // cents.
  const cheese = { ...TEST_SCOPE, name: " Queso ", unit: "Kilo", defaultCost: "$15", minStockQuantity: 3 };

  it("open with a movement, move with their stock in one piece, and are reported", async () => {
    const ingredientId = await createInventoryIngredient(db, { ...cheese, stockQuantity: "5" });
    // The blank reason makes the movement take the default for its type, "Merma".
    const waste = { ingredientId, type: "waste", quantity: 2, reason: " " } as const;
    const wasteId = await expectAllOrNothing(db, () => recordInventoryMovement(db, waste));

    // 5 less 2 leaves 3, which equals the minimum and so is low; 3 at 1500 cents is worth 4500.
    // Movements are listed newest first, so the waste precedes the opening stock.
    expect(await loadInventoryState(db)).toMatchObject({
      branches: [{ name: "Centro" }],
      ingredients: [{ name: "Carne" }, { name: "Queso", unit: "kg", stockValue: 4500, lowStock: true }],
      movements: [
        { id: wasteId, quantityDelta: -2, unitCost: 1500, cost: 3000, reason: "Merma" },
        { type: "opening_stock", quantityDelta: 5, reason: "Inventario inicial" },
      ],
      summary: { lowStockCount: 1, wasteCost: 3000 },
    });

    await updateInventoryIngredient(db, { ...cheese, ingredientId, trackStock: false, active: true });
    // A movement by hand still counts while tracking is off: 3 becomes 1 and the cost becomes
    // 2000. That is below the minimum of 3, but an untracked ingredient is not reported as low.
    await recordInventoryMovement(db, { ...waste, unitCost: "20" });
    const { ingredients } = await loadInventoryState(db);
    expect(ingredients[1]).toMatchObject({ stockQuantity: 1, defaultCost: 2000, lowStock: false });
  });

  // Each case spoils one field of an otherwise valid ingredient. The last clashes with the seeded
  // "Carne" despite its case.
  it.each([
    [{ name: " " }, "Captura el ingrediente."],
    [{ unit: " " }, "Captura la unidad."],
    [{ unit: "puño" }, "Selecciona una unidad valida."],
    [{ name: "CARNE" }, "Ya existe un ingrediente con ese nombre en la sucursal."],
  ])("refuse %j", async (fields, message) => {
    await expectRefusal(
      db,
      () => createInventoryIngredient(db, { ...cheese, stockQuantity: 1, ...fields }),
      message,
    );
  });

  it("refuse a movement of nothing, or of an unknown ingredient", async () => {
    // The quantity is 0 for both ingredients, so the first refusal also proves that the ingredient
    // is looked up before the quantity is judged.
    const record = (ingredientId: string) => () =>
      recordInventoryMovement(db, { ingredientId, type: "purchase", quantity: 0, reason: "" });
    await expectRefusal(db, record("ing_gone"), "El ingrediente no existe.");
    await expectRefusal(db, record("ing_meat"), "La cantidad debe ser mayor a cero.");
  });
});
