/*
 * Follows a product from its stored values to the text fields of the form and back to the body
 * that is sent, and checks how a new form starts. The default tax rate and preparation time are
 * pinned as form text, "16" and "12". Validation is expected to gather its messages in one pass
 * and not stop at the first.
 */
import { expect, test } from "vitest";
import {
  newProductForm,
  productFormToInput,
  productToForm,
  validateAdminCatalogProductForm,
} from "./productForm.ts";

/**
 * Neither 9505 cents nor 850 is a multiple of 100, so a rounding loss on the way through the
 * form's decimal text would show.
 */
const stored = {
  branchId: "centro",
  categoryId: "tacos",
  name: "Pastor",
  publicName: "Tacos al pastor",
  priceCents: 9505,
  active: false,
  taxRateBps: 850,
  prepTimeMinutes: 8,
  variantGroupId: null,
  variantLabel: "",
  preparationAreaId: "plancha",
};
const preview = { customerDescription: "Con piña" };

test("a product opened and saved untouched is sent back as it was", () => {
  const form = productToForm({ product: { ...stored, station: "kitchen" }, preview });
  expect(validateAdminCatalogProductForm(form).valid).toBe(true);
  // The strict comparison refuses extra keys too, so it also proves that no station is sent beside
  // the preparation area.
  expect(productFormToInput(form)).toStrictEqual({ ...stored, description: "Con piña" });
});

test("a product that is not prepared names no area, and blanks fall back", () => {
  // The stored area "plancha" is still present here; the cashier station has to win over it.
  const form = productToForm({ product: { ...stored, station: "cashier", prepTimeMinutes: 0 }, preview });
  const input = productFormToInput({ ...form, name: " Agua ", publicName: " " });
  expect(input).toMatchObject({ station: "cashier", name: "Agua", publicName: "Agua", prepTimeMinutes: 12 });
  expect(input).not.toHaveProperty("preparationAreaId");
});

// In the second case the empty category gives way to the first one of "norte". In the third,
// "bebidas" is kept although it is not in the list of categories.
test.each([
  [{}, "centro", "tacos"],
  [{ branchId: "norte", categoryId: "" }, "norte", "postres"],
  [{ categoryId: "bebidas" }, "centro", "bebidas"],
])("a new product under the filter %j starts in %s, %s", (filter, branchId, categoryId) => {
  const categories = [
    { id: "postres", branchId: "norte" },
    { id: "tacos", branchId: "centro" },
  ];
  const form = newProductForm({ filter, branches: [{ id: "centro" }, { id: "norte" }], categories });
  expect(form).toMatchObject({ branchId, categoryId, taxRate: "16", prepTimeMinutes: "12", active: true });
});

test("every wrong field is reported at once", () => {
  const form = newProductForm({ filter: {}, branches: [], categories: [] });
  // "012" would be read as 12 when sent, so only the stricter validator refuses it.
  expect(validateAdminCatalogProductForm({ ...form, taxRate: "16%", prepTimeMinutes: "012" }).errors).toEqual(
    {
      branchId: "Selecciona una sucursal.",
      categoryId: "Selecciona una categoría.",
      name: "Captura el nombre del producto.",
      price: "Captura un precio igual o mayor a cero.",
      stationRef: "Selecciona una estación.",
      taxRate: "Captura un IVA valido.",
      prepTimeMinutes: "Captura minutos de preparación entre 1 y 240.",
    },
  );
});
