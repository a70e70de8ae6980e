/*
 * Checks how tables are counted and filtered by status, with one disabled table among five.
 */
import { expect, test } from "vitest";
import { filterTablesByStatus, summarizeTableStatuses } from "./tableStatusSummary.ts";

const tables = ["free", "bill", "disabled", "free", "occupied"].map((status) => ({ status }));

test("a disabled table counts only among all", () => {
  expect(summarizeTableStatuses(tables)).toEqual({ all: 5, free: 2, occupied: 1, bill: 1, reserved: 0 });
});

test("the unfiltered list is a copy, so sorting it leaves the caller's alone", () => {
  expect(filterTablesByStatus(tables, "all")).toEqual(tables);
  // Equal contents would also hold for the same array, so identity is checked apart.
  expect(filterTablesByStatus(tables, "all")).not.toBe(tables);
});
