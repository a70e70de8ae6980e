/*
 * Checks how branch prices travel from stored records to form rows and back, how an edit is merged
 * with newer data, and how a bulk change leaves blank fields out.
 */
import { expect, test } from "vitest";
import {
  branchPricesFormToInput,
  branchPricesToForm,
  bulkChangeFormToInput,
  EMPTY_BULK_CHANGE_FORM,
  mergeBranchPrices,
  validateAdminCatalogBranchPricesForm,
} from "./priceForms.ts";

/**
 * The stored price of 0 is deliberate test data: it must be kept as the branch's own price, not
 * replaced by the product's 9500.
 */
const detail = {
  product: { priceCents: 9500, active: true },
  branchPrices: [{ branchId: "norte", branchName: "Norte", priceCents: 0, active: false }],
};

test("each branch starts from its own price, else from the product's", () => {
  const branches = ["centro", "norte"].map((id) => ({ id, name: id }));
  expect(branchPricesFormToInput(branchPricesToForm(detail, branches)).prices).toEqual([
    { branchId: "centro", priceCents: 9500, active: true },
    { branchId: "norte", priceCents: 0, active: false },
  ]);
  // Without a list of branches, the rows come from the stored prices instead.
  expect(branchPricesToForm(detail, []).prices).toMatchObject([{ branchName: "Norte", price: "0.00" }]);
});

test("a save sends every row, with what another changed meanwhile", () => {
  const branches = ["centro", "norte", "sur"].map((id) => ({ id, name: id }));
  const shown = branchPricesToForm(detail, branches);
  const edited = {
    prices: shown.prices.map((row) => (row.branchId === "centro" ? { ...row, price: "99" } : row)),
  };
  const current = {
    product: { priceCents: 9500, active: false },
    branchPrices: [{ branchId: "norte", branchName: "Norte", priceCents: 8000, active: true }],
  };

  // In "centro" the user's 99 wins, but `active` was untouched and follows the product to false.
  // "norte" was not edited, so it takes the newer 8000 and true. "sur" has no price of its own and
  // follows the product.
  const merged = mergeBranchPrices(shown, edited, branchPricesToForm(current, branches));
  // "norte" is also among the stored prices passed here, yet it appears once, because only
  // branches without a row are added.
  expect(branchPricesFormToInput(merged, current.branchPrices).prices).toEqual([
    { branchId: "centro", priceCents: 9900, active: false },
    { branchId: "norte", priceCents: 8000, active: true },
    { branchId: "sur", priceCents: 9500, active: false },
  ]);
});

test("one unreadable price refuses the whole list", () => {
  // The first row is valid, so the decimal comma in "9,5" alone causes the refusal.
  const prices = ["95", "9,5"].map((price) => ({
    branchId: "centro",
    branchName: "Centro",
    price,
    active: true,
  }));
  expect(validateAdminCatalogBranchPricesForm({ prices }).errors).toEqual({
    prices: "Captura precios por sucursal validos.",
  });
  expect(validateAdminCatalogBranchPricesForm({ prices: [] }).valid).toBe(true);
});

test("a bulk change sends only what was filled in, zero included", () => {
  const form = { categoryId: "", price: " ", taxRate: "0" };
  // `toStrictEqual` also fails on keys set to undefined, so this proves that the blank category
  // and price are absent.
  expect(bulkChangeFormToInput(form, ["a"])).toStrictEqual({ productIds: ["a"], taxRateBps: 0 });
  // Text that is filled in but unreadable throws instead of being skipped like a blank.
  expect(() => bulkChangeFormToInput({ ...form, price: "gratis" }, ["a"])).toThrow(
    "Captura un precio valido.",
  );
  expect(() => bulkChangeFormToInput(EMPTY_BULK_CHANGE_FORM, ["a"])).toThrow("Captura al menos un cambio");
});
