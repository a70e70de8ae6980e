/*
 * Checks that accents, case, spacing and phone punctuation don't matter and that a blank search
 * keeps the full list. The "null" row proves that a missing branch name never becomes searchable
 * text.
 */
import { expect, it } from "vitest";
import { filterCustomerOptions } from "./customerSearch.ts";

const CUSTOMERS = [
  { id: "jose", branchId: null, branchName: null, name: "José Pérez", phone: "(33) 8675 2109", address: "" },
  { id: "ana", branchId: "roma", branchName: "Roma", name: "Ana", phone: "", address: "Colonia  Centro" },
];

it.each([
  ["jose", ["jose"]],
  ["  JOSÉ   PÉREZ ", ["jose"]],
  ["33 86-75", ["jose"]],
  ["colonia centro", ["ana"]],
  ["roma", ["ana"]],
  ["   ", ["jose", "ana"]],
  ["null", []],
])("a search for %j finds %j", (query, ids) => {
  expect(filterCustomerOptions(CUSTOMERS, query).map(({ id }) => id)).toEqual(ids);
});
