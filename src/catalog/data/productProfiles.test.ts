/*
 * Checks that product profiles are put together properly from database rows, and that margins are
 * rounded as expected. Each test starts from a fresh ordering restaurant and seeds only the rows
 * its case needs. The loaders are then compared with partial objects, so fields not listed are not
 * checked, while the length and order of arrays are.
 */
import { beforeEach, expect, it } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import { createOrderingRestaurant } from "#dev/testing/testOrders.ts";
import { buildWorkspace } from "#dev/testing/testRestaurant.ts";
import { updateById } from "#src/store/database/sql.ts";
import { calculateProductMargin } from "../rules/productMargin.ts";
import {
  loadConfigurableProfile,
  loadProductProfile,
  loadProductProfileSummaries,
} from "./productProfiles.ts";

let db: TestDatabase;

beforeEach(async () => {
  db = await createOrderingRestaurant();
});

it("gathers a product's recipe, allergens and modifiers, and costs it by its recipe", async () => {
  const tacos = { menu_item_id: "item_tacos" };
  // The estimate of 9999 is there to lose: the expected cost of 3000 comes from the recipe. A rate
  // of 1650 basis points is 16.5%, which shows as 17.
  await seedRows(db, "menu_item_details", { ...tacos, estimated_cost: 9999, tax_rate_bps: 1650 });
  await seedRows(db, "allergens", { id: "soy", name: "Soya, derivados" });
  await seedRows(db, "ingredient_allergens", { ingredient_id: "ing_meat", allergen_id: "soy" });
  // Two links to one allergen, differing in source, must come out as a single allergen with both
  // sources.
  const links = ["recipe", "manual"].map((source) => ({ ...tacos, allergen_id: "soy", source }));
  await seedRows(db, "menu_item_allergens", ...links);
  const extra = { id: "r1", modifier_id: "mod_cheese", ingredient_id: "ing_meat" };
  // 0.333 units at 1000 each give the line cost of 333 expected below.
  await seedRows(db, "modifier_ingredients", { ...extra, quantity: 0.333, unit_cost: 1000 });
  // Order 9 moves this option to the end. Though inactive it is still listed, and still counts
  // among the three options.
  await updateById(db, "modifiers", "mod_salsa", { active: 0, sort_order: 9 });

  expect(await loadProductProfile(db, "item_tacos")).toMatchObject({
    item: { effectiveCost: 3000, marginPct: 70, foodCostPct: 30, taxRate: 17, modifierOptionCount: 3 },
    ingredients: [
      { menuItemId: "item_tacos", name: "Carne", lineCost: 3000, allergens: ["Soya, derivados"] },
    ],
    allergens: [{ id: "soy", sources: ["manual", "recipe"], manual: true, recipe: true }],
    modifierGroups: [
      {
        scope: "product",
        options: [
          { name: "Queso", ingredients: [{ modifierId: "mod_cheese", lineCost: 333 }] },
          { priceDelta: -20000, ingredients: [] },
          { name: "Salsa", active: false },
        ],
      },
    ],
  });
  expect(await loadProductProfile(db, "item_gone")).toBeNull();
});

it("names combo options after their products, and opens the picker only for something to pick", async () => {
  // A blank kitchen name falls back to the product's name, "Cerveza", while the customer name is
  // used with its spaces trimmed.
  await updateById(db, "menu_items", "item_beer", { kitchen_name: " ", customer_name: " Clara " });
  const combo = await loadProductProfile(db, "item_combo");

  expect(combo?.comboGroups[0]?.options[0]).toMatchObject({ kitchenName: "Cerveza", publicName: "Clara" });
  expect(await loadConfigurableProfile(db, "item_combo")).toEqual(combo);
  expect(await loadConfigurableProfile(db, "item_tacos")).not.toBeNull();
  // The groups' rows remain, so the first existence query still finds them. The null must come
  // from the later check that something can be picked.
  await db.runAsync("UPDATE menu_combo_options SET active = 0");
  await db.runAsync("UPDATE modifier_groups SET active = 0");
  for (const id of ["item_combo", "item_tacos"]) expect(await loadConfigurableProfile(db, id)).toBeNull();
});

it("summarizes many products by name, each with its own rows", async () => {
  await seedRows(db, "menu_item_details", { menu_item_id: "item_beer", estimated_cost: 2000 });

  // The result is in name order. Cerveza has no recipe, so its estimated cost of 2000 counts;
  // Tacos takes 3000 from its recipe.
  expect(await loadProductProfileSummaries(db, buildWorkspace().menuItems)).toMatchObject([
    { name: "Agua", preparationAreaId: null, preparationAreaName: null, marginPct: 100, taxRate: 0 },
    { name: "Cerveza", preparationAreaName: "Barra", effectiveCost: 2000, modifierGroupCount: 0 },
    { name: "Tacos", effectiveCost: 3000, ingredientCount: 1, modifierGroupCount: 1 },
  ]);
});

// A loss of 25 on 1000 is -2.5%, and halves round up, to -2; the cost share of 102.5% becomes 103.
// A price of zero gives zero percentages in place of a division by zero.
it.each([
  [1000, 1025, { grossProfit: -25, marginPct: -2, foodCostPct: 103 }],
  [0, 300, { grossProfit: -300, marginPct: 0, foodCostPct: 0 }],
])("the margin of price %i at cost %i", (price, cost, margin) => {
  expect(calculateProductMargin({ price, cost })).toEqual(margin);
});
