/*
 * Pins the limits of the recipe form, the order and the refusal of ingredient rows, and how a text
 * of allergen ids is taken apart.
 */
import { expect, test } from "vitest";
import {
  ingredientRowsToInput,
  newIngredientRow,
  parseAdminCatalogAllergenIds,
  validateAdminRecipeForm,
} from "./recipeForms.ts";

test("a recipe is checked at the limits of each field", () => {
  // Notes are measured untrimmed, so 2000 spaces just fit and 2001 do not. The name has exactly
  // the two characters required.
  const recipe = { name: "Té", yieldQuantity: "0,5", yieldUnitCode: "l", notes: " ".repeat(2000) };
  expect(validateAdminRecipeForm(recipe).valid).toBe(true);
  // " T " is three characters long but only one after trimming, hence too short.
  expect(
    validateAdminRecipeForm({ name: " T ", yieldQuantity: "0", yieldUnitCode: "", notes: " ".repeat(2001) })
      .errors,
  ).toEqual({
    name: "Captura el nombre de la receta.",
    yieldQuantity: "Captura un rendimiento valido.",
    yieldUnitCode: "Selecciona una unidad.",
    notes: "Las notas no pueden exceder 2000 caracteres.",
  });
});

test("ingredient rows are sent in their order, unless one has no quantity", () => {
  // A new row starts with the quantity "1", which is why the first expected line has 1.
  const row = newIngredientRow({ id: "carne", name: "Carne", unit_code: "kg", defaultCostCents: 18_000 });
  const line = { ingredientId: "carne", unit: "kg", unitCostCents: 18_000 };
  expect(ingredientRowsToInput([row, { ...row, quantity: "0,25" }]).ingredients).toEqual([
    { ...line, quantity: 1, sortOrder: 0 },
    { ...line, quantity: 0.25, sortOrder: 1 },
  ]);
  expect(() => ingredientRowsToInput([{ ...row, quantity: "" }])).toThrow(
    'Captura una cantidad valida para "Carne".',
  );
});

test("allergen ids are split at commas and line breaks, each kept once", () => {
  // The run of line breaks counts as one separator, "a " equals "a" once trimmed, and the last
  // comma leaves nothing behind.
  expect(parseAdminCatalogAllergenIds("a,b\r\n\na ,c,")).toEqual(["a", "b", "c"]);
});
