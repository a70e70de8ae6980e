/*
 * Pins down when a cell is quoted and how rows are joined.
 */
import { expect, test } from "vitest";
import { buildCsv, escapeCsvCell } from "./csv.ts";

test.each([
  ["Tacos al pastor", "Tacos al pastor"],
  ["Centro, planta alta", '"Centro, planta alta"'],
  ['Pizza 12"', '"Pizza 12"""'],
  ["uno\ndos", '"uno\ndos"'],
  ["uno\rdos", '"uno\rdos"'],
])("the cell %j is written %j", (cell, written) => {
  expect(escapeCsvCell(cell)).toBe(written);
});

// Zero must survive: only null and undefined become empty, so `0, null, -500` gives `0,,-500`.
test("rows keep zeros and negative amounts, leave missing values empty and end without a break", () => {
  expect(
    buildCsv([
      ["a", "b,c"],
      [0, null, -500],
    ]),
  ).toBe('a,"b,c"\n0,,-500');
});
