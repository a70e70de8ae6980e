/*
 * Checks the validators of the device's own menu and the order in which reasons against deleting a
 * preparation area are given.
 */
import { expect, test } from "vitest";
import {
  getPreparationAreaDeleteBlockReason,
  validateMenuCategoryForm,
  validateMenuItemForm,
  validatePreparationAreaForm,
} from "./localMenuForms.ts";

test("only an item that is prepared needs an area", () => {
  // The area is blank in both cases, so only `requiresPreparation` decides the outcome. The price
  // "0" shows that a free item is accepted.
  const item = { name: "Agua", categoryId: "bebidas", preparationAreaId: "", price: "0" };
  expect(validateMenuItemForm({ ...item, requiresPreparation: false }).valid).toBe(true);
  expect(validateMenuItemForm({ ...item, requiresPreparation: true }).errors).toEqual({
    preparationAreaId: "Selecciona un area de preparación.",
  });
});

test("categories and areas need a name", () => {
  expect(validateMenuCategoryForm({ name: " " }).errors.name).toBe("Captura el nombre de la categoría.");
  expect(validatePreparationAreaForm({ name: " " }).errors.name).toBe(
    "Captura el nombre del area de preparación.",
  );
});

// The first row has both kinds of use and expects only the product message, which fixes the order
// of the two checks.
test.each([
  [1, 1, "No se puede eliminar un area usada por productos."],
  [0, 1, "No se puede eliminar un area usada por impresoras."],
  [0, 0, null],
])("deleting an area with %i products and %i printers", (itemCount, printerCount, reason) => {
  expect(getPreparationAreaDeleteBlockReason({ itemCount, printerCount })).toBe(reason);
});
