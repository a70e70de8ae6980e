/*
 * Exercises the editing of a product's profile: its details, recipe lines, allergens and
 * modifiers. Each test begins with a new restaurant, makes its edits through the public functions
 * and mostly reads the outcome back with loadProductProfile, so writing and loading are checked
 * against each other. The last block lists forms and ids that must be refused, with the message
 * expected for each.
 */
import { beforeEach, expect, it } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import { expectNoChange, expectRefusal, rowsOf } from "#dev/testing/testOrders.ts";
import { createTestRestaurant } from "#dev/testing/testRestaurant.ts";
import { updateById } from "#src/store/database/sql.ts";
import { loadProductProfile } from "../productProfiles.ts";
import { addProductAllergen, removeProductAllergen, updateProductAllergen } from "./allergens.ts";
import {
  addModifierGroup,
  addModifierOption,
  removeModifierGroup,
  removeModifierOption,
  setModifierGroupActive,
  setModifierOptionActive,
  updateModifierGroup,
  updateModifierOption,
} from "./modifiers.ts";
import { saveProductProfile } from "./productDetails.ts";
import {
  addModifierIngredient,
  addProductIngredient,
  removeModifierIngredient,
  removeProductIngredient,
  updateModifierIngredient,
  updateProductIngredient,
} from "./recipeLines.ts";

const TACOS = "item_tacos";
/**
 * The decimal comma is deliberate: half a unit at 120.00 makes a line cost of 6000 cents.
 */
const HAM = { name: "Jamón", quantity: "0,5", unit: "kg", unitCost: "120", allergens: "soya" };
const GROUP = { name: " Extras ", minSelected: "0", maxSelected: "2" };
const OPTION = { name: "Queso", priceDelta: "12.50" };
/**
 * The spaces, the "min", the currency sign and the percent sign are input the parsers have to cope
 * with.
 */
const PROFILE = {
  ...{ kitchenName: " TAC ", customerName: "", publicName: "Tacos de la casa", defaultCourse: "appetizer" },
  ...{ prepTimeMinutes: "7 min", description: " Con piña ", internalNotes: "", barcode: "750" },
  ...{ estimatedCost: "$25", taxRate: "16%" },
};

let db: TestDatabase;

beforeEach(async () => {
  db = await createTestRestaurant();
});

const profile = () => loadProductProfile(db, TACOS);
/**
 * The sources are an array, which the template string joins with commas, as in "Soya:
 * manual,recipe".
 */
const allergens = async () => (await profile())?.allergens.map(({ name, sources }) => `${name}: ${sources}`);

it("saves a profile, over its earlier details too", async () => {
  await expectAllOrNothing(db, () => saveProductProfile(db, TACOS, PROFILE));
  // The second save meets the details row left by the first, so this covers overwriting as well as
  // inserting.
  await saveProductProfile(db, TACOS, { ...PROFILE, estimatedCost: "30" });

  expect((await profile())?.item).toMatchObject({
    ...{ kitchenName: "TAC", defaultCourse: "appetizer", prepTimeMinutes: 7 },
    ...{ description: "Con piña", estimatedCost: 3000, taxRate: 16 },
  });
});

it("recipe lines reuse an ingredient whatever its case, and give it their unit and cost", async () => {
  await expectAllOrNothing(db, () => addProductIngredient(db, TACOS, HAM));
  // This line starts with another ingredient, so the update below has to move it to the one the
  // first line uses.
  const lineId = await addProductIngredient(db, TACOS, { ...HAM, name: "Piña" });
  await updateProductIngredient(db, lineId, {
    name: " JAMÓN ",
    quantity: "30",
    unit: "Pieza",
    unitCost: "0.15",
  });

  // The first line keeps its own cost, 0.5 at 12000, though the ingredient now costs 15. The
  // second is 30 at 15, or 450. Its form named no allergens, yet it shows "Soya", which belongs to
  // the shared ingredient.
  expect((await profile())?.ingredients).toMatchObject([
    { name: "Jamón", quantity: 0.5, lineCost: 6000, sortOrder: 1 },
    { name: "Jamón", unit: "pz", lineCost: 450, sortOrder: 2, allergens: ["Soya"] },
  ]);
  // The ingredient keeps the name it was created with, and "Piña" stays in the list although no
  // line uses it any more.
  expect(await rowsOf(db, "ingredients")).toMatchObject([
    { name: "Jamón", unit: "pz", default_cost: 15 },
    { name: "Piña" },
  ]);
});

