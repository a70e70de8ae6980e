/*
 * Checks the limits of option groups and the different price rules of modifiers and combo options,
 * including the trip from cents to text and back.
 */
import { expect, test } from "vitest";
import {
  modifierFormToInput,
  modifierToForm,
  validateAdminCatalogComboOptionForm,
  validateAdminCatalogModifierForm,
  validateAdminCatalogModifierGroupForm,
} from "./optionForms.ts";

// "9" to "10" proves that limits are compared as numbers, since as text "10" sorts before "9".
// "01" is refused for its leading zero, and the maximum beside it draws no message.
test.each([
  ["0", "0", {}],
  ["9", "10", {}],
  ["2", "1", { maxSelected: "El máximo debe ser igual o mayor al mínimo." }],
  ["01", "0", { minSelected: "Captura un mínimo valido." }],
  ["1", "", { maxSelected: "Captura un máximo valido." }],
])("a group from %j to %j choices", (minSelected, maxSelected, errors) => {
  expect(validateAdminCatalogModifierGroupForm({ name: "Salsas", minSelected, maxSelected }).errors).toEqual(
    errors,
  );
});

test("a modifier may lower the price, but a combo option may not", () => {
  const modifier = { name: "Sin queso", priceDeltaCents: -505 };
  expect(validateAdminCatalogModifierForm(modifierToForm(modifier)).valid).toBe(true);
  // -505 cents must survive the conversion to text and back with its sign and its last digit.
  expect(modifierFormToInput(modifierToForm(modifier))).toEqual(modifier);
  expect(
    validateAdminCatalogComboOptionForm({ menuItemId: "", includedQuantity: "0", extraPrice: "-5" }).errors,
  ).toEqual({
    menuItemId: "Selecciona un producto.",
    includedQuantity: "Captura una cantidad valida.",
    extraPrice: "Captura un precio adicional valido.",
  });
});
