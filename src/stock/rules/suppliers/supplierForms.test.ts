/*
 * Tests the supplier rules and forms as plain functions, from who may change a supplier to what a
 * purchase sends. The helpers build valid data, so each purchase case alters just the part it is
 * about.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { canMutateSupplier } from "./adminSupplierRules.ts";
import {
  clearIncompatiblePurchaseItems,
  newPurchaseForm,
  purchaseFormToInput,
  validateSupplierPurchaseForm,
  withArticle,
} from "./purchaseForm.ts";
import { newSupplierForm, validateAdminSupplierForm } from "./supplierForm.ts";

const line = (ingredientId: string, quantity = "1", unitCost = "10") => ({
  key: ingredientId,
  ingredientId,
  quantity,
  unitCost,
});
/**
 * Distinct ids keep the repeated-article rule out of the way, so 100 against 101 lines tests the
 * limit alone.
 */
const lines = (count: number) => Array.from({ length: count }, (_, index) => line(`article_${index}`));
/**
 * A form made without a supplier has a blank supplierId, which would fail every purchase case, so
 * it is filled in here.
 */
const PURCHASE = { ...newPurchaseForm("branch_a", undefined), supplierId: "supplier", items: lines(1) };

test("a manager changes only the suppliers of their own branches", () => {
  // Null stands for a supplier of the whole organization, which a manager can't change.
  const branches = ["own", "other", null];
  expect(branches.map((branch) => canMutateSupplier("manager", branch, ["own"]))).toEqual([
    true,
    false,
    false,
  ]);
  // The admin has no branches at all and still passes, because the role is enough.
  expect(branches.map((branch) => canMutateSupplier("admin", branch, []))).toEqual([true, true, true]);
});

test("a supplier needs only a name, and each field tells its own fault", () => {
  const blank = newSupplierForm("");
  expect(validateAdminSupplierForm({ ...blank, name: "Don Beto" }).valid).toBe(true);
  // The blank form has no name, and 41 digits is one more than the phone allows, so three faults
  // have to show at once.
  expect(validateAdminSupplierForm({ ...blank, phone: "5".repeat(41), email: "beto@carnes" }).errors).toEqual(
    {
      name: "Captura el nombre del proveedor.",
      phone: "El teléfono admite hasta 40 caracteres.",
      email: "Captura un correo valido.",
    },
  );
});

// 21474836.47 is 2147483647 cents, exactly MAX_CENTS. The second line of 0.01 in the last case
// takes the sum one cent past it.
test.each([
  ["a hundred lines", lines(100), true],
  ["the largest total", [line("a", "1", "21474836.47")], true],
  ["no line", [], false],
  ["too many lines", lines(101), false],
  ["a repeated article", [line("a"), line("a")], false],
  ["a line without an article", [line("")], false],
  ["a quantity of zero", [line("a", "0")], false],
  ["a cost with three decimals", [line("a", "1", "10.999")], false],
  ["a total that overflows", [line("a", "1", "21474836.47"), line("b", "1", "0.01")], false],
])("a purchase with %s", (_, items, valid) => {
  expect(validateSupplierPurchaseForm({ ...PURCHASE, items }).valid).toBe(valid);
});

test("a change of branch empties the articles that it lacks and keeps their quantities", () => {
  const articles = [
    { id: "a", branchId: "branch_a" },
    { id: "b", branchId: "branch_b" },
  ];
  // Only "a" belongs to another branch. "b" is stocked at branch_b and the last line has no
  // article, so both come back as they were.
  expect(clearIncompatiblePurchaseItems([line("a", "3"), line("b"), line("")], articles, "branch_b")).toEqual(
    [{ key: "a", ingredientId: "", quantity: "3", unitCost: "" }, line("b"), line("")],
  );
});

test.each([
  ["the cost of the article tapped first", "1805.00", "19.50"],
  ["a cost that was typed", "1790", "1790"],
  ["no cost yet", "", "19.50"],
])("a line that changes its article has %s replaced only if nobody typed it", (_, unitCost, expected) => {
  const articles = [
    { id: "beef", defaultCostCents: 180500, yieldFactor: 1 },
    { id: "beer", defaultCostCents: 1950, yieldFactor: 24 },
  ];
  // "1805.00" is how beef's 180500 cents are written, so it counts as the prefilled cost.
  const tapped = { ...line("beef"), unitCost };
  expect(withArticle(tapped, "beer", articles, true)).toMatchObject({
    ingredientId: "beer",
    unitCost: expected,
  });
  // Without keepsTypedCost even a typed "1790" gives way to the new article's cost.
  expect(withArticle(tapped, "beer", articles, false).unitCost).toBe("19.50");
});

test("an evening's purchase is dated today, and sent as that day's noon", () => {
  // At UTC-6 this evening is already 03:30 on March 6 in UTC, so a date taken from the UTC day
  // would be one day late.
  vi.setSystemTime("2026-03-05T21:30:00-06:00");
  // Runs even if an expectation fails, so the fixed clock doesn't reach later tests.
  onTestFinished(() => void vi.useRealTimers());
  const dates = [newPurchaseForm("branch_a", undefined).occurredAt, " ", "ayer"];
  const sent = dates.map((occurredAt) => purchaseFormToInput({ ...PURCHASE, occurredAt }).occurredAt);
  expect(sent).toEqual(["2026-03-05T12:00:00.000Z", undefined, "ayer"]);
});
