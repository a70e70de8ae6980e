/*
 * Pins down how typed cash text becomes cents, and which messages the forms give for missing or
 * negative input.
 */
import { expect, test } from "vitest";
import {
  parseCashAmount,
  sanitizeCashInput,
  validateCashRegisterForm,
  validateCloseShiftForm,
  validateOpenShiftForm,
} from "./cashForms.ts";

// Digits after the last comma settle its meaning: "12,5" is 1250 cents, while "1,250" has three
// and becomes 125000.
test.each([
  ["$2,345.6", "2345.6", 234_560],
  ["19.99", "19.99", 1999],
  [".05", ".05", 5],
  ["23.459", "23.45", 2345],
  ["1.2.3", "1.23", 123],
  ["-20", "20", 2000],
  ["800,50", "800,50", 80_050],
  ["12,5", "12,5", 1250],
  ["1,250", "1250", 125_000],
  ["1,234,50", "1234,50", 123_450],
  ["12.5,", "12.5", 1250],
  [".", ".", 0],
  ["", "", 0],
])("typing %j leaves %j, which is %i cents", (typed, kept, cents) => {
  expect(sanitizeCashInput(typed)).toBe(kept);
  expect(parseCashAmount(typed)).toBe(cents);
});

test("an amount can be typed key by key with either comma", () => {
  // Each key is added to the already cleaned text, as in a live field. "1,25" keeps its comma
  // until the next 0 makes it "1250".
  const type = (text: string) => [...text].reduce((typed, key) => sanitizeCashInput(typed + key), "");
  expect(["800,50", "1,250.5", "1,250,000", "12,5"].map(type)).toEqual([
    "800,50",
    "1250.5",
    "1250000",
    "12,5",
  ]);
});

test("the cash forms need every field, and accept a zero", () => {
  expect(validateOpenShiftForm({ cashRegisterId: "", openingAmount: " " }).errors).toEqual({
    cashRegisterId: "Selecciona una caja.",
    openingAmount: "Captura el saldo inicial.",
  });
  expect(validateCashRegisterForm({ branchId: "", name: " " }).errors).toEqual({
    branchId: "Selecciona una sucursal.",
    name: "Captura el nombre de la caja.",
  });
  // "$-5" would parse as 500 cents, so the form has to find the minus in the raw text.
  expect([" ", "$-5", "0"].map((countedCash) => validateCloseShiftForm({ countedCash }))).toEqual([
    { valid: false, errors: { countedCash: "Captura el efectivo contado." } },
    { valid: false, errors: { countedCash: "El efectivo contado no puede ser negativo." } },
    { valid: true, errors: {} },
  ]);
});
