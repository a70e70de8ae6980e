/*
 * Checks the category form's rules for creating and deleting: required fields, the cleaned-up
 * name, the position in the list and the block on categories in use.
 */
import { expect, test } from "vitest";
import {
  categoryFormToCreateInput,
  getMenuCategoryDeleteBlockReason,
  validateAdminCatalogCategoryForm,
} from "./categoryForm.ts";

test("a new category needs a branch and a name, and goes last", () => {
  // A name of one space counts as blank, and both messages arrive together.
  expect(validateAdminCatalogCategoryForm({ branchId: "", name: " ", active: true }).errors).toEqual({
    branchId: "Selecciona una sucursal.",
    name: "Captura el nombre de la categoría.",
  });
  const form = { branchId: "centro", name: " Tacos ", active: true };
  // Three categories are listed, so the new one gets place 4.
  expect(categoryFormToCreateInput(form, 3)).toEqual({ branchId: "centro", name: "Tacos", sortOrder: 4 });
});

test("only an empty category can be deleted", () => {
  expect([{ itemCount: 0 }, { itemCount: 1 }].map(getMenuCategoryDeleteBlockReason)).toEqual([
    null,
    "No se puede eliminar una categoría con productos.",
  ]);
});
