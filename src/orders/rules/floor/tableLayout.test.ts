/*
 * Checks where tables are drawn, how stored positions convert to percentages and back, how numbers
 * sort and how occupied time is worded. Times are measured from one fixed moment, so no result
 * depends on the clock.
 */
import { expect, it } from "vitest";
import { testTable } from "#dev/testing/testRestaurant.ts";
import type { WorkspaceTable } from "#src/store/rules/workspace.ts";
import {
  buildTableLayout,
  detectRoomLayoutUnit,
  formatOccupiedElapsed,
  layoutPercentToStored,
  sortTablesByNumber,
} from "./tableLayout.ts";

const NOW = "2026-03-10T18:00:00.000Z";

function layOut(...tables: WorkspaceTable[]) {
  return buildTableLayout({ rooms: [], tables, activeOrders: [], now: NOW }).tables;
}

it("lays tables without a position four to a row, shaped by their seats", () => {
  // Columns are 24 apart from 8 and rows 26 apart from 12, so the fifth table starts a new row at
  // 8, 38.
  const tables = layOut(...[2, 4, 6, 4, 4].map((seats, index) => testTable(String(index), { seats })));
  expect(tables.map(({ x, y, shape }) => [x, y, shape])).toEqual([
    [8, 12, "round"],
    [32, 12, "square"],
    [56, 12, "rect"],
    [80, 12, "square"],
    [8, 38, "square"],
  ]);
});

it("reads a whole room as pixels once one of its positions passes 100, and stores them back so", () => {
  // The 460 and the 900 make the first room pixels; the terrace has nothing above 100 and stays in
  // percent.
  const tables = layOut(
    testTable("1", { layoutX: 460, layoutY: 42 }),
    testTable("2", { layoutX: -5, layoutY: 900 }),
    testTable("3", { layoutX: 46, layoutY: 80, roomId: "room_terrace" }),
  );
  // On a plane of 920 by 420, 460 becomes 50 and 42 becomes 10. Results are held between 0 and
  // 100, hence -5 gives 0 and 900 gives 100.
  expect(tables.map(({ x, y }) => [x, y])).toEqual([
    [50, 10],
    [0, 100],
    [46, 80],
  ]);
  expect(layoutPercentToStored(50, "x", detectRoomLayoutUnit(tables))).toBe(460);
  expect(layoutPercentToStored(50, "y", "pixels")).toBe(210);
  // Percentages are limited on the way back too, so 140 is stored as 100.
  expect(layoutPercentToStored(140, "y", "percent")).toBe(100);
});

it("sorts table numbers as people count", () => {
  // Digits compare by value, so 2 precedes 10, and case is ignored, so a0 precedes A1.
  const tables = ["A1", "10", "2", "a0"].map((number) => ({ number }));
  expect(sortTablesByNumber(tables).map(({ number }) => number)).toEqual(["2", "10", "a0", "A1"]);
});

// Time is rounded down: 59 minutes 59 seconds reads 59 min, and two days with an hour and a half
// drop the half. An opening time in the future or one that cannot be parsed gives no text.
it.each([
  ["2026-03-10T17:00:01.000Z", "59 min"],
  ["2026-03-10T15:55:00.000Z", "2:05 h"],
  ["2026-03-08T16:30:00.000Z", "2 d 1 h"],
  ["2026-03-10T18:00:01.000Z", ""],
  ["ayer", ""],
])("a table opened at %s has been occupied for %j", (openedAt, text) => {
  expect(formatOccupiedElapsed(openedAt, Date.parse(NOW))).toBe(text);
});
