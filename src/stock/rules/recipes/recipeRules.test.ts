/*
 * Covers the recipe rules together: unit wording, stock warnings, list filtering, draft line keys,
 * linking a recipe to a dish, and production forms. Most cases vary one shared recipe, overriding
 * only the fields that matter to them.
 */
import { expect, test } from "vitest";
import type { AdminRecipe } from "./adminRecipeRecords.ts";
import { NEW_PRODUCTION_FORM, previewProduction, productionFormToInput } from "./productionForm.ts";
import { NEW_RECIPE_DRAFT, type RecipeDraft, withArticleLine } from "./recipeDraft.ts";
import { filterRecipes, recipeStockWarning, relinkRecipe } from "./recipeRules.ts";
import { formatStockAvailability, formatUnitQuantity } from "./unitLabels.ts";

/**
 * Stocked but empty, shared by all branches and linked to no dish. The cast is needed because
 * several AdminRecipe fields are left out.
 */
const SALSA = {
  id: "salsa",
  name: "Salsa roja",
  branchId: null,
  yieldQuantity: 5,
  yieldUnitCode: "kg",
  isStocked: true,
  stockQuantity: 0,
  minStockQuantity: 0,
  linkedMenuItemCount: 0,
} as AdminRecipe;

// The singular depends on the absolute value, so -1 keeps "lata" while 0.5 takes the plural. Only
// the end of a compound code is pluralised, except for "media docena", and a blank unit leaves the
// number alone.
test.each([
  [2, "kg", "2 kg"],
  [-1, "lata", "-1 lata"],
  [0.5, "botella", "0.5 botellas"],
  [4, "pan", "4 panes"],
  [2, "media_docena", "2 medias docenas"],
  [2, "bolsa_chica", "2 bolsa chicas"],
  [3, " ", "3"],
])("%d of %s reads as %s", (quantity, unit, text) => {
  expect(formatUnitQuantity(quantity, unit)).toBe(text);
});

test("only a stocked recipe at or under its minimum warns", () => {
  // In order: 0 against a minimum of 0, exactly at the minimum, above it, and not stocked. The
  // last two give null, which the optional chaining turns into undefined.
  const changes = [{}, { stockQuantity: 2, minStockQuantity: 2 }, { stockQuantity: 1 }, { isStocked: false }];
  const warnings = changes.map((change) => recipeStockWarning({ ...SALSA, ...change })?.split(".")[0]);
  expect(warnings).toEqual(["Sin existencia", "Existencia baja", undefined, undefined]);
  expect([1, 0].map((stock) => formatStockAvailability(stock, "kg"))).toEqual([
    "1 kg disponible",
    "0 kg disponibles",
  ]);
});

test("the search and the filter both narrow the list", () => {
  const linked = { ...SALSA, name: "Salsa verde", linkedMenuItemCount: 2 };
  // Case and the leading space don't matter to the search. Both names match, so the filter alone
  // removes the unlinked one.
  expect(filterRecipes([SALSA, linked], " SALSA", "linked")).toEqual([linked]);
  expect(filterRecipes([SALSA, linked], "verde", "unlinked")).toEqual([]);
});

test("lines of one article keep distinct keys when an earlier one is removed", () => {
  const add = (draft: RecipeDraft) => ({
    ...draft,
    ...withArticleLine(draft, { id: "a", name: "Ajo", unit_code: "kg" }),
  });
  const twice = add(add(NEW_RECIPE_DRAFT));
  // The keys were ing_a_0 and ing_a_1. After the first is removed, linesAdded is still 2, so the
  // new key is ing_a_2; numbering by list length would repeat ing_a_1.
  const { lines } = add({ ...twice, lines: twice.lines.slice(1) });
  expect(new Set(lines.map(({ key }) => key)).size).toBe(2);
});

test("linking again replaces the recipe's line and keeps the dish's others", () => {
  const salsa = { ingredientId: null, recipeId: "salsa", quantity: 2, unit_code: "kg" };
  const onion = { ingredientId: "onion", recipeId: null, quantity: 10, unit_code: "g" };
  // The recipe's line was first and comes back last, with the new quantity instead of a sum.
  expect(relinkRecipe([salsa, onion], SALSA, 0.5)).toEqual([onion, { ...salsa, quantity: 0.5 }]);
  expect(relinkRecipe([salsa, onion], SALSA, null)).toEqual([onion]);
});

// Columns are batches, result, expected and verdict, with a yield of 5 kg. "1,5" is read as a
// batch count and gives 7.5, but "9,5" is not read as a result, so the last row asks for one.
test.each([
  ["2", "9.5", 10, "Merma de 0.5 kg."],
  ["1,5", "7.5", 7.5, "Rindio exactamente lo esperado."],
  ["1", "5.1", 5, "Salieron 0.1 kg de mas."],
  ["x", "9,5", 0, "Captura lo que salio"],
])("%s batches that gave %s", (batchCount, actualQuantity, expected, verdict) => {
  expect(previewProduction(SALSA, { batchCount, actualQuantity, notes: "" })).toMatchObject({
    expected,
    verdict: expect.stringContaining(verdict),
  });
});

test("a batch needs its count, its result and a kitchen", () => {
  const spoiled = { ...NEW_PRODUCTION_FORM, actualQuantity: "0" };
  expect(productionFormToInput(SALSA, spoiled, "here")).toMatchObject({
    branchId: "here",
    actualQuantity: 0,
  });
  expect(productionFormToInput({ ...SALSA, branchId: "own" }, spoiled, "here").branchId).toBe("own");
  // A count of "0" is refused as if it were missing, though a result of "0" is valid.
  expect(() => productionFormToInput(SALSA, { ...spoiled, batchCount: "0" }, "here")).toThrow(
    "cuantas tandas",
  );
  expect(() => productionFormToInput(SALSA, NEW_PRODUCTION_FORM, "here")).toThrow("cuanto salio");
  expect(() => productionFormToInput(SALSA, spoiled, undefined)).toThrow("Elige una sucursal");
});
