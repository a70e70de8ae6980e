/*
 * Checks the expense form's parsing, validation and round trip, along with the category rule that
 * proposes an inventory purchase.
 */
import { expect, test } from "vitest";
import type { AdminExpense } from "./adminExpenseRecords.ts";
import { defaultInventoryPurchase } from "./adminExpenseRules.ts";
import {
  expenseFormToValues,
  expenseToForm,
  moneyToCents,
  newExpenseForm,
  validateAdminExpenseForm,
} from "./expenseForm.ts";

/**
 * Valid as it stands, since an amount of zero is accepted; the error cases each change only a few
 * fields of it.
 */
const RENT = { ...newExpenseForm(""), category: "Renta", amount: "0" };

test("an amount takes a decimal comma, any decimals and an exponent", () => {
  // "1,2345" has four digits after its comma, so it is read as 1.2345 and gives 123 cents. "1.005"
  // must give 101 although its binary product with 100 falls just under 100.5.
  const amounts = ["1,5", "12,50", "12.345", "1.005", " 1e3 ", "1,2345"];
  expect(amounts.map(moneyToCents)).toEqual([150, 1250, 1235, 101, 100_000, 123]);
});

test.each([
  [{ tax: "", occurredAt: "" }, {}],
  [{ occurredAt: "2024-02-29" }, {}],
  [
    { amount: "1,500", tax: "1,200" },
    { amount: "Captura un monto valido.", tax: "Captura un impuesto valido." },
  ],
  [
    { amount: "-5", tax: "-1" },
    { amount: "Captura un monto valido.", tax: "El impuesto no puede ser negativo." },
  ],
  [{ amount: "1.234,5" }, { amount: "Captura un monto valido." }],
  [
    { amount: "", category: " " },
    { amount: "Captura un monto valido.", category: "Captura la categoría del gasto." },
  ],
  [{ occurredAt: "2024-02-30" }, { occurredAt: "Captura la fecha como AAAA-MM-DD." }],
  [{ occurredAt: "2024-13-01" }, { occurredAt: "Captura la fecha como AAAA-MM-DD." }],
])("an expense with %o", (changes, errors) => {
  expect(validateAdminExpenseForm({ ...RENT, ...changes }).errors).toEqual(errors);
});

test.each([
  ["Teléfono ", false, true],
  ["NÓMINA", false, true],
  ["Verdura", true, false],
  ["verduras", false, false],
])("the category %s", (category, isInventoryPurchase, hidden) => {
  expect(defaultInventoryPurchase(category)).toEqual({ isInventoryPurchase, hidden });
});

test("editing an evening's expense keeps its day and its amounts", () => {
  const values = { ...expenseFormToValues(RENT), amountCents: 150_050, taxCents: 1 };
  // 03:30 UTC on March 6 is still March 5 wherever the clock is more than three and a half hours
  // behind UTC, so the expected day depends on the time zone of the run. The unknown "cheque"
  // comes back as "other".
  const stored = {
    ...values,
    paymentMethod: "cheque",
    occurredAt: "2026-03-06T03:30:00.000Z",
  } as AdminExpense;
  expect(expenseFormToValues(expenseToForm(stored))).toEqual({
    ...values,
    paymentMethod: "other",
    occurredAt: "2026-03-05T12:00:00.000Z",
  });
});