it("allergens of the recipe follow its lines, apart from those set by hand", async () => {
  const lineId = await addProductIngredient(db, TACOS, HAM);
  const soy = await addProductAllergen(db, TACOS, "SOYA");
  // Replacing an allergen with itself must give the same id and leave the link in place.
  expect(await updateProductAllergen(db, TACOS, soy, "soya")).toBe(soy);
  expect(await allergens()).toEqual(["Soya: manual,recipe"]);

  // Only the link made by hand moves to the new allergen; soy stays on the product through the
  // recipe.
  const dairy = await updateProductAllergen(db, TACOS, soy, "lácteos");
  // Gluten is added to the ingredient, which keeps its soy, so the recipe now brings both.
  await updateProductIngredient(db, lineId, { ...HAM, allergens: "gluten" });
  expect(await allergens()).toEqual(["Gluten: recipe", "Lacteos: manual", "Soya: recipe"]);

  // With no recipe lines left, both allergens of the recipe go and the one set by hand remains.
  await removeProductIngredient(db, lineId);
  expect(await allergens()).toEqual(["Lacteos: manual"]);
  // Removing a line that is already gone is no error and changes nothing.
  await expectNoChange(db, () => removeProductIngredient(db, lineId));
  // The old link is deleted before the blank name is refused, so this also shows that the
  // transaction puts it back.
  await expectRefusal(db, () => updateProductAllergen(db, TACOS, dairy, " "), "Captura el alergeno.");
  await removeProductAllergen(db, TACOS, dairy);
  expect(await allergens()).toEqual([]);
});

it("modifier groups go last, can be edited down to their recipes, and take all that with them", async () => {
  // Order 7 leaves a gap on purpose: the next group must get 8, one past the highest order, and
  // not 2 from counting the groups.
  await updateById(db, "modifier_groups", await addModifierGroup(db, TACOS, GROUP), { sort_order: 7 });
  const groupId = await addModifierGroup(db, TACOS, GROUP);
  const optionId = await addModifierOption(db, groupId, OPTION);
  const lineId = await addModifierIngredient(db, optionId, HAM);
  // One line is added and removed at once, to show that the earlier line with the same content
  // stays.
  await removeModifierIngredient(db, await addModifierIngredient(db, optionId, HAM));
  await removeModifierOption(db, await addModifierOption(db, groupId, OPTION));
  await updateModifierGroup(db, groupId, { name: "Salsas", minSelected: "1", maxSelected: "1" });
  await updateModifierOption(db, optionId, { name: "Verde", priceDelta: "3" });
  await updateModifierIngredient(db, lineId, { ...HAM, quantity: "2" });
  await setModifierGroupActive(db, groupId, false);
  await setModifierOptionActive(db, optionId, false);

  // The extra price of "3" is 300 cents. A switched-off option is still loaded, along with its
  // recipe.
  const option = { name: "Verde", priceDelta: 300, active: false, ingredients: [{ quantity: 2 }] };
  // The ham in the modifier's recipe contains soy, but the product's own allergens stay empty:
  // only its own recipe and links made by hand count.
  expect(await profile()).toMatchObject({
    allergens: [],
    modifierGroups: [
      { name: "Extras", maxSelected: 2, active: true },
      { name: "Salsas", minSelected: 1, sortOrder: 8, active: false, options: [option] },
    ],
  });
  await removeModifierGroup(db, groupId);
  // The other group has no options, so after the cascade both tables must be empty.
  expect([await rowsOf(db, "modifiers"), await rowsOf(db, "modifier_ingredients")]).toEqual([[], []]);
});

// Some cases pair a bad form with the unknown id "gone" and expect the form's message, which fixes
// that forms are checked before rows are looked up. The first case has two errors, and the one
// about the course must be reported first.
it.each<[string, () => Promise<unknown>]>([
  [
    "Selecciona un curso valido.",
    () => saveProductProfile(db, TACOS, { ...PROFILE, defaultCourse: "", taxRate: "-1" }),
  ],
  ["Captura un impuesto entre 0 y 100.", () => saveProductProfile(db, TACOS, { ...PROFILE, taxRate: "101" })],
  ["Selecciona una unidad valida.", () => addProductIngredient(db, TACOS, { ...HAM, unit: "montón" })],
  ["Captura una cantidad mayor a cero.", () => addProductIngredient(db, "gone", { ...HAM, quantity: "" })],
  [
    "El máximo debe ser mayor o igual al mínimo.",
    () => addModifierGroup(db, TACOS, { ...GROUP, minSelected: "3" }),
  ],
  [
    "El precio extra no puede ser negativo.",
    () => addModifierOption(db, "gone", { ...OPTION, priceDelta: "-3" }),
  ],
  ["El producto no existe.", () => addProductAllergen(db, "gone", "Soya")],
  ["El grupo de modificadores no existe.", () => updateModifierGroup(db, "gone", GROUP)],
  ["El modificador no existe.", () => addModifierIngredient(db, "gone", HAM)],
  ["El ingrediente de receta no existe.", () => updateProductIngredient(db, "gone", HAM)],
  ["El ingrediente del modificador no existe.", () => updateModifierIngredient(db, "gone", HAM)],
])("refuses with %j and writes nothing", (message, action) => expectRefusal(db, action, message));
